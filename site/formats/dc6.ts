/**
 * DC6 sprite sheets: the game's pictures for screens, panels, fonts, cursors and items. A sheet is a
 * grid of frames, each stored as rows of skips and runs of palette indices, bottom row first.
 */

import { i32, list, type RecordOf, raw, record, u32, viewOf } from "../lib/record.ts";
import { engineWith } from "./engine-decoders.ts";
import { type BytesInput, bytesOf, isPictureSize, pixelLimitOf, requireRange } from "./input.ts";
import type { IndexedPixels } from "./palette.ts";

const MAX_FRAMES = 16384;

export const DC6_HEADER = record(24, {
  version: i32(0),
  flags: u32(4),
  encoding: u32(8),
  termination: raw(12, 4),
  directions: u32(16),
  framesPerDirection: u32(20),
});

export const DC6_FRAME_HEADER = record(32, {
  flipped: u32(0),
  width: u32(4),
  height: u32(8),
  offsetX: i32(12),
  offsetY: i32(16),
  unknown: u32(20),
  nextBlock: u32(24),
  length: u32(28),
});

/** Unread bytes that follow the rows of every frame. */
const DC6_FRAME_TRAILER_BYTES = 3;

/** Ends a row. With other low bits the command skips that many pixels; without the top bit it is a run. */
const ROW_END = 0x80;

/** `indices` and `opaque` hold the top row first. */
export interface Dc6Frame extends Readonly<Omit<RecordOf<typeof DC6_FRAME_HEADER>, "length">>, IndexedPixels {
  /** The rows as the file stores them: a view, not a copy. */
  readonly encoded: Uint8Array;
}

export interface Dc6Sprite extends Readonly<RecordOf<typeof DC6_HEADER>> {
  /** File offsets of the frames. */
  readonly framePointers: readonly number[];
  /** All frames of the first direction, then those of the next. */
  readonly frames: readonly Dc6Frame[];
}

export function decodeDc6(input: BytesInput): Dc6Sprite {
  const bytes = bytesOf(input, "DC6");
  requireRange(bytes, 0, DC6_HEADER.size, "DC6 header");
  const view = viewOf(bytes);
  const header = DC6_HEADER.read(view);
  const { directions, framesPerDirection } = header;
  const count = directions * framesPerDirection;
  if (count === 0 || count > MAX_FRAMES) {
    throw new RangeError(`invalid DC6 frame grid ${directions}x${framesPerDirection}`);
  }
  requireRange(bytes, DC6_HEADER.size, count * 4, "DC6 frame pointer table");
  const framePointers = list(0, count, u32).get(view, DC6_HEADER.size);
  const stored = storedFrames(bytes, framePointers);
  const frames = engineFrames(bytes, stored) ?? pageFrames(bytes, stored);
  return { ...header, framePointers, frames };
}

/** A frame's header and its rows, not yet decoded or checked: the engine may accept what the page refuses. */
interface StoredFrame {
  readonly header: Omit<RecordOf<typeof DC6_FRAME_HEADER>, "length">;
  /** As many bytes of `length` as the file has. */
  readonly encoded: Uint8Array;
  readonly length: number;
  /** The pixels to allocate. A row takes a byte or more, so a frame with fewer bytes fails before it needs all rows. */
  readonly size: number;
}

/** Reads every frame's header, and counts the pixels before either decoder allocates them. */
function storedFrames(bytes: Uint8Array, framePointers: readonly number[]): StoredFrame[] {
  const view = viewOf(bytes);
  const limit = pixelLimitOf(bytes);
  const stored: StoredFrame[] = [];
  let pixels = 0;
  for (const [index, offset] of framePointers.entries()) {
    if (offset + DC6_FRAME_HEADER.size > bytes.length) {
      // The error names the first bad frame, which may be an earlier one.
      pageFrames(bytes, stored);
      throw new RangeError(`truncated DC6 frame ${index} header`);
    }
    const { length, ...header } = DC6_FRAME_HEADER.read(view, offset);
    const start = offset + DC6_FRAME_HEADER.size;
    const size = header.width * Math.min(header.height, length);
    const frame = { header, encoded: bytes.subarray(start, start + length), length, size };
    pixels += size;
    if (pixels > limit) {
      checkFrame(bytes, frame, index);
      throw new RangeError(`DC6 frame ${index} takes the sheet past ${limit} pixels`);
    }
    stored.push(frame);
  }
  return stored;
}

function checkFrame(bytes: Uint8Array, { header, encoded, length }: StoredFrame, index: number): void {
  if (!isPictureSize(header.width, header.height)) {
    throw new RangeError(`invalid DC6 frame ${index} dimensions ${header.width}x${header.height}`);
  }
  const start = encoded.byteOffset - bytes.byteOffset;
  requireRange(bytes, start, length + DC6_FRAME_TRAILER_BYTES, `DC6 frame ${index} data`);
}

function pageFrames(bytes: Uint8Array, stored: readonly StoredFrame[]): Dc6Frame[] {
  // Fonts and items have hundreds of small frames: one piece of memory for all costs far less than many,
  // and so does adding to a header instead of copying it.
  const planes = new Uint8Array(stored.reduce((sum, { size }) => sum + 2 * size, 0));
  let free = 0;
  return stored.map((frame, index) => {
    checkFrame(bytes, frame, index);
    const { header, encoded, size } = frame;
    const indices = planes.subarray(free, free + size);
    const opaque = planes.subarray(free + size, free + 2 * size);
    decodeRows(encoded, header, index, indices, opaque);
    free += 2 * size;
    return Object.assign(header, { indices, opaque, encoded });
  });
}

function decodeRows(
  encoded: Uint8Array,
  { width, height }: { readonly width: number; readonly height: number },
  index: number,
  indices: Uint8Array,
  opaque: Uint8Array,
): void {
  const end = encoded.length;
  const source = viewOf(encoded);
  const indexTarget = viewOf(indices);
  const opaqueTarget = viewOf(opaque);

  let at = 0;
  let rows = 0;
  let rowEnd = indices.length;
  let pixel = rowEnd - width;
  while (at < end) {
    const command = encoded[at++]!;
    if (command === ROW_END) {
      if (++rows === height) break;
      rowEnd -= width;
      pixel = rowEnd - width;
      continue;
    }
    const run = command & 0x7f;
    if (run === 0) throw new RangeError(`DC6 frame ${index} has a zero-length run`);
    if (pixel + run > rowEnd) throw new RangeError(`DC6 frame ${index} scanline overrun`);
    if (command > ROW_END) {
      pixel += run;
      continue;
    }
    const runEnd = at + run;
    if (runEnd > end) throw new RangeError(`truncated DC6 frame ${index} opaque run`);
    // Most runs are too short for a block copy to pay, and long enough for four pixels at a time.
    for (; at <= runEnd - 4; at += 4, pixel += 4) {
      indexTarget.setInt32(pixel, source.getInt32(at));
      opaqueTarget.setInt32(pixel, -1);
    }
    for (; at < runEnd; at++, pixel++) {
      indices[pixel] = encoded[at]!;
      opaque[pixel] = 255;
    }
  }
  if (rows < height) throw new RangeError(`DC6 frame ${index} ended after ${rows}/${height} rows`);
  if (at < end) throw new RangeError(`DC6 frame ${index} has data after its final row`);
}

/** The frames by the engine's decoder; null when it is absent or refuses the file. */
function engineFrames(bytes: Uint8Array, stored: readonly StoredFrame[]): Dc6Frame[] | null {
  const engine = engineWith("q9_dc6_decode");
  // A frame that lacks rows was not counted at its full size, which the engine would allocate.
  if (engine === null || stored.some(({ header, size }) => size < header.width * header.height)) return null;
  return engine.withBytes(bytes, (file) => {
    const count = engine.call("q9_dc6_decode", BigInt(file), bytes.length);
    if (count !== stored.length) return null;
    const offsets = viewOf(engine.copy(engine.address("q9_dc6_frame_offsets"), count * 4));
    const pixels = engine.address("q9_dc6_pixels");
    return stored.map(({ header, encoded, size }, index) => {
      const planes = engine.copy(pixels + offsets.getUint32(index * 4, true), 2 * size);
      return { indices: planes.subarray(0, size), opaque: planes.subarray(size), encoded, ...header };
    });
  });
}
