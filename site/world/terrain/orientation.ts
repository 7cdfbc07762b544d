/** The kinds of tile that are not drawn as a standing wall, by their orientation. */

export const ORIENTATION = Object.freeze({ floor: 0, shadow: 13, roof: 15 });

/** Cliff faces, which hang below their anchor. */
export const isLowerWall = (orientation: number): boolean => orientation >= 16 && orientation <= 19;

/** Floors and roofs lie flat, and are culled and lit alike. */
export const liesFlat = (orientation: number): boolean =>
  orientation === ORIENTATION.floor || orientation === ORIENTATION.roof;
