import { PALETTE } from "../art/palette.ts";
import { crop, type Picture } from "../art/picture.ts";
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

/** Bits one by one, lowest first. */
function bitWriter() {
  let bits = new Uint8Array(4096);
  let length = 0;
  return {
    get length() {
      return length;
    },
    put(value: number, count: number) {
      if (length + count > bits.length) {
        const larger = new Uint8Array(bits.length * 2);
        larger.set(bits);
        bits = larger;
      }
      for (let i = 0; i < count; i++) bits[length++] = (value >>> i) & 1;
    },
    bits: () => bits.subarray(0, length),
  };
}

/** Which code stands for a field of this many bits. */
const WIDTHS = [0, 1, 2, 4, 6, 8, 10, 12, 14, 16, 20, 24, 26, 28, 30, 32];
const codeFor = (bits: number) => WIDTHS.findIndex((width) => width >= bits);
const unsignedBits = (value: number) => 32 - Math.clz32(value);
const signedBits = (value: number) => 33 - Math.clz32(value < 0 ? ~value : value);

function writeDirection(frames: readonly Picture[]): Uint8Array {
  const box = commonBox(frames);
  const columns = box.width / 4;
  const cells = frames.map((frame) => cellsOf(frame, box));
  const used = [...new Set([0, ...cells.flat().flatMap((cell) => [...cell])])].sort((a, b) => a - b);
  const place = new Map(used.map((index, i) => [index, i]));
  const comparing = frames.length > 1;

  const equal = bitWriter();
  const mask = bitWriter();
  const pixels = bitWriter();
  const drawn: { cell: Uint8Array; colours: readonly number[] }[] = [];
  const last: (Uint8Array | undefined)[] = new Array(columns * (box.height / 4)).fill(undefined);
  for (const frameCells of cells) {
    frameCells.forEach((cell, i) => {
      const before = last[i];
      if (before) {
        const same = cell.every((index, p) => index === before[p]);
        if (comparing) equal.put(same ? 1 : 0, 1);
        if (comparing && same) return;
        mask.put(15, 4);
      }
      const colours = [...new Set(cell)].filter((index) => index !== 0).sort((a, b) => a - b);
      let previous = 0;
      for (const colour of colours) {
        let step = (place.get(colour) as number) - previous;
        previous += step;
        for (; step >= 15; step -= 15) pixels.put(15, 4);
        pixels.put(step, 4);
      }
      if (colours.length < 4) pixels.put(0, 4);
      drawn.push({ cell, colours });
      last[i] = cell;
    });
  }
  for (const { cell, colours } of drawn) {
    // The decoder keeps the colours last first and fills the free places with 0.
    const held = [...colours].reverse();
    while (held.length < 4) held.push(0);
    if (held[0] === held[1]) continue;
    const width = held[1] === held[2] ? 1 : 2;
    for (const index of cell) pixels.put(held.indexOf(index), width);
  }

  const out = bitWriter();
  const top = box.top + box.height - 1;
  const widthCode = codeFor(unsignedBits(box.width));
  const heightCode = codeFor(unsignedBits(box.height));
  const xCode = codeFor(signedBits(box.left));
  const yCode = codeFor(signedBits(top));
  out.put(0, 32);
  out.put(comparing ? 2 : 0, 2);
  for (const code of [0, widthCode, heightCode, xCode, yCode, 0, 0]) out.put(code, 4);
  for (const _ of frames) {
    out.put(box.width, WIDTHS[widthCode] as number);
    out.put(box.height, WIDTHS[heightCode] as number);
    out.put(box.left, WIDTHS[xCode] as number);
    out.put(top, WIDTHS[yCode] as number);
    out.put(0, 1);
  }
  if (comparing) out.put(equal.length, 20);
  out.put(mask.length, 20);
  for (let index = 0; index < 256; index++) out.put(place.has(index) ? 1 : 0, 1);
  return packBits([out, equal, mask, pixels].map((stream) => stream.bits()));
}

function packBits(streams: readonly Uint8Array[]): Uint8Array {
  const bytes = new Uint8Array(Math.ceil(streams.reduce((sum, bits) => sum + bits.length, 0) / 8));
  let at = 0;
  for (const bits of streams) {
    for (const bit of bits) {
      if (bit) bytes[at >> 3] = (bytes[at >> 3] as number) | (1 << (at & 7));
      at++;
    }
  }
  return bytes;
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
      const cell = Uint8Array.from({ length: 16 }, (_, i) => {
        const at = (y + (i >> 2)) * box.width + x + (i & 3);
        return placed.opaque[at] ? (placed.pixels[at] as number) : 0;
      });
      cells.push(fewColours(cell));
    }
  }
  return cells;
}

/** Brings a cell down to four colours: of the two that are most alike, the rarer gives way. */
function fewColours(cell: Uint8Array): Uint8Array {
  const colours = [...new Set(cell)];
  if (colours.length <= 4) return cell;
  const solid = colours.filter((index) => index !== 0);
  const counts = solid.map((index) => cell.reduce((sum, other) => sum + (other === index ? 1 : 0), 0));
  const becomes = new Map(solid.map((index) => [index, index]));
  for (let left = solid.length; left > (solid.length < colours.length ? 3 : 4); left--) {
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
