/** Hirelings' offers, stats and prices. Packets carry only a name and a seed; the rest is derived from them. */
import { clamp } from "../../site/lib/numbers.ts";

export interface HireOffer {
  /** String index of the name. */
  readonly name: number;
  readonly seed: number;
}

export interface HirelingStats {
  readonly level: number;
  readonly life: number;
  readonly defence: number;
  readonly cost: number;
  readonly damage: readonly [number, number];
  /** Experience at which this level began. */
  readonly experience: number;
}

/** String indices of the names that hirelings bear. */
const NAMES = { first: 1020, count: 8 } as const;
const LEVEL_BITS = 7;
const MOST_LEVEL = 98;

export const hirelingLevel = (seed: number): number => clamp(seed & ((1 << LEVEL_BITS) - 1), 1, MOST_LEVEL);

/** An offer for a hireling of this level; `roll` is any whole number. */
export const hireOffer = (level: number, roll: number): HireOffer => ({
  name: NAMES.first + ((roll >>> 0) % NAMES.count),
  seed: ((roll << LEVEL_BITS) | Math.min(MOST_LEVEL, level)) >>> 0,
});

/** A hireling's stats at a level; the seed gives him the same traits at every level. */
export function hirelingStats(seed: number, level = hirelingLevel(seed)): HirelingStats {
  const sturdy = (seed >>> LEVEL_BITS) % 11;
  return {
    level,
    life: 45 + sturdy + 9 * level,
    defence: 10 + 6 * level,
    cost: 80 + 60 * level + 5 * sturdy,
    damage: [2 + Math.floor(level / 2), 5 + level],
    experience: 100 * level * level * (level + 1),
  };
}

/** Resurrecting a hireling costs his hire price at his current level. */
export const resurrectPrice = (seed: number, level: number): number => hirelingStats(seed, level).cost;
