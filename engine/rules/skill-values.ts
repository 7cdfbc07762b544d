/** What a skill costs and does at a level. */

import { TICKS_PER_SECOND } from "../../site/lib/game-tick.ts";
import { STATE_BONUS, type StateBonus } from "./house-rules.ts";
import type { ItemRow } from "./item-tables.ts";
import type { GameTables, SkillRow } from "./tables.ts";

/** In 1/256 mana. */
export const manaCost = (skill: SkillRow, level: number): number =>
  (skill.mana + skill.manaPerLevel * Math.max(0, level - 1)) * 256;

/** How much each level of a skill adds to the damage of those that need it. */
export const SYNERGY_PERCENT = 10;

/** Least and most damage of one blow, on top of the weapon's for a strike. `learned` holds the hero's skill levels. */
export function skillDamage(
  skill: SkillRow,
  level: number,
  learned: ReadonlyMap<number, number>,
): readonly [number, number] {
  if (skill.damage === 0) return [0, 0];
  const percent = skill.needs.reduce((sum, id) => sum + SYNERGY_PERCENT * (learned.get(id) ?? 0), 100);
  const most = Math.floor(((skill.damage + skill.damagePerLevel * Math.max(0, level - 1)) * percent) / 100);
  return [Math.max(1, most >> 1), most];
}

/** What the state of a skill gives. That of a passive one gives a quarter more with each further level. */
export function bonusOfState({ passive, with: state }: SkillRow, level: number): StateBonus {
  const { damage = 0, defence = 0 } = STATE_BONUS[state] ?? {};
  const growth = passive ? 1 + (level - 1) / 4 : 1;
  return { damage: damage * growth, defence: defence * growth };
}

/** A passive skill gives its state's bonus for good. */
export const passiveBonus = (skill: SkillRow, level: number): StateBonus =>
  skill.passive ? bonusOfState(skill, level) : {};

/** A passive skill works always, an aura while the right hand holds it: there is nothing to use. */
export const worksByItself = ({ passive, aura }: SkillRow): boolean => passive || aura;

/** Duration in ticks of a state that a skill puts on a hero. */
export const stateTicks = (level: number): number => TICKS_PER_SECOND * (20 + 10 * level);

/** Whether a skill is a melee attack. */
export const isStrike = (skill: SkillRow): boolean => skill.does === "strike";

/** Skills that come with a scroll or a book, and what one needs for them. */
export const SCROLL_SKILLS: ReadonlyMap<number, string> = new Map([
  [217, "ids"],
  [218, "ibk"],
  [219, "tps"],
  [220, "tbk"],
]);

/** A portal leads to the town, so there is none in it. */
export const opensPortal = ({ id }: SkillRow, { items }: GameTables): boolean =>
  items.get(SCROLL_SKILLS.get(id) ?? "")?.use === "portal";

export const ATTACK = 0;
export const THROW = 2;

/** The skill as used with this weapon: a bow attacks with a missile, and what can't be thrown strikes. */
export function withWeapon(skill: SkillRow, weapon: ItemRow | undefined): SkillRow {
  if (skill.id === ATTACK && weapon?.types.has("bows")) return { ...skill, does: "missile", with: "arrow" };
  if (skill.id === THROW && !weapon?.types.has("thrw")) return { ...skill, does: "strike", with: "" };
  return skill;
}

/** Whether a skill, as used with the weapon in hand, throws that weapon. */
export const isThrow = ({ id, does }: SkillRow): boolean => id === THROW && does === "missile";

/** The kinds of skill that deal damage. */
export const HARMFUL: ReadonlySet<string> = new Set(["strike", "missile"]);

export interface Learner {
  readonly playerClass: number;
  readonly level: number;
  readonly skillPoints: number;
  /** His skills and their levels. */
  readonly skills: ReadonlyMap<number, number>;
}

/** Whether a hero may spend a point on the skill now. */
export function canLearn(skill: SkillRow, learner: Learner): boolean {
  const level = learner.skills.get(skill.id) ?? 0;
  return (
    skill.playerClass === learner.playerClass &&
    learner.skillPoints > 0 &&
    level < skill.maxLevel &&
    learner.level >= skill.levelNeeded + level &&
    skill.needs.every((needed) => (learner.skills.get(needed) ?? 0) > 0)
  );
}
