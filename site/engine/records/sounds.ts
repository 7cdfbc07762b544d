/** Sounds that the engine asks the page to play. */

import { i32, type RecordOf, record } from "../../lib/record.ts";

/** Sound events with a meaning of their own; every other goes by the unit's tables. */
export const SOUND_EVENT = Object.freeze({
  levelUp: 0x02,
  shrine: 0x0a,
  skillStart: 0x0c,
  taunt: 0x10,
  // These five play the row that the record names.
  monsterInit: 0x100,
  state: 0x101,
  skill: 0x102,
  shrineState: 0x103,
  footstep: 0x104,
});

/** Used by `q9_session_take_sounds`. */
export const UNIT_SOUND_EVENT = record(28, {
  unitType: i32(0), // `UNIT_TYPE`
  unitId: i32(4), // unit id
  classId: i32(8), // class
  soundEvent: i32(12), // `SOUND_EVENT`
  updateUnitType: i32(16), // −1: every client hears it, else one alone
  updateUnitId: i32(20), // that client's hero
  nativeSelectedRow: i32(24), // sound row the engine picked
});
export type UnitSoundEvent = RecordOf<typeof UNIT_SOUND_EVENT>;

/** The area's loop is only announced: the ambience player selects it itself. The mixer had no room for a refused one. */
export const AMBIENT_KIND = Object.freeze({ loop: 0, weather: 1, oneShot: 2, refused: 3 });

/** Used by `q9_ambient_take`. */
export const AMBIENT_PAIR = record(8, {
  row: i32(0), // row of the sound table
  kind: i32(4), // `AMBIENT_KIND`
});

/** Used by `q9_session_missile_births`. */
export const MISSILE_BIRTH = record(8, {
  missileId: i32(0),
  classId: i32(4), // row of the missile table
});
export type MissileBirth = RecordOf<typeof MISSILE_BIRTH>;

/** Used by `q9_client_missile_birth`. */
export const MISSILE_BIRTH_RULE = record(12, {
  mode: i32(0), // 0 silent, 1 blast run, 2 volcano, 3 `row` at once, 5 a maker's pick, other `row` one tick later
  row: i32(4), // row of the sound table
  own: i32(8), // 1: the client's own fireball
});
export type MissileBirthRule = RecordOf<typeof MISSILE_BIRTH_RULE>;

/** Used by `q9_client_missile_removal`. */
export const MISSILE_REMOVAL_RULE = record(12, {
  row: i32(0), // row of the sound table, 0 none
  monster: i32(4), // 1: a monster's, its impact sounds 3 ticks later
  explosionRow: i32(8), // 0 none
});
export type MissileRemovalRule = RecordOf<typeof MISSILE_REMOVAL_RULE>;
