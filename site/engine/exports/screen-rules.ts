/** Rules of the user interface: HUD, grids, picking, automap, labels and draw order. */

export interface ScreenRuleExports {
  // HUD

  /** Records written, at most 16. See `ENGINE_DRAW_RECORD`. */
  q9_client_draw_orbs(
    life: number,
    lifeMax: number,
    mana: number,
    manaMax: number,
    alive: number,
    cellFluid: number,
    cellOverlap: number,
    out: bigint,
  ): number;
  /** Records written, at most 4. See `ENGINE_DRAW_RECORD`. */
  q9_client_draw_hud_buttons(
    mx: number,
    my: number,
    running: number,
    runHot: number,
    arrowOpen: number,
    arrowHot: number,
    cellRun: number,
    cellMenu: number,
    out: bigint,
  ): number;
  /** Rows of 80. */
  q9_client_orb_fill(cur: number, max: number, kind: number, alive: number): number;
  /** `slot << 16 | width`. */
  q9_client_stamina_bar(cur: number, max: number, over: number): number;
  /** 0..119. */
  q9_client_exp_bar_pixels(have: number, total: number): number;
  /** Bytes 0 to 2 the palette index of red, normal and blue; missing: index 109. See `PALETTE_RGBA`. */
  q9_client_stamina_colours(palette: bigint): number;
  /** Text colour. */
  q9_client_cell_colour(value: number, base: number, col: number): number;
  /** Text colour; the value to show is written as i32. */
  q9_client_resist_cell(value: number, maxStat: number, col: number, adj: number, out: bigint): number;
  /** Text colour. */
  q9_client_party_row_mode(share: number, party: number, mine: number, hostile: number): number;
  /** Bit n: the tab of act n + 1. */
  q9_client_quest_tabs(actIndex: number, expansion: number, doneMask: number): number;
  /** `sheet << 16 | frame`. */
  q9_client_quest_icon(mode: number, pressed: number, anim: number, icon: number): number;
  /** 0 completing, 1 done, 2 locked, 3 in progress; missing: the log's own rule. See `QUEST_MODE_INPUT`. */
  q9_client_quest_mode(record: bigint, states: bigint, word: number): number;
  /** 0: off both bars; 1: experience; other: stamina; missing: no tip. See `HUD_BAR_TIP`. */
  q9_client_hud_bar_tip(
    w: number,
    h: number,
    mx: number,
    my: number,
    stamina: number,
    staminaMax: number,
    reserved: number,
    out: bigint,
  ): number;
  /** 0 or missing: none; 1 left, 2 right button. See `TIP_POINT`. */
  q9_client_level_btn_tip(w: number, h: number, mx: number, my: number, out: bigint): number;
  /** 0 or missing: off this icon. See `TIP_POINT`. */
  q9_client_mini_tip(w: number, h: number, mx: number, my: number, side: number, iconLeft: number, out: bigint): number;
  /** String index; 0 or missing: none. See `TIP_POINT`. */
  q9_client_belt_toggle_tip(w: number, h: number, mx: number, my: number, open: number, out: bigint): number;
  /** Above 0: formatted; 0 or missing: the page formats. */
  q9_client_format_string(index: number, a: number, b: number, out: bigint, capacity: number): number;
  /** 0 or missing: the default rows. See `SKILL_DESCRIPTION`. */
  q9_client_skilldesc_for_skill(skill: number): bigint;
  /** 0: not drawn; missing: the screen's own damage. See `SKILL_DAMAGE_CELL`. */
  q9_client_char_skill_damage(hand: number, out: bigint): number;
  q9_client_char_skill_damage_text(hand: number): string;

  // Belt, grids, shop

  /**
   * 32-bit words written; negative: nothing; missing: no belt at all. See `BELT_DRAW_INPUT`, `ADVANCE_TABLE`,
   * `BELT_OP`.
   */
  q9_client_belt_draw(input: bigint, advances: bigint, out: bigint, capacityWords: number): number;
  /** 1: inside; missing: the pointer never opens the popup. */
  q9_client_belt_hit(
    open: number,
    w: number,
    h: number,
    x: number,
    y: number,
    boxes: number,
    x0: number,
    y0: number,
    x1: number,
    y1: number,
  ): number;
  /** 0: no cell. See `GRID_CELL`. */
  q9_client_inv_grid_cell(
    left: number,
    top: number,
    cellW: number,
    cellH: number,
    x: number,
    y: number,
    columns: number,
    rows: number,
    out: bigint,
  ): number;
  /** 0: no cell. See `GRID_CELL`. */
  q9_client_held_cell(
    columns: number,
    rows: number,
    left: number,
    top: number,
    cellW: number,
    cellH: number,
    w: number,
    h: number,
    pixelW: number,
    pixelH: number,
    x: number,
    y: number,
    out: bigint,
  ): number;
  /** 1 pick up, 2 sell or repair, 3 identify, 4 sell at once, other: nothing. */
  q9_client_inv_click_route(
    cursor: number,
    mode: number,
    bodyLoc: number,
    hasItem: number,
    ctrl: number,
    npcOpen: number,
  ): number;
  /** 1: on the button; missing: the button is dead. */
  q9_client_stash_close_hit(
    x: number,
    y: number,
    offsetX: number,
    offsetY: number,
    screenHeight: number,
    expansion: number,
  ): number;
  /** Missing: left confirms, right buys. */
  q9_client_store_offer_click(a: number, b: number, c: number, d: number, e: number, f: number, g: number): number;
  /** Text colour; missing: 0, white. */
  q9_client_item_name_colour(quality: number, flags: number): number;
  /** Item class. */
  q9_client_item_class_by_code(code: string): number;
  q9_client_gold_label(classId: number, gold: number, quality: number, flags: number, reserved: number): string;
  /** Mask: 1 equipped, 2 unit, 4 inventory are read again. */
  q9_client_stat_update_actions(stat: number, value: number, reserved1: number, reserved2: number): number;

  // Picking, NPCs, loading

  /** Winning row; negative: none; missing: the page picks by the same rule. See `HOVER_PICK_ROW`. */
  q9_client_hover_pick(
    rows: bigint,
    count: number,
    refX: number,
    refY: number,
    stored: number,
    reserved: number,
  ): number;
  q9_client_npc_speech_reset(): void;
  /** String index; negative: none. */
  q9_client_npc_intro_id(npcClass: number, heroClass: number): number;
  /** String index; negative: none. */
  q9_client_npc_gossip_id(npcClass: number, heroClass: number): number;
  /** Index of the Resurrect row; negative or missing: no row. See `NPC_HANDLER`. */
  q9_client_npc_menu_resurrect_at(
    count: number,
    handler0: number,
    handler1: number,
    handler2: number,
    handler3: number,
    handler4: number,
  ): number;
  /** Rectangles, at most 3. See `LOADBAR_RECT`. */
  q9_client_loadbar_rects(mode: number, w: number, h: number, reserved: number, width: number, out: bigint): number;
  /** Fill width. */
  q9_client_loadbar_width(chunk: number, total: number, step: number): number;
  /** Upload packets. */
  q9_client_loadbar_chunks(bytes: number): number;
  /** Fill width. */
  q9_client_loadbar_final_width(chunks: number): number;
  /** Steps of the loading cel. */
  q9_client_loadbar_walk_calls(rooms: number): number;

  // Automap, area name, keys, party

  /** Row; negative: none; missing: the page's index of the same table. */
  q9_client_automap_record(levelType: number, orientation: number, main: number, sub: number): number;
  q9_client_automap_field(row: number, field: number): number;
  /** Missing: the same numbers from the page. See `AUTOMAP_LAYOUT`. */
  q9_client_automap_layout(
    w: number,
    h: number,
    mode: number,
    left: number,
    selector: number,
    centre: number,
    out: bigint,
  ): void;
  /** Lines; missing: no block, an error text. See `ADVANCE_TABLE`, `AREA_NAME_LINE`. */
  q9_client_area_name_block(
    advances: bigint,
    width: number,
    difficulty: number,
    expansion: number,
    name: bigint,
    reserved: bigint,
    version: bigint,
    out: bigint,
    capacity: number,
  ): number;
  /** Command; negative: none. */
  q9_client_bind_row_cmd(slot: number): number;
  q9_client_bind_reset(): void;
  q9_client_bind_put(record: number, command: number, key: number, cell: number): void;
  /** Virtual key; 0xFFFF: none. */
  q9_client_bind_get(record: number, field: number): number;
  /** Command; negative: none; missing: the page's own table serves. */
  q9_client_bind_scan(key: number): number;
  /** 0: refused. */
  q9_client_bind_assign(command: number, cell: number, key: number): number;
  q9_client_party_host_begin(offsetX: number, offsetY: number, lootShown: number, inTown: number): void;
  /** The own hero first, flags 0. */
  q9_client_party_host_add(level: number, party: number, flags: number, id: number): void;
  q9_client_party_host_build(): void;
  /** Operations; missing: no party tips. */
  q9_client_party_host_tip(x: number, y: number): number;
  /** Field 0 kind 0: field 3 the centre x; kind 1: field 1 string, 3 y, 4 colour. */
  q9_client_party_host_op(op: number, field: number): number;

  // Death, ground labels, draw order

  /** Non-zero: down. */
  q9_hero_is_down(type: number, mode: number, flags: number): number;
  /** Non-zero: the hero's death closes it. */
  q9_death_closes_panel(panel: number): number;
  /** Rising: nearest first. */
  q9_showitems_order_key(itemX: number, itemY: number, heroX: number, heroY: number): number;
  /** 0: no labels this frame. */
  q9_showitems_begin(w: number, h: number, ui: number, pointerX: number, pointerY: number, hoverId: number): number;
  /** Slot; negative: not placed. */
  q9_showitems_add(
    id: number,
    x: number,
    y: number,
    width: number,
    lines: number,
    quality: number,
    grey: number,
    reserved: number,
  ): number;
  /** State 5: under the pointer. */
  q9_showitems_slot(slot: number, field: number): number;
  /** Missing: no ranks, corpses and items may cover walls and units. */
  q9c_cru_frame_begin(): void;
  q9c_cru_room_rect(level: number, x: number, y: number, width: number, height: number): void;
  /** Slot; negative: in no room. */
  q9c_cru_unit_at(
    type: number,
    id: number,
    classId: number,
    x: number,
    y: number,
    mode: number,
    xFraction: number,
    yFraction: number,
    reserved1: number,
    reserved2: number,
  ): number;
  q9c_cru_frame_end(): void;
  /** Place in the room's unit list. */
  q9c_cru_rank(slot: number): number;
  /** Non-zero: drawn with the floor. */
  q9c_cru_a6180(slot: number): number;
}
