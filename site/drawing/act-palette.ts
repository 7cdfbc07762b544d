/** The palette and the lookup tables that each act is drawn with. */
import { type DatPalette, decodeDatPalette } from "../formats/palette.ts";
import type { ReadAsset } from "./mix-palette.ts";

const ACTS = 5;

/** An act from 1 to 5; anything that is no act counts as the first. */
export const clampAct = (act: number | null | undefined): number => Math.min(ACTS, Math.max(1, Math.trunc(act || 1)));

const actFolder = (act: number) => `data\\global\\palette\\ACT${clampAct(act)}`;

export const readActPalette = (read: ReadAsset, act: number): DatPalette =>
  decodeDatPalette(read(`${actFolder(act)}\\pal.dat`));

export const readActPl2 = (read: ReadAsset, act: number): Uint8Array => read(`${actFolder(act)}\\pal.pl2`);
