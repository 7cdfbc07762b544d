/** Parses the list of skills that the hero can put in a hand. */
import { SKILL_CHOICE_FLAG as FLAG, Q9_SESSION_SKILL_CHOICE, type Q9SessionSkillChoice } from "../records/skills.ts";
import { parseRecords } from "./parse-records.ts";

export interface SkillChoice extends Omit<Q9SessionSkillChoice, "flags"> {
  readonly passive: boolean;
  /** The left hand can hold it. */
  readonly leftSkill: boolean;
  readonly usable: boolean;
  readonly townBlocked: boolean;
  readonly aura: boolean;
  /** 1 when items raise its level, −1 when they lower it. */
  readonly bonus: number;
}

function bonusOf(flags: number): number {
  if (flags & FLAG.raised) return 1;
  return flags & FLAG.lowered ? -1 : 0;
}

export const parseSkillChoices = (
  bytes: ArrayBufferView,
  count = bytes.byteLength / Q9_SESSION_SKILL_CHOICE.size,
): SkillChoice[] =>
  parseRecords(Q9_SESSION_SKILL_CHOICE, bytes, count, { truncated: "invalid skill choice extent" }).map(
    ({ flags, ...choice }) => ({
      ...choice,
      passive: (flags & FLAG.passive) !== 0,
      leftSkill: (flags & FLAG.left) !== 0,
      usable: (flags & FLAG.unusable) === 0,
      townBlocked: (flags & FLAG.townBlocked) !== 0,
      aura: (flags & FLAG.aura) !== 0,
      bonus: bonusOf(flags),
    }),
  );
