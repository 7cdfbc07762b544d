/** A picture in plain memory, for drawing that works pixel by pixel and would otherwise keep reading a canvas back. */
import { createColourIndex } from "../drawing/colour-index.ts";
import type { IndexedFrame } from "../drawing/frame-canvas.ts";

export interface PixelBuffer {
  readonly width: number;
  readonly height: number;
  /** One word for each pixel, row by row: red in the low byte, alpha in the high one. */
  readonly words: Uint32Array;
}

/** A buffer over the image's own memory. */
export const pixelBufferOf = ({ width, height, data }: ImageData): PixelBuffer => ({
  width,
  height,
  words: new Uint32Array(data.buffer, data.byteOffset, width * height),
});

/** Numbers in one run: row, column and length. */
export const RUN_STRIDE = 3;

const runsByMask = new WeakMap<Uint8Array, Int32Array>();

/** The horizontal stretches of a frame's opaque pixels, top row first. Computed once for each mask, which has one size. */
export function opaqueRuns({ opaque, width, height }: IndexedFrame): Int32Array {
  const known = runsByMask.get(opaque);
  if (known) return known;
  const found: number[] = [];
  for (let row = 0; row < height; row++) {
    for (let column = 0; column < width; column++) {
      const start = column;
      while (column < width && opaque[row * width + column] !== 0) column++;
      if (column > start) found.push(row, start, column - start);
    }
  }
  const runs = Int32Array.from(found);
  runsByMask.set(opaque, runs);
  return runs;
}

/** Calls `visit` with each opaque stretch of a frame placed at (left, top), cut to the target. */
export function forEachRun(
  target: PixelBuffer,
  frame: IndexedFrame,
  left: number,
  top: number,
  visit: (from: number, to: number, length: number) => void,
): void {
  const runs = opaqueRuns(frame);
  for (let at = 0; at < runs.length; at += RUN_STRIDE) {
    const row = runs[at]!;
    if (top + row < 0 || top + row >= target.height) continue;
    const start = Math.max(runs[at + 1]!, -left);
    const end = Math.min(runs[at + 1]! + runs[at + 2]!, target.width - left);
    if (start < end) visit(row * frame.width + start, (top + row) * target.width + left + start, end - start);
  }
}

/** Paints the frame's opaque pixels in these colours. */
export function paintFrame(target: PixelBuffer, frame: IndexedFrame, left: number, top: number, colours: Uint32Array) {
  const { words } = target;
  const { indices } = frame;
  forEachRun(target, frame, left, top, (from, to, length) => {
    for (let i = 0; i < length; i++) words[to + i] = colours[indices[from + i]!]!;
  });
}

/** One of the game's blend tables, which gives a palette index for each pair of indices. */
export interface BlendTable {
  readonly entries: Uint8Array;
  /** Which of the two pixels picks the row. */
  readonly rowOf: "under" | "source";
}

export const blendTableAt = (pl2: Uint8Array, offset: number, rowOf: BlendTable["rowOf"]): BlendTable => ({
  entries: pl2.subarray(offset, offset + 256 * 256),
  rowOf,
});

export type BufferBlender = (
  target: PixelBuffer,
  frame: IndexedFrame,
  left: number,
  top: number,
  table: BlendTable,
) => void;

/**
 * Blends frames into pixels of this palette. Each pixel keeps its alpha. The blender of `site/drawing/blender.ts` makes
 * clear pixels opaque, and is given boxes that share a mask in many sizes.
 */
export function createBufferBlender(colours: Uint32Array): BufferBlender {
  const indexOf = createColourIndex(colours);
  const rgb = colours.map((colour) => colour & 0xffffff);
  return (target, frame, left, top, { entries, rowOf }) => {
    const { words } = target;
    const { indices } = frame;
    const underShift = rowOf === "under" ? 8 : 0;
    const sourceShift = 8 - underShift;
    forEachRun(target, frame, left, top, (from, to, length) => {
      for (let i = 0; i < length; i++) {
        const under = words[to + i]!;
        const index = entries[(indexOf(under & 0xffffff) << underShift) | (indices[from + i]! << sourceShift)]!;
        words[to + i] = (under & 0xff000000) | rgb[index]!;
      }
    });
  };
}
