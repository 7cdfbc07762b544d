/** The town of each act. */

/** Level ids, by act from 0. An act's levels are numbered from its town upward. */
export const TOWN_LEVELS: readonly number[] = Object.freeze([1, 40, 75, 103, 109]);

export const isTownLevel = (level: number): boolean => TOWN_LEVELS.includes(level);

/** Returns the act of a level, counted from 0. */
export const actOfLevel = (level: number): number =>
  Math.max(0, TOWN_LEVELS.filter((town) => town <= level).length - 1);
