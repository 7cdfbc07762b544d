/** The town levels: each act starts in one, and there is no combat in them. */

/** Levels by act. */
export const TOWNS: readonly number[] = [1, 40, 75, 103, 109];
export const isTown = (level: number): boolean => TOWNS.includes(level);
