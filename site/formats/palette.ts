/** The game's 256-colour palettes, and the step from palette indices to colours. */

import { type BytesInput, bytesOf } from "./input.ts";

/** 256 colours of 4 bytes: red, green, blue, 255. */
export type DatPalette = Uint8Array;

/** A picture, or a part of one, in palette indices. */
export interface IndexedPixels {
  readonly indices: Uint8Array;
  /** Non-zero where there is a pixel. */
  readonly opaque: Uint8Array;
}

const FILE_BYTES = 256 * 3;
const PALETTE_BYTES = 256 * 4;

/** Reads a palette file, whose colours stand as blue, green, red. */
export function decodeDatPalette(input: BytesInput): DatPalette {
  const bytes = bytesOf(input, "DAT palette");
  if (bytes.length !== FILE_BYTES) {
    throw new RangeError(`DAT palette must be exactly ${FILE_BYTES} bytes (got ${bytes.length})`);
  }
  const palette = new Uint8Array(PALETTE_BYTES);
  for (let from = 0, to = 0; from < FILE_BYTES; from += 3, to += 4) {
    palette[to] = bytes[from + 2]!;
    palette[to + 1] = bytes[from + 1]!;
    palette[to + 2] = bytes[from]!;
    palette[to + 3] = 255;
  }
  return palette;
}

/** The pixels as image data for a canvas; where there is none, all four bytes are 0. */
export function dc6FrameToRgba(frame: IndexedPixels, palette: DatPalette): Uint8ClampedArray<ArrayBuffer> {
  if (!(palette instanceof Uint8Array) || palette.length !== PALETTE_BYTES) {
    throw new RangeError("decoded palette must contain 256 RGBA colors");
  }
  const { indices, opaque } = frame;
  // Whole colours at a time, from a copy that is sure to be aligned.
  const colours = new Uint32Array(new Uint8Array(palette).buffer);
  const rgba = new Uint32Array(indices.length);
  for (let i = 0; i < rgba.length; i++) {
    if (opaque[i] !== 0) rgba[i] = colours[indices[i]!]!;
  }
  return new Uint8ClampedArray(rgba.buffer);
}

/**
 * The same for the pixels of a map tile. The page doesn't call it: its terrain is painted by
 * `site/world/terrain/lit-tile-cache.ts`.
 */
export function tilePixelsToRgba(pixels: IndexedPixels, palette: DatPalette): Uint8ClampedArray<ArrayBuffer> {
  if (!pixels?.indices || !pixels.opaque || pixels.indices.length !== pixels.opaque.length) {
    throw new TypeError("DT1 tile pixels require equal index and opacity planes");
  }
  return dc6FrameToRgba(pixels, palette);
}
