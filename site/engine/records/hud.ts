/** Orbs, bars, pointer picks and the automap. */

import { i32, type RecordOf, raw, record, utf16 } from "../../lib/record.ts";

/** What `EngineDrawRecord` does with its cel. */
export const DRAW_CEL = 0xd096; // the whole cel
export const DRAW_CELEX = 0xd1b6; // its lowest rows

/** Used by `q9_client_draw_orbs`, `q9_client_draw_hud_buttons`. */
export const ENGINE_DRAW_RECORD = record(32, {
  rva: i32(0), // `DRAW_CEL` or `DRAW_CELEX`
  cell: i32(4), // handle the page passed: 1 fluid, 2 overlap, 3 run, 4 menu
  frame: i32(8), // frame of that sheet
  x: i32(12), // left column, 800×600
  y: i32(16), // bottom row
  a: i32(20), // −1 whole, 0 partial
  rows: i32(24), // rows shown; 5 in a whole one
  mode: i32(28), // 0 whole, 5 partial
});
export type EngineDrawRecord = RecordOf<typeof ENGINE_DRAW_RECORD>;

/** Used by `q9_client_hud_bar_tip`. */
export const HUD_BAR_TIP = record(16, {
  x: i32(0), // tip
  y: i32(4),
  colour: i32(8),
  value: i32(12), // stamina to show
});
export type HudBarTip = RecordOf<typeof HUD_BAR_TIP>;

/** Used by `q9_client_level_btn_tip`, `q9_client_mini_tip`, `q9_client_belt_toggle_tip`. */
export const TIP_POINT = record(8, {
  x: i32(0), // tip
  y: i32(4),
});

/** The page writes it. Used by `q9_client_stamina_colours`. */
export const PALETTE_RGBA = record(1024, {
  colours: raw(0, 1024), // red, green, blue, alpha
});

/** Used by `q9_client_loadbar_rects`. */
export const LOADBAR_RECT = record(24, {
  x0: i32(0),
  y0: i32(4),
  x1: i32(8),
  y1: i32(12),
  colour: i32(16), // 0 outline, 1 black, 2 fill
  mode: i32(20), // 1: half transparent
});
export type LoadbarRect = RecordOf<typeof LOADBAR_RECT>;

/** The page writes it. Used by `q9_client_hover_pick`. */
export const HOVER_PICK_ROW = record(36, {
  type: i32(0), // `UNIT_TYPE`
  mode: i32(4), // 0 when unknown
  flags: i32(8), // flag word of the unit
  x: i32(12), // subtile
  y: i32(16), // subtile
  one: i32(20), // always 1
  attached: i32(24), // 1: holds state 143
  isDoor: i32(28), // object: 1 a door
  orientation: i32(32), // object: the class's orientation byte
});

/**
 * The page reads the scroll words from a call with centre 1, the rest from one with centre 0. Used by
 * `q9_client_automap_layout`.
 */
export const AUTOMAP_LAYOUT = record(32, {
  anchorX: i32(0),
  anchorY: i32(4),
  left: i32(8), // viewport
  top: i32(12),
  right: i32(16),
  bottom: i32(20),
  scrollX: i32(24),
  scrollY: i32(28),
});
export type AutomapLayout = RecordOf<typeof AUTOMAP_LAYOUT>;

/** The page writes it. Used by `q9_session_save_ma0`. */
export const AUTOMAP_SAVE_CELL = record(20, {
  layer: i32(0), // 0 to 99
  frame: i32(4), // frame of the automap sheet
  x: i32(8), // automap pixel
  y: i32(12), // automap pixel
  wall: i32(16), // 1 wall, 0 floor
});
export type AutomapSaveCell = RecordOf<typeof AUTOMAP_SAVE_CELL>;

/** Used by `q9_client_area_name_block`. */
export const AREA_NAME_LINE = record(216, {
  kind: i32(0), // 1 game, 2 level name, 3 version, 4 difficulty, 5 address, 6 expansion, 0 other
  x: i32(4), // left edge, canvas pixels
  y: i32(8), // row of the glyph bottoms
  text: utf16(12, 101),
});
