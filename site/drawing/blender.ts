/**
 * Draws palette frames translucent, additive or darkening, the way the game does: the pixels under the
 * frame are taken back to palette indices, and a table of the palette's `pal.pl2` gives the result.
 */

import type { DatPalette } from "../formats/palette.ts";
import { PL2_ADDITIVE, PL2_ALPHA, PL2_ALPHA_25, PL2_ALPHA_75, PL2_MULTIPLICATIVE } from "../formats/pl2.ts";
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

const RGB = 0xffffff;
const OPAQUE = 0xff000000;

/** Finds the palette index of colours that come as 32-bit pixels; nearest where none is equal. */
function createColourIndex(colours: Uint32Array): (colour: number) => number {
  const known = new Map<number, number>();
  for (let index = 255; index >= 0; index--) known.set(colours[index]! & RGB, index);

  const nearest = (colour: number): number => {
    let best = 0;
    let least = Number.POSITIVE_INFINITY;
    for (let index = 0; index < 256; index++) {
      const candidate = colours[index]!;
      const red = (candidate & 255) - (colour & 255);
      const green = ((candidate >> 8) & 255) - ((colour >> 8) & 255);
      const blue = ((candidate >> 16) & 255) - (colour >> 16);
      const distance = red * red + green * green + blue * blue;
      if (distance < least) {
        least = distance;
        best = index;
      }
    }
    return best;
  };

  return (colour) => {
    let index = known.get(colour);
    if (index === undefined) {
      index = nearest(colour);
      known.set(colour, index);
    }
    return index;
  };
}

export function createBlender(pl2: Uint8Array, palette: DatPalette): Blender {
  const colours = new Uint32Array(new Uint8Array(palette).buffer).map((colour) => colour | OPAQUE);
  const indexOf = createColourIndex(colours);
  // Neighbouring pixels repeat a few colours, so an array caches lookups in the slower map.
  const slotColours = new Int32Array(4096).fill(-1);
  const slotIndices = new Uint8Array(4096);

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
      const colour = pixels[i]! & RGB;
      const slot = Math.imul(colour, 0x9e3779b1) >>> 20;
      if (slotColours[slot] !== colour) {
        slotIndices[slot] = indexOf(colour);
        slotColours[slot] = colour;
      }
      pixels[i] = colours[table[(slotIndices[slot]! << 8) | indices[i]!]!]!;
    }
    ctx.putImageData(image, left, top);
  };
}
