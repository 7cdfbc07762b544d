/**
 * The values that a plane's blocks are made of. They aren't written block by block but in nine lists. Before each row
 * of blocks a list that is used up gets new values, enough for one row or for several.
 */
import type { FilmBits } from "./bits.ts";
import { readCode } from "./codes.ts";
import { KIND_REPEATS } from "./tables.ts";

export type PlaneLists = ReturnType<typeof openLists>;

interface ListOptions {
  /** How many blocks a row has. */
  readonly columns: number;
  /** The same, as the format reckons it for the lists with one value a block: in a plane of colour it may be 1 less. */
  readonly span: number;
  /** The film's version, a letter. */
  readonly version: string;
}

/** Reads the codes that stand at a plane's beginning. The lists lie in the file in the order of this record. */
export function openLists(bits: FilmBits, { columns, span, version }: ListOptions) {
  const kindFlips = version === "k" ? 0b10111011 : 0;
  return {
    kinds: openList(bits, span, kindReader(bits), kindFlips),
    innerKinds: openList(bits, span >> 1, kindReader(bits), kindFlips),
    colours: openList(bits, columns * 64, colourReader(bits, version < "i")),
    masks: openList(bits, columns * 8, maskReader(bits)),
    xOffsets: openList(bits, span, offsetReader(bits)),
    yOffsets: openList(bits, span, offsetReader(bits)),
    intraMeans: openList(bits, span, (values, count) => readMeans(bits, values, count, bits.read(11))),
    interMeans: openList(bits, span, (values, count) => readMeans(bits, values, count, bits.signed(bits.read(10)))),
    lengths: openList(bits, columns * 48, lengthReader(bits)),
  };
}

type ReadValues = (values: Int16Array, count: number) => void;

/** `most` sets how many bits a count of new values has, and `flips` which of them are written inverted. */
function openList(bits: FilmBits, most: number, readValues: ReadValues, flips = 0) {
  const countBits = 32 - Math.clz32(most + 511);
  const values = new Int16Array(1 << countBits);
  let next = 0;
  let end = 0;
  let isClosed = false;
  return {
    /** Reads new values if all are used. */
    refill(): void {
      if (next < end || isClosed) return;
      const count = bits.read(countBits);
      isClosed = count === 0;
      if (isClosed) return;
      next = 0;
      end = count ^ flips;
      readValues(values, end);
    },
    /** The next value. */
    take(): number {
      if (next === end) throw new RangeError("a film's block finds no value left");
      return values[next++]!;
    },
  };
}

/** Where one bit says so, a single value stands for all new ones; otherwise each is read. */
function readEach(bits: FilmBits, values: Int16Array, count: number, readOnly: () => number, read = readOnly): void {
  if (bits.read(1) === 1) values.fill(readOnly(), 0, count);
  else for (let i = 0; i < count; i++) values[i] = read();
}

function kindReader(bits: FilmBits): ReadValues {
  const readSymbol = readCode(bits);
  return (values, count) => {
    if (bits.read(1) === 1) {
      values.fill(bits.read(4), 0, count);
      return;
    }
    for (let i = 0, last = 0; i < count; ) {
      const symbol = readSymbol();
      const repeats = KIND_REPEATS[symbol - 12] ?? 1;
      if (symbol < 12) last = symbol;
      if (i + repeats > count) throw new RangeError("a film repeats a kind of block too often");
      values.fill(last, i, i + repeats);
      i += repeats;
    }
  };
}

/** A colour's high half has a code for each high half that may have come before it. */
function colourReader(bits: FilmBits, areFolded: boolean): ReadValues {
  const readHigh = Array.from({ length: 16 }, () => readCode(bits));
  const readLow = readCode(bits);
  let high = 0;
  const readColour = () => {
    high = readHigh[high]!();
    const colour = (high << 4) | readLow();
    if (!areFolded) return colour;
    return colour < 128 ? 128 + colour : 256 - colour;
  };
  return (values, count) => readEach(bits, values, count, readColour);
}

function maskReader(bits: FilmBits): ReadValues {
  const readSymbol = readCode(bits);
  return (values, count) => {
    for (let i = 0; i < count; i++) values[i] = readSymbol() | (readSymbol() << 4);
  };
}

function offsetReader(bits: FilmBits): ReadValues {
  const readSymbol = readCode(bits);
  const readOnly = () => bits.signed(bits.read(4));
  return (values, count) => readEach(bits, values, count, readOnly, () => bits.signed(readSymbol()));
}

function lengthReader(bits: FilmBits): ReadValues {
  const readSymbol = readCode(bits);
  return (values, count) => readEach(bits, values, count, () => bits.read(4), readSymbol);
}

/** After the first mean come differences, in groups of eight that share a width. */
function readMeans(bits: FilmBits, values: Int16Array, count: number, first: number): void {
  let mean = first;
  values[0] = mean;
  for (let i = 1; i < count; ) {
    const width = bits.read(4);
    for (const end = Math.min(i + 8, count); i < end; i++) {
      mean += bits.signed(bits.read(width));
      values[i] = mean;
      if (values[i] !== mean) throw new RangeError(`a film's block has a mean of ${mean}`);
    }
  }
}
