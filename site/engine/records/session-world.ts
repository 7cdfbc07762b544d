/** World of the session: its snapshot, rooms, units and level exits. */

import { fixed, flag, i16, i32, type RecordOf, record, u8, u16, u32 } from "../../lib/record.ts";

/**
 * A wrong version or size fails with "unsupported session snapshot". Used by `q9_session_snapshot`,
 * `q9_realm_client_snapshot`.
 */
export const SESSION_SNAPSHOT_HEADER = record(68, {
  version: fixed(u32(0), 1),
  size: fixed(u32(4), 68),
  seed: u32(8), // map seed
  tick: u32(12), // game ticks
  level: u16(16), // level id of the hero
  difficulty: u8(18), // 0, 1, 2
  act0: u8(19), // act from 0
  playerClass: u32(20), // `PLAYER_CLASS`
  playerId: u32(24), // the hero's unit id
  x: i32(28), // subtile
  y: i32(32), // subtile
  hp: i32(44), // 8.8
  hpMax: i32(48), // 8.8
  mode: u32(52), // player mode; 0 falling, 17 lying dead
  flags: u32(56), // flag word of the game
  monsterCount: u32(60),
  hash: u32(64),
});

/** Used by `q9_session_rooms`, `q9_realm_client_rooms`. */
export const Q9_SESSION_ROOM = record(36, {
  ordinal: u32(0), // named by units and tiles
  level: u32(4), // level id
  x: i32(8), // left edge, subtiles
  y: i32(12), // top edge
  width: i32(16), // subtiles
  height: i32(20), // subtiles
  flags: u32(24), // carried, not read
  firstUnit: u32(28), // carried, not read
  unitCount: u32(32), // carried, not read
});
export type Q9SessionRoom = RecordOf<typeof Q9_SESSION_ROOM>;

/** Used by `q9_session_units`. */
export const Q9_SESSION_UNIT = record(44, {
  id: u32(0), // unit id
  type: u32(4), // `UNIT_TYPE`; any value above 4 is a tile
  classId: i32(8), // row of the type's data table
  mode: u32(12), // animation mode; a monster in 0 or 12 is a corpse
  x: i32(16), // subtile
  y: i32(20), // subtile
  // 0x2 targetable (set on every live monster and person, else neither hover nor attack), 0x4 attackable as a
  // corpse, 0x10000 dead, 0x200000 never hovered
  flags: u32(24),
  flagsEx: u32(28), // carried, dropped
  hp: i32(32), // life
  hpMax: i32(36), // maximum life
  roomOrdinal: u32(40),
});
export type Q9SessionUnit = RecordOf<typeof Q9_SESSION_UNIT>;

/** Used by `q9_session_warps`, `q9_realm_client_warps`. */
export const Q9_SESSION_WARP = record(68, {
  slot: u32(0), // exit slot
  room: u32(4), // room; 0xFFFFFFFF: point unknown, x and y 0
  sourceLevel: u32(8), // level it leaves
  destinationLevel: u32(12), // level it leads to
  warpId: u32(16),
  enabled: u32(20), // 0 no, 1 with a tile unit of its own (the clickable one), 2 point borrowed from a sibling
  direction: i32(24), // any
  x: i32(28), // subtile
  y: i32(32), // subtile
  selectX: i32(36), // left edge of the selection box, pixels from the anchor
  selectY: i32(40), // top edge, y down
  selectDx: i32(44), // width less one, edges inclusive
  selectDy: i32(48), // height less one
});
export type Q9SessionWarp = RecordOf<typeof Q9_SESSION_WARP>;

/** One per exit, right behind the last `Q9SessionWarp` of `q9_realm_client_warps`: exit i of n at n × 68 + 4 × i. */
export const WARP_TILE_GUID = record(4, {
  id: u32(0), // guid of the exit's tile unit, named by a click
});

/** One per warp in warp order. Used by `q9_session_warp_origins`. */
export const Q9_SESSION_WARP_ORIGIN = record(8, {
  originX: i32(0), // anchor of the selection box, subtile
  originY: i32(4), // subtile
});

/** One per unit in unit order. Used by `q9_session_unit_coords`. */
export const Q9_SESSION_UNIT_COORD = record(12, {
  id: u32(0), // unit id; a record with another id is skipped
  x: u32(4), // 16.16; 0 with y 0: no precise point
  y: u32(8), // 16.16
});

/** One per unit in unit order. Used by `q9_session_unit_facings`. */
export const Q9_SESSION_UNIT_FACING = record(12, {
  id: u32(0), // unit id
  direction: u8(4), // 0 to 63
  hasDynamicPath: flag(u8(5)), // moves on a path
  lastHitClass: u8(6), // class of the last hit taken
  animEventSkillHigh: u8(7), // bit 7 `animEvent`; bits 0 to 6: bits 8 to 14 of usedSkill + 1
  typeFlags: u8(8), // `MONSTER_TYPE_FLAG`
  skillLow: u8(9), // bits 0 to 7 of usedSkill + 1; both parts 0: no skill
  superUniqueId: i16(10), // −1 none
});

/** Used by `q9_session_hit_packets`; the type comes first, unlike the next two records. */
export const Q9_SESSION_HIT_PACKET = record(12, {
  type: u32(0), // `UNIT_TYPE`
  id: u32(4), // unit id
  message: u8(8), // 19 is a hit, the rest is ignored
  hitClass: u8(9),
});

/** Used by `q9_session_unit_overlays`. */
export const Q9_SESSION_UNIT_OVERLAY = record(12, {
  id: u32(0), // unit id
  type: u32(4), // `UNIT_TYPE`
  overlayId: u32(8), // data row of the overlay table from 0, blank rows counted
});
export type Q9SessionUnitOverlay = RecordOf<typeof Q9_SESSION_UNIT_OVERLAY>;

/** One per state a unit holds. Used by `q9_session_unit_states`. */
export const Q9_SESSION_UNIT_STATE = record(12, {
  id: u32(0), // unit id
  type: u32(4), // `UNIT_TYPE`
  stateId: u32(8), // id of the states table
});
export type Q9SessionUnitState = RecordOf<typeof Q9_SESSION_UNIT_STATE>;

/** One per unit in unit order, into a buffer of that many bytes. Used by `q9_session_unit_kinds`. */
export const UNIT_KIND_BYTE = record(1, {
  kind: u8(0), // bit 0 a person one can talk to, bit 1 hostile
});

/** One per unit in unit order. Used by `q9_session_npc_speech_alerts`. */
export const UNIT_ALERT_BYTE = record(1, {
  alert: u8(0), // non-zero: has something to say
});

/** Fourteen i32 words; these are read. Used by `q9_session_unit_info`. */
export const SESSION_UNIT_INFO = record(56, {
  typeFlag: i32(32), // `MONSTER_TYPE_FLAG`
  level: i32(36),
  damagePercent: i32(40),
  umod: i32(44),
  attached: i32(52), // non-zero: holds state 143
});
