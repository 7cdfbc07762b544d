/**
 * The pixels of one DCC direction. Its frames lie on a common canvas in cells of 4 × 4 pixels; a cell
 * keeps what an earlier frame left in its place, or brings up to four colours and a code for each pixel.
 */
import { viewOf } from "../lib/record.ts";
import { truncatedStream } from "./dcc-bits.ts";

/** A frame's rectangle on the canvas. */
export interface CellFrame {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface CellStreams {
  readonly bytes: Uint8Array;
  /** The direction's number, for messages. */
  readonly index: number;
  /** The canvas. */
  readonly width: number;
  readonly height: number;
  readonly frames: readonly CellFrame[];
  /** The colours that the direction uses; its streams name them by their place here. */
  readonly paletteEntries: readonly number[];
  /** The bit where the streams begin, one after the other. The pixel codes are the last and run to `end`. */
  readonly start: number;
  readonly equalCellsBits: number;
  readonly pixelMaskBits: number;
  readonly encodingTypeBits: number;
  readonly rawPixelCodesBits: number;
  readonly end: number;
}

export interface CellPlanes {
  readonly cellsAcross: number;
  readonly cellsDown: number;
  /** Palette indices, top row first. */
  readonly indexed: Uint8Array;
  /** 1 where the index is not 0. */
  readonly opaque: Uint8Array;
}

export interface DecodedCells {
  readonly frames: readonly CellPlanes[];
  /** How much of the pixel codes was used. */
  readonly pixelCodeBits: number;
}

const CELL = 4;

const endsInLoneLine = (size: number, offset: number): boolean => size > 1 && (offset + size) % CELL === 1;

/** The lengths of a frame's cells along one axis; they end on the canvas's grid lines. */
function partition(size: number, offset: number, joinLoneLine: boolean): Uint8Array {
  const first = Math.min(size, CELL - (offset % CELL));
  const rest = size - first;
  const cells = new Uint8Array(1 + Math.ceil(rest / CELL)).fill(CELL);
  cells[0] = first;
  if (rest % CELL !== 0) cells[cells.length - 1] = rest % CELL;
  if (!joinLoneLine || !endsInLoneLine(size, offset)) return cells;
  cells[cells.length - 2]!++;
  return cells.subarray(0, -1);
}

/**
 * Files don't say whether a last single column or row of a frame is a cell of its own or is joined to
 * the cell before it. The right form uses the streams up; now and then the wrong one does too. All files
 * of a game have the same form, so this remembers the one that the last telling direction had.
 */
let learntForm: "separate" | "joined" | null = null;

/** How many cells a frame has along one axis, in the form that the files have shown so far. */
export const cellCount = (size: number, offset: number): number =>
  partition(size, offset, learntForm === "joined").length;

export function decodeDccCells(streams: CellStreams): DecodedCells {
  const attempt = (form: typeof learntForm): DecodedCells | Error => {
    try {
      return paint(streams, readEntries(streams, form === "joined"));
    } catch (error) {
      return error as Error;
    }
  };
  const bitsLeft = (cells: DecodedCells | Error) =>
    cells instanceof Error ? Infinity : streams.end - codesStart(streams) - cells.pixelCodeBits;
  // A direction is padded to a whole byte.
  const fits = (cells: DecodedCells | Error) => bitsLeft(cells) < 8;

  const formsDiffer = streams.frames.some((f) => endsInLoneLine(f.width, f.x) || endsInLoneLine(f.height, f.y));
  const form = learntForm ?? "separate";
  const otherForm = form === "joined" ? "separate" : "joined";
  let best = attempt(form);
  if (formsDiffer && !fits(best)) {
    const other = attempt(otherForm);
    // With spare bytes behind the streams neither form fits, but the wrong one often can't be read at all.
    if (fits(other) || (best instanceof Error && !(other instanceof Error))) learntForm = otherForm;
    else if (other instanceof Error && !(best instanceof Error)) learntForm = form;
    if (learntForm === null ? bitsLeft(other) < bitsLeft(best) : learntForm === otherForm) best = other;
  }
  if (best instanceof Error) throw best;
  return best;
}

const codesStart = (s: CellStreams): number =>
  s.start + s.equalCellsBits + s.pixelMaskBits + s.encodingTypeBits + s.rawPixelCodesBits;

interface CellEntries {
  /** The streams' bytes with a few to spare, so that a read at the very end needs no care. */
  readonly bytes: Uint8Array;
  /** The bit of the file that they begin with. */
  readonly base: number;
  /** Where the pixel codes go on, in `bytes`. */
  readonly codeAt: number;
  /** The lengths of each frame's cells along both axes. */
  readonly grids: readonly { readonly columns: Uint8Array; readonly rows: Uint8Array }[];
  /** Four colours for each cell, in the order of their visit. */
  readonly colours: Uint8Array;
  /** 1 for a cell that stays as it was. */
  readonly kept: Uint8Array;
}

const BIT_COUNTS = Uint8Array.of(0, 1, 1, 2, 1, 2, 2, 3, 1, 2, 2, 3, 2, 3, 3, 4);

/** Eight bits at most. */
const bitsAt = (bytes: Uint8Array, at: number, count: number): number =>
  ((bytes[at >>> 3]! | (bytes[(at >>> 3) + 1]! << 8)) >> (at & 7)) & ((1 << count) - 1);

/** First pass: which cells stay, and the colours of the others. */
function readEntries(streams: CellStreams, joinLoneLines: boolean): CellEntries {
  const { index, frames, equalCellsBits, encodingTypeBits } = streams;
  const firstByte = streams.start >>> 3;
  const lastByte = Math.ceil(Math.max(streams.end, codesStart(streams)) / 8);
  const bytes = new Uint8Array(lastByte - firstByte + 4);
  bytes.set(streams.bytes.subarray(firstByte, lastByte));
  const base = firstByte * 8;

  let equalAt = streams.start - base;
  const equalEnd = equalAt + equalCellsBits;
  let maskAt = equalEnd;
  const maskEnd = maskAt + streams.pixelMaskBits;
  let encodingAt = maskEnd;
  const encodingEnd = encodingAt + encodingTypeBits;
  let rawAt = encodingEnd;
  const rawEnd = rawAt + streams.rawPixelCodesBits;
  let codeAt = rawEnd;
  const codeEnd = streams.end - base;
  const overrun = (stream: string, at: number, count: number, limit: number) =>
    truncatedStream(`direction ${index} ${stream}`, base + at, count, base + limit);

  const colourAt = new Uint8Array(256);
  colourAt.set(streams.paletteEntries);
  const across = Math.ceil(streams.width / CELL);
  const gridCells = across * Math.ceil(streams.height / CELL);
  const seen = new Uint8Array(gridCells);
  /** The last entry of each grid cell: four places in the palette entries. */
  const places = new Uint8Array(gridCells * 4);
  // Each cell takes a bit or more, so a damaged size asks for no more memory than the file is worth.
  const mostCells = frames.reduce((sum, { width, height }) => sum + (width + 7) * (height + 7), 0) / (CELL * CELL);
  const visits = Math.ceil(Math.min(mostCells, bytes.length * 8));
  const colours = new Uint8Array(visits * 4);
  const kept = new Uint8Array(visits);
  const grids = [];
  const values = new Uint8Array(4);
  let visit = 0;

  for (let f = 0; f < frames.length; f++) {
    const frame = frames[f]!;
    const columns = partition(frame.width, frame.x, joinLoneLines);
    const rows = partition(frame.height, frame.y, joinLoneLines);
    grids.push({ columns, rows });
    const firstVisit = visit;
    for (let row = 0; row < rows.length; row++) {
      let cell = ((frame.y >> 2) + row) * across + (frame.x >> 2);
      for (let column = 0; column < columns.length; column++, cell++, visit++) {
        let mask = 15;
        if (seen[cell] !== 0) {
          if (equalCellsBits !== 0) {
            if (equalAt === equalEnd) throw overrun("equal-cell stream", equalAt, 1, equalEnd);
            kept[visit] = bitsAt(bytes, equalAt++, 1);
            if (kept[visit] !== 0) continue;
          }
          if (maskAt + 4 > maskEnd) throw overrun("pixel-mask stream", maskAt, 4, maskEnd);
          mask = bitsAt(bytes, maskAt, 4);
          maskAt += 4;
        }
        seen[cell] = 1;

        const wanted = BIT_COUNTS[mask]!;
        let isRaw = false;
        if (wanted !== 0 && encodingTypeBits !== 0) {
          if (encodingAt === encodingEnd) throw overrun("encoding stream", encodingAt, 1, encodingEnd);
          isRaw = bitsAt(bytes, encodingAt++, 1) !== 0;
        }
        let held = 0;
        for (let last = 0; held < wanted; held++) {
          let value = last;
          if (isRaw) {
            if (rawAt + 8 > rawEnd) {
              const place = `frame ${f} cell ${visit - firstVisit} value ${held}`;
              throw overrun(`raw-pixel stream ${place}`, rawAt, 8, rawEnd);
            }
            value = bitsAt(bytes, rawAt, 8);
            rawAt += 8;
          } else {
            for (let step = 15; step === 15; value += step) {
              if (codeAt + 4 > codeEnd) throw overrun("pixel-code stream", codeAt, 4, codeEnd);
              step = bitsAt(bytes, codeAt, 4);
              codeAt += 4;
            }
          }
          if (value === last) break;
          last = value;
          values[held] = value;
        }
        // The places that the mask names take the values, last one first; the others stay.
        for (let place = 0; place < 4; place++) {
          const at = cell * 4 + place;
          if ((mask >> place) & 1) places[at] = held > 0 ? values[--held]! : 0;
          colours[visit * 4 + place] = colourAt[places[at]!]!;
        }
      }
    }
  }

  const usedUp = (name: string, at: number, end: number, size: number) => {
    if (at === end) return;
    throw new RangeError(`DCC direction ${index} ${name} stream used ${size - (end - at)}/${size} bits`);
  };
  usedUp("equal-cell", equalAt, equalEnd, equalCellsBits);
  usedUp("pixel-mask", maskAt, maskEnd, streams.pixelMaskBits);
  usedUp("encoding", encodingAt, encodingEnd, encodingTypeBits);
  usedUp("raw-pixel", rawAt, rawEnd, streams.rawPixelCodesBits);
  return { bytes, base, codeAt, grids, colours, kept };
}

/**
 * Second pass: the pixels. The canvas is never cleared, since later frames build on earlier ones.
 * Nearly all cells are four pixels wide, so a row of a cell is written as one 32-bit word.
 */
function paint(streams: CellStreams, entries: CellEntries): DecodedCells {
  const { width, frames } = streams;
  const { bytes, base, grids, colours, kept } = entries;
  let { codeAt } = entries;
  const codeEnd = streams.end - base;
  const codes = viewOf(bytes);

  const canvas = new Uint8Array(width * streams.height);
  const words = viewOf(canvas);
  const across = Math.ceil(width / CELL);
  const gridCells = across * Math.ceil(streams.height / CELL);
  /** What was last painted for each grid cell: its top left pixel, and its size as width << 4 | height. */
  const lastAt = new Int32Array(gridCells);
  const lastSize = new Uint8Array(gridCells);
  const planes: CellPlanes[] = [];
  let visit = 0;

  for (let f = 0; f < frames.length; f++) {
    const frame = frames[f]!;
    const { columns, rows } = grids[f]!;
    let rowAt = frame.y * width + frame.x;
    for (let row = 0; row < rows.length; row++) {
      const cellHeight = rows[row]!;
      let cell = ((frame.y >> 2) + row) * across + (frame.x >> 2);
      let at = rowAt;
      for (let column = 0; column < columns.length; column++, cell++, visit++) {
        const cellWidth = columns[column]!;
        const size = (cellWidth << 4) | cellHeight;
        const entry = visit * 4;
        const first = colours[entry]!;
        const second = colours[entry + 1]!;
        if (kept[visit] !== 0 && lastSize[cell] === size) {
          if (lastAt[cell] !== at) copyCell(canvas, width, lastAt[cell]!, at, cellWidth, cellHeight);
        } else if (kept[visit] !== 0 || first === second) {
          // A kept cell has no colours: it is cleared when its size has changed.
          const word = Math.imul(first, 0x01010101);
          for (let y = 0, line = at; y < cellHeight; y++, line += width) {
            if (cellWidth === CELL) words.setInt32(line, word);
            else canvas.fill(first, line, line + cellWidth);
          }
        } else {
          const third = colours[entry + 2]!;
          const codeBits = second === third ? 1 : 2;
          const rowBits = cellWidth * codeBits;
          if (codeAt + rowBits * cellHeight > codeEnd) {
            const stop = Math.max(codeAt, codeEnd - ((codeEnd - codeAt) % codeBits));
            throw truncatedStream(`direction ${streams.index} frame pixels`, base + stop, codeBits, base + codeEnd);
          }
          const codeMask = (1 << codeBits) - 1;
          for (let y = 0, line = at; y < cellHeight; y++, line += width, codeAt += rowBits) {
            let row = codes.getUint32(codeAt >>> 3, true) >>> (codeAt & 7);
            if (cellWidth === CELL) {
              const word =
                colours[entry + (row & codeMask)]! |
                (colours[entry + ((row >> codeBits) & codeMask)]! << 8) |
                (colours[entry + ((row >> (2 * codeBits)) & codeMask)]! << 16) |
                (colours[entry + ((row >> (3 * codeBits)) & codeMask)]! << 24);
              words.setInt32(line, word, true);
              continue;
            }
            for (let x = 0; x < cellWidth; x++, row >>= codeBits) canvas[line + x] = colours[entry + (row & codeMask)]!;
          }
        }
        lastAt[cell] = at;
        lastSize[cell] = size;
        at += cellWidth;
      }
      rowAt += cellHeight * width;
    }
    planes.push({ cellsAcross: columns.length, cellsDown: rows.length, ...cutOut(canvas, width, frame) });
  }
  return { frames: planes, pixelCodeBits: codeAt + base - codesStart(streams) };
}

const carried = new Uint8Array((CELL + 1) * (CELL + 1));

/** Copies a cell to a place that its old one may overlap. */
function copyCell(canvas: Uint8Array, stride: number, from: number, to: number, width: number, height: number): void {
  for (let y = 0, i = 0; y < height; y++) {
    for (let x = 0; x < width; x++) carried[i++] = canvas[from + y * stride + x]!;
  }
  for (let y = 0, i = 0; y < height; y++) {
    for (let x = 0; x < width; x++) canvas[to + y * stride + x] = carried[i++]!;
  }
}

function cutOut(canvas: Uint8Array, stride: number, { x, y, width, height }: CellFrame) {
  const size = width * height;
  // Whole words, so that the second plane is made four pixels at a time.
  const plane = Math.ceil(size / 4) * 4;
  const planes = new Uint8Array(plane * 2);
  // A frame as wide as the canvas is one run of it.
  const run = width === stride ? size : width;
  for (let to = 0, from = y * stride + x; to < size; to += run, from += stride) {
    planes.set(canvas.subarray(from, from + run), to);
  }
  const words = new Int32Array(planes.buffer);
  for (let i = 0; i < plane / 4; i++) {
    const word = words[i]!;
    // The top bit of each byte that is not 0, without a carry into the next byte.
    words[plane / 4 + i] = ((((word & 0x7f7f7f7f) + 0x7f7f7f7f) | word) >>> 7) & 0x01010101;
  }
  return { indexed: planes.subarray(0, size), opaque: planes.subarray(plane, plane + size) };
}
