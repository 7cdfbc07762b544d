/** Records for diagnostics alone; an engine may leave them all out. */

import { i32, list, record, u32 } from "../../lib/record.ts";

/** Used by `q9_session_walk_probe`. */
export const WALK_PROBE = record(116, {
  sequence: i32(0),
  command: list(4, 2, i32), // x, y
  commandStart: list(12, 2, i32), // x, y
  wrapperRoomFound: i32(20),
  packetBuilt: i32(24),
  packet: list(28, 5, i32),
  handlerResult: i32(48),
  moveReason: i32(52),
  pathPoints: i32(56),
  pathIndex: i32(60),
  resolver: list(64, 8, i32), // called, room found, level, path type, start x, y, target x, y
  continuation: list(96, 5, i32), // ticks, x, y, level, pending
});

/** Used by `q9_prng_check`. */
export const PRNG_CHECK = record(12, {
  low: u32(0),
  high: u32(4),
  hash: u32(8),
});

/** Used by `q9_interact_count_check`. */
export const INTERACT_FIELDS = record(128, {
  fields: list(0, 32, u32),
});

/** Used by `q9_client_loading_pairs`. */
export const TRACE_MONSTER = record(12, {
  class: i32(0),
  x: i32(4),
  y: i32(8),
});

/** Passed from `q9_session_hero_near_rooms` to `q9_client_loading_pairs` unread. */
export const HERO_NEAR_ROOMS_BYTES = 144;
