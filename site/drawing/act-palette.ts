/** The palette and the lookup tables that each act is drawn with. */
import { type DatPalette, decodeDatPalette } from "../formats/palette.ts";
import { memoize } from "../lib/memo.ts";
import { clamp } from "../lib/numbers.ts";
import { oncePerReader, type ReadAsset } from "../lib/read-asset.ts";

const ACTS = 5;

/** The nearest act from 1 to 5; without one the first. */
export const clampAct = (act: number | null | undefined): number => clamp(Math.trunc(act || 1), 1, ACTS);

export const actPalettePath = (act: number): string => `data\\global\\palette\\ACT${clampAct(act)}\\pal.dat`;

/** The lookup tables lie beside their palette. */
export const pl2PathOf = (palettePath: string): string => palettePath.replace(/pal\.dat$/i, "pal.pl2");

/** All that an act's colours come from. */
export const actPaletteFiles = (act: number): readonly string[] => {
  const palette = actPalettePath(act);
  return [palette, pl2PathOf(palette)];
};

export const readActPalette = (read: ReadAsset, act: number): DatPalette => decodeDatPalette(read(actPalettePath(act)));

const pl2Files = oncePerReader((read) => memoize((palettePath: string) => read(pl2PathOf(palettePath))));

/** The file is large and many renderers need it, so all that have the same reader share one copy. Don't change it. */
export const readPl2 = (read: ReadAsset, palettePath: string): Uint8Array => pl2Files(read)(palettePath);
export const readActPl2 = (read: ReadAsset, act: number): Uint8Array => readPl2(read, actPalettePath(act));
