/** What a skill costs and does at a level. */
import type { SkillRow } from "./tables.ts";

/** In 1/256 mana. */
export const manaCost = (skill: SkillRow, level: number): number =>
  (skill.mana + skill.manaPerLevel * Math.max(0, level - 1)) * 256;

/** Least and most damage of one blow, on top of the weapon's for a strike. */
export function skillDamage(skill: SkillRow, level: number): readonly [number, number] {
  if (skill.damage === 0) return [0, 0];
  const most = skill.damage + skill.damagePerLevel * Math.max(0, level - 1);
  return [Math.max(1, most >> 1), most];
}

/** How long a state holds that the skill puts on a hero, in ticks. */
export const stateTicks = (level: number): number => 25 * (20 + 10 * level);

/** How far a hand reaches, in subtiles. */
export const STRIKE_REACH = 2;

/** A skill that one must stand beside its target for. */
export const isStrike = (skill: SkillRow): boolean => skill.does === "strike";
