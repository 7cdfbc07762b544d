/** Parses the skills of the hero's class, as the skill tree shows them. */
import { Q9_SESSION_SKILL, type Q9SessionSkill } from "../records/skills.ts";
import { parseRecords } from "./parse-records.ts";

export type TreeSkill = Readonly<Q9SessionSkill>;

export const parseClassSkills = (bytes: ArrayBufferView, count: number): TreeSkill[] =>
  parseRecords(Q9_SESSION_SKILL, bytes, count, { truncated: "invalid class skill extent" });
