/**
 * Draws palette frames translucent, additive or darkening, the way the game does: the pixels under the
 * frame are taken back to palette indices, and a table of the palette's `pal.pl2` gives the result.
 */

import type { DatPalette } from "../formats/palette.ts";
import { PL2_ADDITIVE, PL2_ALPHA, PL2_ALPHA_25, PL2_ALPHA_75, PL2_MULTIPLICATIVE } from "../formats/pl2.ts";
import { createColourIndex, packedColours } from "./colour-index.ts";
import type { IndexedFrame } from "./frame-canvas.ts";

/** Draws the frame with its top left corner at a whole pixel, in draw mode 0 to 4. */
export type Blender = (
  ctx: CanvasRenderingContext2D,
  frame: IndexedFrame,
  left: number,
  top: number,
  mode: number,
) => void;

/** By draw mode. */
const BLEND_TABLES = [PL2_ALPHA_25, PL2_ALPHA, PL2_ALPHA_75, PL2_ADDITIVE, PL2_MULTIPLICATIVE] as const;

export function createBlender(pl2: Uint8Array, palette: DatPalette): Blender {
  const colours = packedColours(palette);
  const indexOf = createColourIndex(colours);

  return (ctx, frame, left, top, mode) => {
    const { width, height, indices, opaque } = frame;
    if (width === 0 || height === 0) return;
    const { canvas } = ctx;
    if (canvas && (left >= canvas.width || top >= canvas.height || left + width <= 0 || top + height <= 0)) return;
    const start = BLEND_TABLES[mode];
    if (start === undefined) throw new RangeError(`draw mode ${mode} has no blend table`);
    const table = pl2.subarray(start, start + 256 * 256);

    const image = ctx.getImageData(left, top, width, height);
    const pixels = new Uint32Array(image.data.buffer, image.data.byteOffset, width * height);
    for (let i = 0; i < pixels.length; i++) {
      if (opaque[i] === 0) continue;
      pixels[i] = colours[table[(indexOf(pixels[i]!) << 8) | indices[i]!]!]!;
    }
    ctx.putImageData(image, left, top);
  };
}
