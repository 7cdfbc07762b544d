/** Files and data tables that lie in engine memory. */

import { byteText, fixed, i16, i32, list, type RecordOf, raw, record, u8, u16, u32, utf16 } from "../../lib/record.ts";

/**
 * Head of a character file; what follows it belongs to the engine that wrote it. The page reads files of 48 bytes and
 * more. Used by `q9_session_create_from_save`, `q9_session_save_q9s`, `q9_session_convert_expansion`.
 */
export const SAVE_FILE_HEADER = record(0xb0, {
  signature: fixed(u32(0), 0xaa55aa55),
  version: u32(4),
  fileSize: u32(8),
  checksum: u32(12), // `saveChecksum`
  name: byteText(20, 16), // so that different bytes never give the same name
  flags: u32(36), // `SAVE_FLAG`
  playerClass: u8(40), // `PLAYER_CLASS`
  level: u8(43), // character level
  appearance: raw(0x88, 16), // an appearance byte for each body layer
  appearanceColours: raw(0x98, 16),
  difficulties: raw(0xa8, 3), // one each: bit 7 entered, bits 0 to 2 the act from 0
});
export type SaveFileHeader = RecordOf<typeof SAVE_FILE_HEADER>;

export const SAVE_FLAG = Object.freeze({ hardcore: 0x04, dead: 0x08, expansion: 0x20 });

/** What those flags say of the hero. */
export const heroKind = (flags: number) => ({
  hardcore: (flags & SAVE_FLAG.hardcore) !== 0,
  dead: (flags & SAVE_FLAG.dead) !== 0,
  expansion: (flags & SAVE_FLAG.expansion) !== 0,
});

/** Over every byte: the sum turned left by one bit, plus the byte; the checksum's own four bytes count as 0. */
export function saveChecksum(file: Uint8Array): number {
  const { offset, size } = SAVE_FILE_HEADER.fields.checksum;
  let sum = 0;
  for (let at = 0; at < file.length; at++) {
    const byte = at >= offset && at < offset + size ? 0 : file[at]!;
    sum = (((sum << 1) | (sum >>> 31)) + byte) >>> 0;
  }
  return sum;
}

/** Head of the automap file that `q9_session_save_ma0` writes: the offset of each layer's first chunk, 0 none. */
export const MA0_FILE = record(400, {
  layers: list(0, 100, u32),
});

/** A chunk: this head, then its floor cells and its wall cells. At most 1000 chunks a layer are read. */
export const MA0_CHUNK = record(32, {
  next: u32(0), // offset of the layer's next chunk, 0 the last
  layer: u32(4),
  seed: u32(12),
  floorBytes: u32(16),
  wallBytes: u32(20),
});

export const MA0_CELL = record(6, {
  frame: u16(0),
  x: i16(2),
  y: i16(4),
});

/**
 * Head of a list of saved items (`../item-section.ts`), each followed by the items in its sockets. Used by
 * `q9_session_stash_export`, `q9_session_stash_insert`.
 */
export const ITEM_SECTION = record(4, {
  mark: fixed(u16(0), 0x4d4a), // "JM"
  count: u16(2),
});

/** Row n lies at base + n × 448. Used by `q9_datatbl`. */
export const OBJECTS_TABLE_ROW = record(448, {
  name: utf16(64, 64), // the finished display name
  isDoor: u8(314), // non-zero a door
  orientation: u8(316),
  drawOffsetX: i32(328),
  drawOffsetY: i32(332),
  subclass: u8(359), // 0x40 a waypoint
  nameOffset: i32(360), // pixels from the anchor to the name
});
export type ObjectsTableRow = RecordOf<typeof OBJECTS_TABLE_ROW>;

/**
 * The page writes it. Used by `q9_win_text_width`, `q9_win_text_width_cc`, `q9_client_belt_draw`,
 * `q9_client_area_name_block`.
 */
export const ADVANCE_TABLE = record(65536, {
  advances: raw(0, 65536), // pixels of each code point, 0 without a glyph
});

/** Used by `q9_win_font_tbl_decode`. */
export const FONT_TABLE_RECORD = record(5, {
  code: u16(0), // code point
  advance: u8(2), // pixels
  height: u8(3), // pixels
  frame: u8(4), // frame of the font sheet
});

/** One a frame. Used by `q9_dc6_frame_offsets`. */
export const DC6_FRAME_OFFSET = record(4, {
  offset: u32(0), // start of the frame, from `q9_dc6_pixels`
});

// The pixels of a frame, at its offset: width × height palette indices, the top row first, then as many opaque flags.

/** One a frame. Used by `q9_dcc_frame_meta`. */
export const DCC_FRAME_META = record(24, {
  width: i32(0),
  height: i32(4),
  xOffset: i32(8),
  yOffset: i32(12),
  bottomUp: i32(16),
  pixelOffset: i32(20), // start of its indices, from `q9_dcc_pixels`
});
