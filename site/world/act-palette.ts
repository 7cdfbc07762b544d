/** Where the palette of each act and its lookup tables are in the archives. */

export const ACT_COUNT = 5;

/** `act` counts from 1; anything outside the five acts selects the nearest. */
export function actPalettePath(act: number): string {
  const number = Math.min(Math.max(Math.trunc(act) || 1, 1), ACT_COUNT);
  return `data\\global\\palette\\ACT${number}\\pal.dat`;
}

/** The lighting and blend tables beside a palette. */
export const pl2PathOf = (palettePath: string): string => palettePath.replace(/pal\.dat$/i, "pal.pl2");
