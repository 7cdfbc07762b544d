/** An act's colours for terrain: its palette, and the light levels and blends of the `pal.pl2` beside it. */
import { pl2PathOf } from "../../drawing/act-palette.ts";
import { nearestColour, packedColours } from "../../drawing/colour-index.ts";
import { PL2_ADDITIVE, PL2_ALPHA, PL2_ALPHA_25, PL2_ALPHA_75, PL2_LIGHT_LEVELS } from "../../formats/pl2.ts";
import { orNull } from "../../lib/errors.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { type BlendTable, type BufferBlender, blendTableAt, createBufferBlender } from "../pixel-buffer.ts";

export interface Shading {
  /** The pixel of each palette index. */
  readonly colours: Uint32Array;
  /** At `level * 256 + index`: the index, and the pixel, that an index becomes at one of the 32 light levels. */
  readonly litIndices: Uint8Array;
  readonly litColours: Uint32Array;
  readonly blend: BufferBlender;
  /** For shadow tiles whose indices stand for these colours. */
  shadowTable(palette: Uint32Array): BlendTable;
  fadeTable(alpha: number): BlendTable;
}

/** The terrain uses nothing beyond the three alpha tables. */
const NEEDED_BYTES = PL2_ADDITIVE;

/** The light level of an intensity from 0 to 255. */
export const levelOf = (intensity: number): number => intensity >> 3;

export function createShading(pl2: Uint8Array): Shading {
  const colours = packedColours(pl2);
  const litIndices = pl2.subarray(PL2_LIGHT_LEVELS, PL2_LIGHT_LEVELS + 32 * 256);
  const fadeOffset = (alpha: number) => (alpha >= 0xc0 ? PL2_ALPHA_25 : alpha >= 0x80 ? PL2_ALPHA : PL2_ALPHA_75);
  return {
    colours,
    litIndices,
    litColours: Uint32Array.from(litIndices, (index) => colours[index]!),
    blend: createBufferBlender(colours),
    shadowTable(palette) {
      const columns = palette.map((colour) => nearestColour(colours, colour));
      const { entries, rowOf } = blendTableAt(pl2, PL2_ALPHA_25, "under");
      return { entries: entries.map((_, at) => entries[(at & 0xff00) | columns[at & 0xff]!]!), rowOf };
    },
    fadeTable: (alpha) => blendTableAt(pl2, fadeOffset(alpha), "source"),
  };
}

/** Null when the file is missing or cut short; the terrain is then drawn unlit. */
export const readShading = (read: ReadAsset, palettePath: string): Shading | null =>
  orNull(() => {
    const pl2 = read(pl2PathOf(palettePath));
    return pl2.length < NEEDED_BYTES ? null : createShading(pl2);
  });
