/** Grids, belts and rows that the panels lay out. */

import { flag, i32, list, type RecordOf, raw, record, u8, u32 } from "../../lib/record.ts";

/** 800×600 pixels. Used by `q9_session_inventory_layout`. */
export const INVENTORY_GRID_LAYOUT = record(48, {
  left: i32(0), // panel
  right: i32(4),
  top: i32(8),
  bottom: i32(12),
  columns: i32(16), // cells
  rows: i32(20), // cells
  gridLeft: i32(24), // grid
  gridRight: i32(28),
  gridTop: i32(32),
  gridBottom: i32(36),
  boxWidth: i32(40), // cell
  boxHeight: i32(44),
});
export type InventoryGridLayout = RecordOf<typeof INVENTORY_GRID_LAYOUT>;

/**
 * Ten rectangles of i32 left, right, top, bottom, width, height; an empty one is no slot. Used by
 * `q9_session_inventory_components`.
 */
export const INVENTORY_COMPONENTS = record(240, {
  // right arm, torso, left arm, head, neck, right ring, left ring, belt, feet, gloves; record 13 (hireling): the
  // first four
  components: list(0, 10, (at) => list(at, 6, i32)),
});

/** Used by `q9_session_belt_boxes`. */
export const BELT_BOXES = record(260, {
  // left, right, top, bottom; box 1 first, four to a row, the bottom row first; right and bottom lie outside
  boxes: list(4, 16, (at) => list(at, 4, i32)),
});

/**
 * Head of what the page writes for `q9_client_belt_draw`, i32 words throughout. Behind it: each box as left, right, top,
 * bottom; the box number of each item; the 4 key labels, 16 words each: length 1 to 15 or −1, that many UTF-16 units, 0.
 */
export const BELT_DRAW_INPUT = record(24, {
  width: i32(0), // 800
  height: i32(4), // 600
  record: i32(8), // belt record, 2 no belt
  open: i32(12), // 1 popup open
  boxCount: i32(16), // 1 to 16
  itemCount: i32(20), // 0 to 16
});

/** Kind word of each operation that `q9_client_belt_draw` returns, i32 words back to back; another kind fails the read. */
export const BELT_OP = Object.freeze({
  /** x, y: bottom-left corner of the popup's background. */
  popup: 1,
  /** Place of the item in the input, then x, y: top-left corner of its box. */
  item: 2,
  /** x, y, colour, n, n UTF-16 units: a key label, its glyph bottoms on y. */
  label: 3,
});

/** Used by `q9_client_inv_grid_cell`, `q9_client_held_cell`. */
export const GRID_CELL = record(8, {
  x: i32(0), // column
  y: i32(4), // row
});
export type GridCell = RecordOf<typeof GRID_CELL>;

/** Used by `q9_session_hireling_roster`. */
export const HIRELING_ROSTER_RECORD = record(40, {
  guid: u32(0), // unit id
  classId: u32(4), // row of the monster table
  nameId: u32(8), // string index
  seed: u32(12),
  flags: u32(16), // bit 0 dead
  hirelingId: i32(20),
  level: i32(24),
  life: i32(28), // 8.8
  maxLife: i32(32), // 8.8
  unitPresent: flag(u32(36)), // its unit exists
});
export type HirelingRosterRecord = RecordOf<typeof HIRELING_ROSTER_RECORD>;

/** Used by `q9_session_inventory_items`. */
export const SESSION_INVENTORY_ITEM = record(108, {
  itemRow: u32(4), // row of the weapons, armour and misc tables in that order, rows without a code left out
  quality: u32(8), // 1 to 9
  bits: raw(28, 80), // item bitstream; its bits 61 to 64 are the `BODY_LOC`, lowest first
});

/** Used by `q9_session_waypoints`. */
export const WAYPOINT_ROW = record(16, {
  waypointNo: i32(0),
  levelId: i32(4),
  act0: i32(8), // act from 0
  active: i32(12), // 1 known
});
export type WaypointRow = RecordOf<typeof WAYPOINT_ROW>;

/** Used by `q9_session_take_ui_events`. */
export const UI_EVENT_CODE = record(1, {
  code: u8(0), // 16 stash, 21 cube, 17 close
});

/** Used by `q9_session_take_object_message`. */
export const OBJECT_MESSAGE = record(8, {
  guid: u32(0), // the object
  stringId: i32(4), // its line
});
