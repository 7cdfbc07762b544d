/** The seven heroes: one outline each, and one warm spot of light. */
import { AMAZON } from "./heroes/amazon.ts";
import { ASSASSIN } from "./heroes/assassin.ts";
import { BARBARIAN } from "./heroes/barbarian.ts";
import { DRUID } from "./heroes/druid.ts";
import { NECROMANCER } from "./heroes/necromancer.ts";
import { PALADIN } from "./heroes/paladin.ts";
import { SORCERESS } from "./heroes/sorceress.ts";

export const HEROES = {
  AM: AMAZON,
  SO: SORCERESS,
  NE: NECROMANCER,
  PA: PALADIN,
  BA: BARBARIAN,
  DZ: DRUID,
  AI: ASSASSIN,
};
export type HeroCode = keyof typeof HEROES;
