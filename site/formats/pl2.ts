/**
 * The lookup tables of a `pal.pl2` file, which lies beside each palette. The game computes no colours: a translucent,
 * tinted or dyed pixel is looked up here by palette index.
 */

import type { DatPalette } from "./palette.ts";

/** At `level * 256 + index`: the index that an index becomes at one of the 32 light levels. */
export const PL2_LIGHT_LEVELS = 1024;
const BLEND_BYTES = 256 * 256;

// Blend tables: the byte at `under * 256 + source` is the index of `source` drawn over `under`.
export const PL2_ALPHA_25 = PL2_LIGHT_LEVELS + 32 * 256 + 16 * 256 + 256;
export const PL2_ALPHA = PL2_ALPHA_25 + BLEND_BYTES;
export const PL2_ALPHA_75 = PL2_ALPHA + BLEND_BYTES;
export const PL2_ADDITIVE = PL2_ALPHA_75 + BLEND_BYTES;
export const PL2_MULTIPLICATIVE = PL2_ADDITIVE + BLEND_BYTES;
export const PL2_BLENDS_END = PL2_MULTIPLICATIVE + BLEND_BYTES;

/** 256 remaps of 256 indices; a component colour byte selects the one before its own number. */
export const PL2_MAX_COMPONENT_BLEND = PL2_BLENDS_END + 111 * 256 + 768 + 14 * 256;
/** 13 remaps of 256 indices, one a text colour. */
export const PL2_TEXT_SHIFTS = PL2_MAX_COMPONENT_BLEND + 256 * 256 + 256 + 39;
export const PL2_BYTES = PL2_TEXT_SHIFTS + 13 * 256;

/** The palette in which a font's glyphs show this text colour. */
export function textColourPalette(pl2: Uint8Array, palette: DatPalette, colour: number): DatPalette {
  const tinted = palette.slice();
  const shifts = PL2_TEXT_SHIFTS + colour * 256;
  for (let index = 0; index < 256; index++) {
    const shown = pl2[shifts + index]! * 4;
    tinted.set(palette.subarray(shown, shown + 3), index * 4);
  }
  return tinted;
}
