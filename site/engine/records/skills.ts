/** Skill trees, skill choices and the lines of a skill's description. */

import { flag, i8, i16, i32, type RecordOf, record, u8, u16 } from "../../lib/record.ts";

/** Used by `q9_session_class_skills`. */
export const Q9_SESSION_SKILL = record(30, {
  id: u16(0), // skill id
  page: u16(2), // 1 to 3
  row: u16(4), // 1 the top
  column: u16(6), // 1 the left
  requiredLevel: u16(8), // character level
  baseLevel: u16(10), // without items, 0 not learned
  iconCel: u16(12), // frame of the class sheet; the next is the held icon
  nameStr: u16(14), // string index
  descStr: u16(16), // string index
  manaStr: u16(18), // string index
  canLearn: flag(u16(20)), // a point may be spent now
  manaLine: flag(u16(22)), // the plate has a mana line
  manaCost: u16(24), // 1/256 mana at the level described
  level: u16(26), // with items
  bonus: i16(28), // the items' part of `level`
});
export type Q9SessionSkill = RecordOf<typeof Q9_SESSION_SKILL>;

/** Used by `q9_session_skill_choices`, `q9_realm_client_skill_choices`. */
export const Q9_SESSION_SKILL_CHOICE = record(8, {
  id: u16(0), // skill id
  listRow: i8(2), // popup row 0 to 4; −1 not listed. In the stand-in the skill's `skillpage`
  charClass: i8(3), // class of the icon sheet; −1 general
  iconCel: u16(4), // frame
  flags: u8(6), // `SKILL_CHOICE_FLAG`
  level: u8(7), // 0 not held
});
export type Q9SessionSkillChoice = RecordOf<typeof Q9_SESSION_SKILL_CHOICE>;

export const SKILL_CHOICE_FLAG = Object.freeze({
  passive: 1,
  /** The left hand can hold it. */
  left: 2,
  unusable: 4,
  townBlocked: 8,
  aura: 16,
  /** Items raise or lower its level. */
  raised: 32,
  lowered: 64,
});

/** Always 17: 0 to 5 `descline`, 6 to 9 `dsc2line`, 10 to 16 `dsc3line`. Used by `q9_session_skill_desc`. */
export const SKILL_DESC_LINE = record(16, {
  type: u16(0), // line type, 0 none
  a: u16(2), // string index; 0 or 5382 none
  b: u16(4),
  calcA: i32(8), // value at the level asked for
  calcB: i32(12),
});
export type SkillDescLine = RecordOf<typeof SKILL_DESC_LINE>;

/** Used by `q9_session_selected_skills`. */
export const SESSION_SELECTED_SKILLS = record(8, {
  left: i32(0), // skill id, −1 none
  right: i32(4),
});
export type SessionSelectedSkills = RecordOf<typeof SESSION_SELECTED_SKILLS>;

/** Used by `q9_realm_client_selected_skills`. */
export const JOINED_SELECTED_SKILLS = record(16, {
  left: i32(0), // skill id, −1 none
  right: i32(4),
  leftOwner: i32(8), // item that gives the skill, −1 none
  rightOwner: i32(12),
});
export type JoinedSelectedSkills = RecordOf<typeof JOINED_SELECTED_SKILLS>;
