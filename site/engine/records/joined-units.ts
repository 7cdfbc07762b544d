/** Players, monsters, missiles and objects of a joined game. */

import {
  code,
  fixed,
  flag,
  i32,
  list,
  nested,
  type RecordOf,
  record,
  terminatedByteText,
  text,
  u8,
  u16,
  u32,
} from "../../lib/record.ts";
import { OBJECT_PRESENTATION_RECORD } from "./sprites.ts";

/** Used by `q9_realm_client_player_state`, `q9_realm_client_player_at`. */
export const REALM_PLAYER_RECORD = record(92, {
  version: fixed(u32(0), 5),
  size: fixed(u32(4), 92),
  active: flag(u32(8)), // an inactive player is returned without motion, form or precise point
  guid: u32(12), // unit id
  x: u32(16), // subtile
  y: u32(20), // subtile
  classId: u8(24), // `PLAYER_CLASS`
  reassignValue: u8(25), // last byte of the last server packet 0x15
  reassignments: u32(28), // server packet 0x15 so far
  name: text(32, 16), // UTF-8, to the first NUL or all 16
  clientRoomActive: flag(u32(48)), // his room is revealed
  clientRoomLevel: u32(52), // level id
  clientRoomTileX: u32(56), // tiles
  clientRoomTileY: u32(60), // tiles
  cunitInitSeed: u32(64), // seed of the client unit
  cunitInitSeedValid: flag(u32(68)),
  cunitRngLow: u32(72), // its generator
  cunitRngHigh: u32(76),
  cunitRngValid: flag(u32(80)),
  initialMode: u32(84), // `PLAYER_MODE` of the assignment
  initialDirection: u32(88), // 0 to 63
});
export type RealmPlayerRecord = RecordOf<typeof REALM_PLAYER_RECORD>;

/** Used by `q9_realm_client_player_motion_at`. */
export const REALM_PLAYER_MOTION = record(48, {
  version: fixed(u32(0), 1),
  size: fixed(u32(4), 48),
  active: flag(u32(8)),
  mode: u32(12), // `PLAYER_MODE`
  direction: u32(16), // 0 to 63
  framePrecise: u32(20), // frame clock
  frameCountPrecise: u32(24), // length
  animSpeed: u32(28), // clock step a tick
  positionHintX: u32(32), // subtile
  positionHintY: u32(36), // subtile
  seqMode: u32(40), // mode of the current sequence frame
  seqFrame: u32(44), // frame within that mode
});
export type RealmPlayerMotion = RecordOf<typeof REALM_PLAYER_MOTION>;

/** Used by `q9_realm_client_unit_precise`. */
export const UNIT_PRECISE = record(8, {
  x: u32(0), // 16.16
  y: u32(4), // 16.16
});

/** Used by `q9_realm_client_unit_life`. */
export const UNIT_LIFE = record(12, {
  hp: u32(0), // 8.8
  hpMax: u32(4), // 8.8; a monster's is always 0x8000
  lastHitClass: u32(8), // class of the last hit, 0 none
});
export type UnitLife = RecordOf<typeof UNIT_LIFE>;

/** A wrong version or size fails the read. Used by `q9_realm_client_monsters`. */
export const REALM_MONSTER_RECORD = record(116, {
  version: fixed(u32(0), 1),
  size: fixed(u32(4), 116),
  guid: u32(8), // unit id
  classId: u32(12), // row of the monster table
  code: code(16), // art code
  mode: u32(20), // `MONSTER_MODE`
  framePrecise: u32(24), // frame clock
  frameCountPrecise: u32(28), // length
  components: list(32, 16, code), // as in `MonsterAnimationRecord`
  animSpeed: u16(96), // clock step a tick
  direction: u8(98), // 0 to 63
  animationFlags: u8(99), // bit 0 runs a sequence; bits 4 to 7 the mode its current step draws
  x: u32(100), // subtile
  y: u32(104), // subtile
  // life byte the server sent; `UnitLife.hp` is the byte × 256. Without that record the page reads the byte as a
  // percentage
  hpPct: u32(108),
  typeFlags: u32(112), // `MONSTER_TYPE_FLAG`
});
export type RealmMonsterRecord = RecordOf<typeof REALM_MONSTER_RECORD>;

/** A wrong version or size fails the read. Used by `q9_realm_client_monster_death_mode_events`. */
export const REALM_DEATH_MODE_EVENT = record(32, {
  version: fixed(u32(0), 1),
  size: fixed(u32(4), 32),
  sequence: u32(8), // rises with each event
  guid: u32(12), // unit id
  packetOpcode: u32(16), // server packet that changed the mode
  wireState: u32(20), // its state byte
  fromMode: u32(24), // `MONSTER_MODE`
  toMode: u32(28), // `MONSTER_MODE`
});
export type RealmDeathModeEvent = RecordOf<typeof REALM_DEATH_MODE_EVENT>;

/** A wrong version or size fails the read. Used by `q9_realm_client_missiles`. */
export const REALM_MISSILE_RECORD = record(76, {
  version: fixed(u32(0), 1),
  size: fixed(u32(4), 76),
  id: u32(8),
  classId: u32(12), // row of the missile table
  mode: u32(16),
  framePrecise: u32(20), // frame clock
  frameCountPrecise: u32(24), // length
  animSpeed: u32(28), // clock step a tick
  direction: u32(32), // 0 to 63
  trans: u32(36), // 1 additive, 2 multiplicative, other normal
  preciseX: u32(40), // 16.16
  preciseY: u32(44), // 16.16
  level: u32(48), // level id
  ownerGuid: u32(52), // unit that made it
  skill: u32(56), // skill that made it
  remaining: u32(60), // life left, frames
  initSeed: u32(64), // carried
  seedLow: u32(68), // carried
  seedHigh: u32(72), // carried
});
export type RealmMissileRecord = RecordOf<typeof REALM_MISSILE_RECORD>;

/** A wrong version or event, or row 0xFFFFFFFF, fails the read. Used by `q9_realm_client_take_missile_sounds`. */
export const REALM_MISSILE_SOUND_RECORD = record(24, {
  version: fixed(u32(0), 1),
  tick: u32(4), // client tick
  missileId: u32(8),
  classId: u32(12), // row of the missile table
  event: u32(16), // 1 creation, 2 collision, 3 target hit, 4 end of life
  soundRow: u32(20), // row of the sound table
});
export type RealmMissileSoundRecord = RecordOf<typeof REALM_MISSILE_SOUND_RECORD>;

/** Used by `q9_realm_client_object_units`. */
export const REALM_OBJECT_UNIT = record(72, {
  object: nested(0, OBJECT_PRESENTATION_RECORD),
  overlayCount: i32(44), // 0 to 3, else the read fails
  overlays: list(48, 3, i32), // looping overlays of its own: data rows of the overlay table from 0
  overlayAges: list(60, 3, i32), // client ticks each has looped, 0 when put on
});
export type RealmObjectUnit = RecordOf<typeof REALM_OBJECT_UNIT>;

/** A wrong version fails the read. Used by `q9_realm_client_take_object_events`. */
export const REALM_OBJECT_EVENT = record(24, {
  version: fixed(i32(0), 1),
  objectId: u32(4), // the object used
  playerId: u32(8), // who used it; the sound plays there
  shrine: i32(12), // 1 to 22: a shrine took effect, life lost at this tick is no hit
  soundRow: i32(16), // row of the sound table, 0 none
  effect: i32(20), // carried
});
export type RealmObjectEvent = RecordOf<typeof REALM_OBJECT_EVENT>;

export const UNIT_FX_KIND = Object.freeze({
  /** row: sound row; delay: ticks after `tick`; skill: id, 0xFFFFFFFD a monster's first sound, 0xFFFFFFFC a state's. */
  sound: 1,
  /** row: data row of the overlay table, played once. */
  overlay: 2,
  /** Words as for `sound`. */
  weaponSwing: 3,
  /** Words as for `sound`. */
  classStart: 4,
  /** row: hit class. */
  hit: 5,
  /** row: `SOUND_EVENT`; delay: the sound row picked for a taunt or a skill start, else 0; skill: class of the unit. */
  soundEvent: 6,
});

/** A wrong version or kind fails the read. Used by `q9_realm_client_take_unit_fx`. */
export const REALM_UNIT_FX_RECORD = record(32, {
  version: fixed(u32(0), 1),
  tick: u32(4), // tick of `q9_realm_client_unit_fx_tick` it starts from
  kind: u32(8), // `UNIT_FX_KIND`; it says what the last three words mean
  unitType: u32(12), // `UNIT_TYPE`
  unitGuid: u32(16), // unit id
  row: u32(20),
  delay: u32(24),
  skill: u32(28),
});
export type RealmUnitFxRecord = RecordOf<typeof REALM_UNIT_FX_RECORD>;

/** A wrong version or size fails the read. Used by `q9_realm_client_unit_info`. */
export const REALM_UNIT_INFO = record(468, {
  version: fixed(u32(0), 1),
  size: fixed(u32(4), 468),
  unitType: u32(8), // `UNIT_TYPE`
  guid: u32(12), // unit id
  selectable: flag(u32(16)), // can be attacked as things stand
  enemy: flag(u32(20)), // an enemy while the roster player is not hostile
  enemyIfHostile: flag(u32(24)), // an enemy while he is
  rosterGuid: u32(28), // the player whose relation decides; 0xFFFFFFFF none
  alignment: i32(32), // side of the unit
  isPet: flag(u32(36)), // in the pet list
  petType: u32(40), // 7 hireling
  petOwner: u32(44), // guid of its player
  petDead: flag(u32(48)),
  petNameId: u32(52), // string index
  typeFlags: u32(56), // `MONSTER_TYPE_FLAG`
  superUnique: i32(60), // −1 none
  nameSeed: u32(64), // seed of a rolled name
  ownerGuid: u32(68), // carried
  umods: list(72, 9, u8), // modifier ids, 0 after the last
  name: text(84, 128), // UTF-8; "": the class name stands
  line: text(212, 256), // UTF-8, the line under a unique's or minion's name
});
export type RealmUnitInfo = RecordOf<typeof REALM_UNIT_INFO>;

/** Head of the one block that `q9_realm_client_corpses` carries; `count` pairs follow. Another version reads as empty. */
export const JOINED_CORPSE_LIST = record(8, {
  version: fixed(u32(0), 1),
  count: u32(4),
});

export const JOINED_CORPSE = record(8, {
  owner: u32(0), // the player's guid
  corpse: u32(4), // guid of the corpse, a player unit
});
export type JoinedCorpse = RecordOf<typeof JOINED_CORPSE>;

/** Used by `q9_realm_client_unit_marks`. */
export const UNIT_MARK = record(8, {
  type: u32(0), // `UNIT_TYPE`, never 1
  guid: u32(4), // unit id
});
export type UnitMark = RecordOf<typeof UNIT_MARK>;

/** Used by `q9_realm_client_npc_alerts`. */
export const NPC_ALERT_GUID = record(4, {
  guid: u32(0), // a person with something to say
});

/** Used by `q9_realm_client_roster`. */
export const REALM_ROSTER_ENTRY = record(52, {
  guid: u32(0), // player
  classId: u32(4), // `PLAYER_CLASS`
  level: u32(8), // character level
  party: u32(12), // party id
  relation: u32(16), // relation bits
  portalA: u32(20),
  portalB: u32(24),
  corpses: u32(28),
  kills: i32(32),
  name: terminatedByteText(36, 16),
});
export type RealmRosterEntry = RecordOf<typeof REALM_ROSTER_ENTRY>;

/** Used by `q9_realm_client_portals`. */
export const REALM_PORTAL_ENTRY = record(28, {
  guid: u32(0), // the portal object
  flags: u32(4), // its open flags
  area: u32(8), // level it leads to
  owner: terminatedByteText(12, 16),
});
export type RealmPortalEntry = RecordOf<typeof REALM_PORTAL_ENTRY>;

/** Used by `q9_realm_client_local_send_view`. */
export const LOCAL_SEND = record(12, {
  op: u32(0), // client opcode: 0x02 walk and 0x04 run to the unit, 0x13 use, 0x05 to 0x0B left skill, other right skill
  type: u32(4), // `UNIT_TYPE`
  guid: u32(8), // unit id
});
export type LocalSend = RecordOf<typeof LOCAL_SEND>;
