/** How the session's monsters, missiles, objects and items are drawn. */

import {
  byteText,
  code,
  flag,
  i16,
  i32,
  list,
  nested,
  type RecordOf,
  record,
  text,
  u8,
  u16,
  u32,
} from "../../lib/record.ts";

/**
 * Used by `q9_session_monster_animations`, `q9_session_player_form_actor` (one), `q9_realm_client_player_form_at`
 * (one, into a zeroed buffer).
 */
export const MONSTER_ANIMATION_RECORD = record(96, {
  id: u32(0), // unit id
  classId: u32(4), // row of the monster table
  code: code(8), // art code, 2 to 4 printable characters
  mode: u32(12), // `MONSTER_MODE`
  framePrecise: u32(16), // frame clock
  frameCountPrecise: u32(20), // length, 0 when unknown
  // variant of slot HD, TR, LG, RA, LA, RH, LH, SH, S1 to S8, such as "LIT"; "" is not worn
  components: list(24, 16, code),
  animSpeed: u16(88), // clock step a tick
  direction: u8(90), // 0 to 63
  flags: u8(91), // bit 0 `hasAnimSequence`, 1 `supportsDeadMode`, 2 `inClientRoom`, 3 not read, 4 to 7 `seqMode`
  baseWeaponClass: code(92), // class of the attack layouts, "" none
});
export type MonsterAnimationRecord = RecordOf<typeof MONSTER_ANIMATION_RECORD>;

/** Used by `q9_session_missile_animations`. */
export const MISSILE_ANIMATION_RECORD = record(28, {
  id: u32(0),
  classId: u32(4), // row of the missile table
  mode: u32(8),
  framePrecise: u32(12), // frame clock
  frameCountPrecise: u32(16), // length
  animSpeed: u16(20), // clock step a tick
  direction: u8(22), // 0 to 63
  trans: u8(23), // 0 normal, 1 additive, 2 multiplicative
  remaining: i32(24), // life left, frames
});
export type MissileAnimationRecord = RecordOf<typeof MISSILE_ANIMATION_RECORD>;

/** Used by `q9_client_vrelmark_missiles`. */
export const VRELMARK_MISSILE_RECORD = record(32, {
  id: u32(0), // the client's missile id
  classId: u32(4), // missile class
  x: i32(8), // subtile
  y: i32(12), // subtile
  direction: u32(16), // 0 to 63
  framePrecise: u32(20), // frame clock
  z: u32(24), // height
  trans: u32(28), // 0 normal, 1 additive, 2 multiplicative
});
export type VrelmarkMissileRecord = RecordOf<typeof VRELMARK_MISSILE_RECORD>;

/** Used by `q9_session_object_presentations`; also the head of `RealmObjectUnit`. */
export const OBJECT_PRESENTATION_RECORD = record(44, {
  id: u32(0), // unit id
  classId: u32(4), // row of the objects table, its data lines from 0
  token: code(8), // art token, such as "L1"
  mode: u32(12), // `OBJECT_MODE`; 0 closed, 1 opening, 2 open or on
  x: i32(16), // subtile
  y: i32(20), // subtile
  framePrecise: u32(24), // frame clock
  frameCountPrecise: u32(28), // length
  componentMask: u32(32), // bit n: component n is drawn; 0xFFFF all
  animSpeed: u16(36), // clock step a tick
  direction: u8(38), // 0 to 63
  selectable: flag(u8(39)), // can be picked in this mode
  portalLevel: u8(40), // level a portal leads to, else 0
  locked: flag(u8(41)),
  inClientRoom: flag(u16(42)), // stands in a room the client holds
});
export type ObjectPresentationRecord = RecordOf<typeof OBJECT_PRESENTATION_RECORD>;

/** Used by `q9_session_item_presentations`. */
export const ITEM_PRESENTATION_RECORD = record(112, {
  id: u32(0), // item id
  classId: u32(4), // row of the item tables
  code: u32(8), // four characters, kept as the number
  mode: u32(12), // `ITEM_MODE`
  x: i32(16), // subtile
  y: i32(20), // subtile
  quality: u32(24), // 1 to 9
  itemFlags: u32(28), // `ITEM_FLAG`
  framePrecise: u32(32), // frame clock
  frameCountPrecise: u32(36), // length
  flippyFile: text(40, 32), // ground cel, ended by NUL or the field; "flpgld" is a gold pile
  invFile: text(72, 32), // inventory cel, likewise
  gridX: i16(104), // cell column; in the belt the slot
  gridY: i16(106), // cell row
  invPage: u8(108), // `ITEM_PAGE`
  bodyLoc: u8(109), // `BODY_LOC`
  invWidth: u8(110), // cells; 0 reads 1
  invHeight: u8(111), // cells; 0 reads 1
});
export type ItemPresentationRecord = RecordOf<typeof ITEM_PRESENTATION_RECORD>;

/** One per item presentation in its order. Used by `q9_session_item_colours`. */
export const ITEM_COLOUR_BYTE = record(1, {
  colourByte: u8(0), // remap of the ground art; 0xFF none
});

/** At a 2-byte aligned address, one per item presentation. Used by `q9_session_item_inv_colours`. */
export const ITEM_INV_COLOUR = record(2, {
  invColourByte: u16(0), // 1 + colour + 32 × transform; 0 none
});

/** Pixels from the corner of the item's cell. */
const SOCKET_OFFSET = record(4, { offX: i16(0), offY: i16(2) });

/** Used by `q9_session_item_sockets`. */
export const Q9_SESSION_ITEM_SOCKETS = record(224, {
  id: u32(0), // item id
  count: u8(4), // sockets, at most 6
  offsets: list(8, 6, (at) => nested(at, SOCKET_OFFSET)),
  gems: list(32, 6, (at) => byteText(at, 32)), // inventory art of each filling, "" for an empty socket
});
