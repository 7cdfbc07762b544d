/** Towns: nobody fights there, and the way into each act begins in its own. */

/** Levels by act. */
export const TOWNS: readonly number[] = [1, 40, 75, 103, 109];
export const isTown = (level: number): boolean => TOWNS.includes(level);
