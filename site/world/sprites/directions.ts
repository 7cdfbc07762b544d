/** Maps the engine's 64 facings onto the directions that an animation file has. */

const FACINGS = 64;

/** The direction block of a DCC file by facing. Files with fewer blocks use every second, fourth or eighth entry. */
const DIR64 = [
  4, 32, 16, 33, 8, 34, 17, 35, 0, 36, 18, 37, 9, 38, 19, 39, 5, 40, 20, 41, 10, 42, 21, 43, 1, 44, 22, 45, 11, 46, 23,
  47, 6, 48, 24, 49, 12, 50, 25, 51, 2, 52, 26, 53, 13, 54, 27, 55, 7, 56, 28, 57, 14, 58, 29, 59, 3, 60, 30, 61, 15,
  62, 31, 63,
] as const;

const normalizeFacing = (facing: number | null | undefined) => Number(facing) & (FACINGS - 1);

const dividesTurn = (directions: number) =>
  Number.isInteger(directions) && directions > 0 && FACINGS % directions === 0;

/** The row of a COF's layer order: rows go round in order, each centred on its facing. */
export function cofDirection(direction64: number | null | undefined, directions: number): number {
  if (!dividesTurn(directions)) return 0;
  return Math.floor((normalizeFacing(direction64) * directions + FACINGS / 2) / FACINGS) % directions;
}

/** The direction block to draw from a DCC file that has this many. */
export function dccDirection(direction64: number | null | undefined, directions: number): number {
  if (directions <= 2) return 0;
  if (!dividesTurn(directions)) return Math.floor((normalizeFacing(direction64) * directions) / FACINGS);
  const sector = cofDirection(direction64, directions);
  return directions === 4 ? sector : DIR64[sector * (FACINGS / directions)]!;
}
