/** The palette and the lookup tables that each act is drawn with. */
import { type DatPalette, decodeDatPalette } from "../formats/palette.ts";
import { getOrCreate } from "../lib/memo.ts";
import { clamp } from "../lib/numbers.ts";
import type { ReadAsset } from "../lib/read-asset.ts";

const ACTS = 5;

/** An act from 1 to 5; anything that is no act counts as the first. */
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

const pl2Files = new WeakMap<ReadAsset, Map<number, Uint8Array>>();

/** The file is large and many renderers need it, so all that have the same reader share one copy. Don't change it. */
export function readActPl2(read: ReadAsset, act: number): Uint8Array {
  const byAct = getOrCreate(pl2Files, read, () => new Map<number, Uint8Array>());
  return getOrCreate(byAct, clampAct(act), () => read(pl2PathOf(actPalettePath(act))));
}
