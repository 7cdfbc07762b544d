/** The blocks of 8 × 8 pixels that a plane of a picture consists of. */
import { clamp } from "../../lib/numbers.ts";
import type { FilmBits } from "./bits.ts";
import { INTER_SCALES, INTRA_SCALES, numberReader } from "./coefficients.ts";
import type { PlaneLists } from "./lists.ts";
import { TRACES } from "./tables.ts";
import { transformBlock } from "./transform.ts";

export const BLOCK = 8;

export interface Plane {
  /** In blocks. */
  readonly columns: number;
  readonly rows: number;
  /** Bytes from one row of pixels to the next. */
  readonly stride: number;
  /** The picture that is being decoded, and the one before it. */
  readonly pixels: Uint8Array;
  readonly previous: Uint8Array;
}

/** The kinds of blocks that build on the picture before. */
const COPY = 0;
const MOTION = 2;
const AMENDED = 4;
const INTER = 7;
/** A block of twice the size, whose content is one of the kinds below. */
const DOUBLE = 1;
const TRACED = 3;
const INTRA = 5;
const FLAT = 6;
const TWO_TONE = 8;
const PLAIN = 9;

/** Draws a row of blocks from the plane's lists, and from the bits that follow them. */
export function rowPainter(bits: FilmBits, lists: PlaneLists, { columns, rows, stride, pixels, previous }: Plane) {
  const numbers = numberReader(bits);
  const small = new Uint8Array(BLOCK * BLOCK);

  function paintRow(row: number): void {
    for (let column = 0; column < columns; column++) {
      const kind = lists.kinds.take();
      if (kind === DOUBLE) {
        // The row below says the same of its two blocks, which are drawn already.
        if (row % 2 === 0 && column % 2 === 0) paintDouble(column, row);
        column++;
      } else {
        paintBlock(kind, column, row);
      }
    }
  }

  function paintDouble(column: number, row: number): void {
    paintContent(lists.innerKinds.take(), small, 0, BLOCK);
    const corner = (row * stride + column) * BLOCK;
    for (let y = 0; y < 2 * BLOCK; y++) {
      for (let x = 0; x < 2 * BLOCK; x++) pixels[corner + y * stride + x] = small[(y >> 1) * BLOCK + (x >> 1)]!;
    }
  }

  function paintBlock(kind: number, column: number, row: number): void {
    const at = (row * stride + column) * BLOCK;
    if (kind === COPY) {
      copy(at, at);
    } else if (kind === MOTION || kind === AMENDED || kind === INTER) {
      const x = clamp(column * BLOCK + lists.xOffsets.take(), 0, (columns - 1) * BLOCK);
      const y = clamp(row * BLOCK + lists.yOffsets.take(), 0, (rows - 1) * BLOCK);
      copy(y * stride + x, at);
      if (kind === AMENDED) add(numbers.readCorrections(), at);
      if (kind === INTER) add(transformBlock(numbers.readCoefficients(lists.interMeans.take(), INTER_SCALES)), at);
    } else {
      paintContent(kind, pixels, at, stride);
    }
  }

  /** Takes a block from the picture before. */
  function copy(from: number, to: number): void {
    for (let y = 0, line = 0; y < BLOCK; y++, line += stride) {
      for (let x = line; x < line + BLOCK; x++) pixels[to + x] = previous[from + x]!;
    }
  }

  /** Of every level only the lowest 8 bits are kept; the same goes for the transform. */
  function add(block: Int32Array, at: number): void {
    for (let i = 0; i < block.length; i++) pixels[at + (i >> 3) * stride + (i & 7)]! += block[i]!;
  }

  /** Draws what needs no picture before it. */
  function paintContent(kind: number, to: Uint8Array, at: number, stride: number): void {
    if (kind === TRACED) {
      paintTrace(to, at, stride);
    } else if (kind === INTRA) {
      const block = transformBlock(numbers.readCoefficients(lists.intraMeans.take(), INTRA_SCALES));
      for (let i = 0; i < block.length; i++) to[at + (i >> 3) * stride + (i & 7)] = block[i]!;
    } else if (kind === FLAT) {
      const colour = lists.colours.take();
      for (let y = 0; y < BLOCK; y++) to.fill(colour, at + y * stride, at + y * stride + BLOCK);
    } else if (kind === TWO_TONE) {
      const colours = [lists.colours.take(), lists.colours.take()] as const;
      for (let y = 0; y < BLOCK; y++) {
        const mask = lists.masks.take();
        for (let x = 0; x < BLOCK; x++) to[at + y * stride + x] = colours[(mask >> x) & 1]!;
      }
    } else if (kind === PLAIN) {
      for (let y = 0; y < BLOCK; y++) {
        for (let x = 0; x < BLOCK; x++) to[at + y * stride + x] = lists.colours.take();
      }
    } else {
      throw new RangeError(`a film has no block of kind ${kind} here`);
    }
  }

  /** One pixel after the other along a path, in runs that have one colour or one for each pixel. */
  function paintTrace(to: Uint8Array, at: number, stride: number): void {
    const trace = TRACES[bits.read(4)]!;
    for (let drawn = 0; drawn < trace.length; ) {
      const isLast = drawn === trace.length - 1;
      const end = drawn + 1 + (isLast ? 0 : lists.lengths.take());
      if (end > trace.length) throw new RangeError("a film's block has more than 64 pixels");
      const isRun = !isLast && bits.read(1) === 1;
      let colour = lists.colours.take();
      for (const first = drawn; drawn < end; drawn++) {
        if (drawn > first && !isRun) colour = lists.colours.take();
        const place = trace[drawn]!;
        to[at + (place >> 3) * stride + (place & 7)] = colour;
      }
    }
  }

  return paintRow;
}
