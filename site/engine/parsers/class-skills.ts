/** Parses the skills of the hero's class, as the skill tree shows them. */
import { Q9_SESSION_SKILL, type Q9SessionSkill } from "../records/skills.ts";
import { parseRecords } from "./parse-records.ts";

export interface TreeSkill extends Readonly<Omit<Q9SessionSkill, "canLearn" | "manaLine">> {
  /** A skill point may be spent on it now. */
  readonly canLearn: boolean;
  /** Its description says what it costs in mana. */
  readonly manaLine: boolean;
}

export const parseClassSkills = (bytes: ArrayBufferView, count: number): TreeSkill[] =>
  parseRecords(Q9_SESSION_SKILL, bytes, count, { truncated: "invalid class skill extent" }).map((skill) => ({
    ...skill,
    canLearn: skill.canLearn !== 0,
    manaLine: skill.manaLine !== 0,
  }));
