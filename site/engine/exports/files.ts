/** Boot, archives, decoders, strings and data tables. */

export interface FileExports {
  // Boot and view

  /** `<decimal>:<8 hex digits>`. */
  q9_smoke_mpq(archive: string, file: string): string;
  q9_smoke_i32(): number;
  /** Summed into `retail` of `__q9`; 0: nothing mounted. */
  q9_vfs_mount(path: string): number;
  /** Why the engine can't play the archives that are mounted, for the player to read; "" or missing: it can. */
  q9_vfs_refusal(): string;
  /** Missing: nothing told. */
  q9_set_view_size(width: number, height: number): void;

  // Language and data tables

  /** "": no such key. */
  q9_lang_string(key: string): string;
  /**
   * "": none. Below 10000 the base table, from 10000 the patch table (index - 10000), from 20000 the expansion table
   * (index - 20000).
   */
  q9_lang_string_by_index(index: number): string;
  /** The key's index, low 16 bits used. */
  q9_lang_index(key: string): number;
  /** The key of the level's name. */
  q9_level_name(level: number): string;
  /** Entry banner art; "": none. */
  q9_level_entry_file(level: number): string;
  /** String index; negative: none, and then no hover plate. */
  q9_monster_name_str(classId: number): number;
  /** String index of the type line; 0 or negative: none. */
  q9_monster_type_str(classId: number): number;
  /** Pixels from the anchor to the head; negative: a person gets no plate. */
  q9_monstats2_pixheight(classId: number): number;
  /** Cel name; "" or missing: nothing is drawn. */
  q9_missile_celfile(classId: number): string;
  /** "base:count", two decimal numbers; missing: objects have no name plate. See `OBJECTS_TABLE_ROW`. */
  q9_datatbl(table: string): string;
  /** "<code> <weapon class>"; "" or missing: bare hands, light armour. */
  q9_component_token(appearanceByte: number): string;
  /** Card row 0..7; negative: none. */
  q9_launch_card_at(x: number, y: number, expansion: number): number;
  /** 1: allowed. */
  q9_launch_charname_ok(name: bigint): number;
  q9_lobby_char_title(classId: number, progression: number, hardcoreFlag: number, expansionFlag: number): string;

  // Files, decoders

  /** 0: failed; else the whole file is in the one asset buffer. */
  q9_asset_read(path: string): number;
  /** Bytes last read; 0 is allowed. */
  q9_asset_len(): number;
  /** Inside the heap; the next read may reuse it. */
  q9_asset_ptr(): bigint;
  /** "": "asset read failed: <path>" is shown. */
  q9_asset_error(): string;
  /** Handle; 0: failed; missing: files are read whole. */
  q9_asset_open(path: string): number;
  /** 0xFFFFFFFF: failed. */
  q9_asset_size(handle: number): number;
  /** 0: failed; else the next n bytes are in the buffer. */
  q9_asset_part(handle: number, count: number): number;
  q9_asset_close(handle: number): void;
  /** Frames; another number than the file's, or missing: the page decodes. */
  q9_dc6_decode(file: bigint, length: number): number;
  /** See `DC6_FRAME_OFFSET`. */
  q9_dc6_frame_offsets(): bigint;
  q9_dc6_pixels(): bigint;
  /** Frames; as for DC6. */
  q9_dcc_decode_direction(file: bigint, length: number, direction: number): number;
  /** See `DCC_FRAME_META`. */
  q9_dcc_frame_meta(): bigint;
  /** Width × height palette indices at each frame's offset. See `DCC_FRAME_META`. */
  q9_dcc_pixels(): bigint;
  /** Records; 0, negative or missing: the page decodes. See `FONT_TABLE_RECORD`. */
  q9_win_font_tbl_decode(file: bigint, length: number, out: bigint): number;
  /** Pixels; missing: the page adds up, and the export above is not used either. See `ADVANCE_TABLE`. */
  q9_win_text_width(advances: bigint, units: bigint, count: number): number;
  /** Without the colour codes; missing: the page adds up. See `ADVANCE_TABLE`. */
  q9_win_text_width_cc(advances: bigint, units: bigint, count: number): number;
  /** 1: hit. */
  q9_win_anim_hit(
    pointerX: number,
    pointerY: number,
    x: number,
    y: number,
    w: number,
    h: number,
    offsetX: number,
    offsetY: number,
  ): number;
  /** Byte offset = transform × 26880 + colour × 256; 0: no table; missing: the page's equal rule. */
  Q9CMP_14EC0_TableIndex(transform: number, colour: number): number;
}
