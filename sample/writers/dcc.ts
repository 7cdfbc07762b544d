/** Writes DCC animations. */
import { PALETTE } from "../art/palette.ts";
import { crop, type Picture } from "../art/picture.ts";
import { bitWriter } from "./bits.ts";
import { byteWriter } from "./bytes.ts";

/**
 * Animations in cells of 4 × 4 pixels. This writer keeps to the simplest form that decoders take:
 * one box for all frames of a direction, at most four colours a cell, and a bit for a cell that
 * stays as it was.
 */
export function writeDcc(directions: readonly (readonly Picture[])[]): Uint8Array {
  const frames = directions[0]?.length ?? 0;
  if (frames === 0 || directions.some((direction) => direction.length !== frames)) {
    throw new RangeError("every direction of an animation needs the same number of frames, at least one");
  }
  const streams = directions.map(writeDirection);
  const out = byteWriter().u8(0x74, 6, directions.length).u32(frames, 1, 0);
  let at = out.length + 4 * directions.length;
  for (const stream of streams) {
    out.u32(at);
    at += stream.length;
  }
  for (const stream of streams) out.append(stream);
  return out.done();
}

/** Which code stands for a field of this many bits. */
const WIDTHS = [0, 1, 2, 4, 6, 8, 10, 12, 14, 16, 20, 24, 26, 28, 30, 32];
const codeFor = (bits: number) => WIDTHS.findIndex((width) => width >= bits);
const unsignedBits = (value: number) => 32 - Math.clz32(value);
const signedBits = (value: number) => 33 - Math.clz32(value < 0 ? ~value : value);

function writeDirection(frames: readonly Picture[]): Uint8Array {
  const box = commonBox(frames);
  const cells = frames.map((frame) => cellsOf(frame, box));
  const used = new Set(cells.flatMap((frameCells) => frameCells.flatMap(coloursOf)));
  const palette = [0, ...[...used].sort((a, b) => a - b)];
  const place = new Map(palette.map((index, i) => [index, i]));

  const equal = bitWriter();
  const mask = bitWriter();
  const pixels = bitWriter();
  const drawn: { cell: Uint8Array; colours: number[] }[] = [];
  const last: (Uint8Array | undefined)[] = [];
  for (const frameCells of cells) {
    frameCells.forEach((cell, i) => {
      const before = last[i];
      if (before) {
        const same = isSame(cell, before);
        equal.put(1, Number(same));
        if (same) return;
        mask.put(4, 15);
      }
      const colours = coloursOf(cell).sort((a, b) => a - b);
      let previous = 0;
      for (const colour of colours) {
        let step = place.get(colour)! - previous;
        previous += step;
        for (; step >= 15; step -= 15) pixels.put(4, 15);
        pixels.put(4, step);
      }
      if (colours.length < 4) pixels.put(4, 0);
      drawn.push({ cell, colours });
      last[i] = cell;
    });
  }
  for (const { cell, colours } of drawn) {
    // The decoder keeps the colours last first and fills the free places with 0.
    const held = colours.reverse();
    while (held.length < 4) held.push(0);
    if (held[0] === held[1]) continue;
    const width = held[1] === held[2] ? 1 : 2;
    for (const index of cell) pixels.put(width, held.indexOf(index));
  }

  const out = bitWriter();
  const top = box.top + box.height - 1;
  const fields = [
    ...[box.width, box.height].map((value) => ({ value, code: codeFor(unsignedBits(value)) })),
    ...[box.left, top].map((value) => ({ value, code: codeFor(signedBits(value)) })),
  ];
  const comparing = frames.length > 1;
  out.put(16, 0);
  out.put(16, 0);
  out.put(2, comparing ? 2 : 0);
  for (const code of [0, ...fields.map((field) => field.code), 0, 0]) out.put(4, code);
  for (const _ of frames) {
    for (const { value, code } of fields) out.put(WIDTHS[code]!, value & (2 ** WIDTHS[code]! - 1));
    out.put(1, 0);
  }
  if (comparing) out.put(20, equal.length);
  out.put(20, mask.length);
  for (let index = 0; index < 256; index++) out.put(1, Number(place.has(index)));
  for (const stream of [equal, mask, pixels]) out.append(stream);
  return out.done();
}

function isSame(cell: Uint8Array, other: Uint8Array): boolean {
  for (let i = 0; i < cell.length; i++) if (cell[i] !== other[i]) return false;
  return true;
}

/** A cell's colours without the clear one. */
function coloursOf(cell: Uint8Array): number[] {
  const colours: number[] = [];
  for (const index of cell) if (index !== 0 && !colours.includes(index)) colours.push(index);
  return colours;
}

interface Box {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** The box around all frames, measured from the anchor and made of whole cells. */
function commonBox(frames: readonly Picture[]): Box {
  const left = Math.min(...frames.map((frame) => frame.offsetX));
  const right = Math.max(...frames.map((frame) => frame.offsetX + frame.width));
  const top = Math.min(...frames.map((frame) => frame.offsetY - frame.height + 1));
  const bottom = Math.max(...frames.map((frame) => frame.offsetY + 1));
  const whole = (length: number) => Math.max(4, Math.ceil(length / 4) * 4);
  return { left, top, width: whole(right - left), height: whole(bottom - top) };
}

/** The frame's cells, row by row, 16 indices each; 0 is clear. */
function cellsOf(frame: Picture, box: Box): Uint8Array[] {
  const placed = crop(
    frame,
    box.left - frame.offsetX,
    box.top - (frame.offsetY - frame.height + 1),
    box.width,
    box.height,
  );
  const cells: Uint8Array[] = [];
  for (let y = 0; y < box.height; y += 4) {
    for (let x = 0; x < box.width; x += 4) {
      const cell = new Uint8Array(16);
      for (let i = 0; i < 16; i++) {
        const at = (y + (i >> 2)) * box.width + x + (i & 3);
        if (placed.opaque[at]) cell[i] = placed.pixels[at]!;
      }
      cells.push(fewColours(cell));
    }
  }
  return cells;
}

/** Reduces a cell to four colours by merging the two most similar ones into the more frequent. */
function fewColours(cell: Uint8Array): Uint8Array {
  const solid = coloursOf(cell);
  const room = cell.includes(0) ? 3 : 4;
  if (solid.length <= room) return cell;
  const counts = solid.map((index) => cell.filter((other) => other === index).length);
  const becomes = new Map(solid.map((index) => [index, index]));
  for (let left = solid.length; left > room; left--) {
    let least = Number.POSITIVE_INFINITY;
    let [from, to] = [0, 0];
    for (let a = 0; a < solid.length; a++) {
      if (counts[a] === 0) continue;
      for (let b = 0; b < solid.length; b++) {
        if (a === b || counts[b] === 0 || counts[a]! > counts[b]!) continue;
        const loss = counts[a]! * unlike(solid[a]!, solid[b]!);
        if (loss >= least) continue;
        least = loss;
        [from, to] = [a, b];
      }
    }
    for (const [index, other] of becomes) if (other === solid[from]) becomes.set(index, solid[to]!);
    counts[to] = counts[to]! + counts[from]!;
    counts[from] = 0;
  }
  return cell.map((index) => becomes.get(index) ?? index);
}

function unlike(a: number, b: number): number {
  const [red, green, blue] = PALETTE[a]!;
  const [red2, green2, blue2] = PALETTE[b]!;
  return 2 * (red - red2) ** 2 + 4 * (green - green2) ** 2 + (blue - blue2) ** 2;
}
