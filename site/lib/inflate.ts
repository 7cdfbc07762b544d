/**
 * Inflates one zlib stream (RFC 1950, 1951) in one call. Browsers only offer an asynchronous
 * inflater whose set-up costs more than a 4 KiB archive sector does, and the engine's reads can't wait.
 */

import { viewOf } from "./record.ts";

const damaged = (what: string) => new RangeError(`inflate: ${what}`);

const MAX_BITS = 15;
/** Codes up to about this length decode with one look-up, the few longer ones bit by bit. */
const MOST_FAST_BITS = 9;
const END_OF_BLOCK = 256;
const LONGEST_MATCH = 258;
/** What the shortest codes for the longest match come to. */
const MOST_OUT_OF_ONE_BYTE = 4 * LONGEST_MATCH;
/** Room behind the output for a literal, a match, and the bytes that a match is copied too far. */
const SPARE = 1 + LONGEST_MATCH + 3;
/** Entries below this one are literals. */
const FIRST_MATCH = END_OF_BLOCK << 4;

const LENGTH_EXTRA = Uint8Array.from({ length: 29 }, (_, i) => (i < 8 || i === 28 ? 0 : (i >> 2) - 1));
const LENGTH_BASES = Uint16Array.from({ length: 29 }, (_, i) =>
  i < 8 ? i + 3 : i === 28 ? LONGEST_MATCH : ((4 + (i & 3)) << LENGTH_EXTRA[i]!) + 3,
);
const DISTANCE_EXTRA = Uint8Array.from({ length: 30 }, (_, i) => Math.max(0, (i >> 1) - 1));
const DISTANCE_BASES = Uint16Array.from({ length: 30 }, (_, i) =>
  i < 4 ? i + 1 : ((2 + (i & 1)) << DISTANCE_EXTRA[i]!) + 1,
);
/** The order in which a block lists the lengths of the codes that its code lengths are written in. */
const LENGTH_ORDER = [16, 17, 18, 0, 8, 7, 9, 6, 10, 5, 11, 4, 12, 3, 13, 2, 14, 1, 15];

/** Codes are numbered from their first bit, streams are read from their last. */
const REVERSED = Uint16Array.from({ length: 1 << MOST_FAST_BITS }, (_, bits) => {
  let reversed = 0;
  for (let i = 0; i < MOST_FAST_BITS; i++) reversed |= ((bits >> i) & 1) << (MOST_FAST_BITS - 1 - i);
  return reversed;
});

/** A symbol is kept as symbol << 4 | the length of its code. */
interface Code {
  readonly fastBits: number;
  /** By the next `fastBits` bits; 0 where the code is longer or unknown. */
  readonly fast: Uint16Array;
  /** How many codes there are of each length, and all symbols in the order of their codes. */
  readonly counts: Uint16Array;
  readonly symbols: Uint16Array;
}

const emptyCode = (symbols: number, fastBits: number): Code => ({
  fastBits,
  fast: new Uint16Array(1 << fastBits),
  counts: new Uint16Array(MAX_BITS + 1),
  symbols: new Uint16Array(symbols),
});

const places = new Uint16Array(MAX_BITS + 2);
const nextCodes = new Uint16Array(MAX_BITS + 2);

/** Fills `code` from the code lengths of its symbols. */
function setCode(code: Code, lengths: Uint8Array): Code {
  const { fastBits, fast, counts, symbols } = code;
  fast.fill(0);
  counts.fill(0);
  for (let symbol = 0; symbol < lengths.length; symbol++) counts[lengths[symbol]!]!++;
  counts[0] = 0;
  let room = 1;
  for (let length = 1; length <= MAX_BITS; length++) {
    room = room * 2 - counts[length]!;
    if (room < 0) throw damaged("impossible code lengths");
  }
  places[1] = 0;
  nextCodes[1] = 0;
  for (let length = 1; length <= MAX_BITS; length++) {
    places[length + 1] = places[length]! + counts[length]!;
    nextCodes[length + 1] = (nextCodes[length]! + counts[length]!) << 1;
  }
  for (let symbol = 0; symbol < lengths.length; symbol++) {
    const length = lengths[symbol]!;
    if (length === 0) continue;
    symbols[places[length]!++] = symbol;
    const bits = nextCodes[length]!++;
    if (length > fastBits) continue;
    const step = 1 << length;
    const entry = (symbol << 4) | length;
    for (let at = REVERSED[bits]! >> (MOST_FAST_BITS - length); at < fast.length; at += step) fast[at] = entry;
  }
  return code;
}

/** The entry of a code that is longer than `fastBits`. */
function longCode({ counts, symbols }: Code, bits: number): number {
  let code = 0;
  let first = 0;
  let index = 0;
  for (let length = 1; length <= MAX_BITS; length++) {
    code = (code << 1) | ((bits >>> (length - 1)) & 1);
    const count = counts[length]!;
    if (code - first < count) return (symbols[index + code - first]! << 4) | length;
    index += count;
    first = (first + count) << 1;
  }
  throw damaged("unknown code");
}

const fixedLiterals = setCode(
  emptyCode(288, MOST_FAST_BITS),
  Uint8Array.from({ length: 288 }, (_, symbol) => (symbol < 144 ? 8 : symbol < 256 ? 9 : symbol < 280 ? 7 : 8)),
);
const fixedDistances = setCode(emptyCode(32, 5), new Uint8Array(32).fill(5));
// Filled anew by every block that brings its own codes.
const ownLiterals = emptyCode(288, MOST_FAST_BITS);
const ownDistances = emptyCode(32, 8);
const ownLengths = emptyCode(19, 7);

function checksum(bytes: Uint8Array): number {
  let a = 1;
  let b = 0;
  for (let at = 0; at < bytes.length; ) {
    // As many bytes as keep both sums within 31 bits.
    const stop = Math.min(at + 2048, bytes.length);
    for (; at + 4 <= stop; at += 4) {
      const first = a + bytes[at]!;
      const second = first + bytes[at + 1]!;
      const third = second + bytes[at + 2]!;
      a = third + bytes[at + 3]!;
      b += first + second + third + a;
    }
    for (; at < stop; at++) {
      a += bytes[at]!;
      b += a;
    }
    a %= 65521;
    b %= 65521;
  }
  return ((b << 16) | a) >>> 0;
}

interface Stream {
  readonly source: Uint8Array;
  readonly view: DataView;
  /** The bit behind the blocks. The checksum follows, so 32 bits can be read from anywhere up to here. */
  readonly end: number;
  position: number;
  /** Has room for the most that the stream may hold, and `SPARE` bytes more. */
  readonly out: Uint8Array;
  written: number;
}

/** Throws as soon as the stream holds more than `limit` bytes. */
export function inflate(source: Uint8Array, limit: number): Uint8Array {
  const view = viewOf(source);
  const header = source.length < 6 ? 0 : view.getUint16(0);
  if ((header & 0x0f20) !== 0x0800 || header % 31 !== 0) throw damaged("no zlib stream");
  const stream: Stream = {
    source,
    view,
    end: (source.length - 4) * 8,
    position: 16,
    out: new Uint8Array(Math.min(limit, source.length * MOST_OUT_OF_ONE_BYTE) + SPARE),
    written: 0,
  };
  for (let last = 0; last === 0; ) {
    last = take(stream, 1);
    const kind = take(stream, 2);
    if (kind === 0) copyStored(stream);
    else if (kind === 1) decodeBlock(stream, fixedLiterals, fixedDistances);
    else if (kind === 2) {
      readCodes(stream);
      decodeBlock(stream, ownLiterals, ownDistances);
    } else throw damaged("unknown block");
  }
  if (stream.position > stream.end) throw truncated();
  if (stream.written > limit) throw tooLong();
  const result = stream.out.subarray(0, stream.written);
  if (view.getUint32((stream.position + 7) >>> 3) !== checksum(result)) throw damaged("wrong checksum");
  return result;
}

const truncated = () => damaged("truncated stream");
const tooLong = () => damaged("more bytes than allowed");

function take(stream: Stream, count: number): number {
  const { position, end, view } = stream;
  if (position > end) throw truncated();
  stream.position += count;
  return (view.getUint32(position >>> 3, true) >>> (position & 7)) & ((1 << count) - 1);
}

function copyStored(stream: Stream): void {
  stream.position = (stream.position + 7) & ~7;
  const length = take(stream, 16);
  if ((length ^ take(stream, 16)) !== 0xffff) throw damaged("stored block of no clear length");
  const from = stream.position >>> 3;
  stream.position += length * 8;
  if (stream.position > stream.end) throw truncated();
  if (stream.written + length + SPARE > stream.out.length) throw tooLong();
  stream.out.set(stream.source.subarray(from, from + length), stream.written);
  stream.written += length;
}

function readCodes(stream: Stream): void {
  const literals = take(stream, 5) + 257;
  const distances = take(stream, 5) + 1;
  const listed = take(stream, 4) + 4;
  if (literals > 286) throw damaged("impossible code lengths");
  const lengthLengths = new Uint8Array(19);
  for (let i = 0; i < listed; i++) lengthLengths[LENGTH_ORDER[i]!] = take(stream, 3);
  setCode(ownLengths, lengthLengths);

  const lengths = new Uint8Array(literals + distances);
  for (let i = 0; i < lengths.length; ) {
    const entry = ownLengths.fast[take(stream, 7)]!;
    if (entry === 0) throw damaged("unknown code");
    stream.position -= 7 - (entry & 15);
    const symbol = entry >> 4;
    if (symbol < 16) {
      lengths[i++] = symbol;
      continue;
    }
    const value = symbol === 16 ? lengths[i - 1] : 0;
    const times = symbol === 16 ? 3 + take(stream, 2) : symbol === 17 ? 3 + take(stream, 3) : 11 + take(stream, 7);
    if (value === undefined || i + times > lengths.length) throw damaged("impossible code lengths");
    lengths.fill(value, i, i + times);
    i += times;
  }
  setCode(ownLiterals, lengths.subarray(0, literals));
  setCode(ownDistances, lengths.subarray(literals));
}

/** The hot loop: it keeps its place in local variables, and one window of bits serves two short literals. */
function decodeBlock(stream: Stream, literals: Code, distances: Code): void {
  const { view, end, out } = stream;
  const fastLiterals = literals.fast;
  const fastDistances = distances.fast;
  const literalMask = fastLiterals.length - 1;
  const distanceMask = fastDistances.length - 1;
  let { written: at, position: bit } = stream;
  const words = viewOf(out);
  for (;;) {
    if (at + SPARE > out.length) throw tooLong();
    if (bit > end) throw truncated();
    let window = view.getUint32(bit >>> 3, true) >>> (bit & 7);
    let entry = fastLiterals[window & literalMask]! || longCode(literals, window);
    bit += entry & 15;
    if (entry < FIRST_MATCH) {
      out[at++] = entry >> 4;
      window >>>= entry & 15;
      entry = fastLiterals[window & literalMask]!;
      if (entry === 0) continue;
      bit += entry & 15;
      if (entry < FIRST_MATCH) {
        out[at++] = entry >> 4;
        continue;
      }
    }
    const symbol = (entry >> 4) - 257;
    if (symbol < 0) break;
    if (symbol > 28) throw damaged("unknown code");
    if (bit > end) throw truncated();
    window = view.getUint32(bit >>> 3, true) >>> (bit & 7);
    const lengthExtra = LENGTH_EXTRA[symbol]!;
    const length = LENGTH_BASES[symbol]! + (window & ((1 << lengthExtra) - 1));
    window >>>= lengthExtra;
    const far = fastDistances[window & distanceMask]! || longCode(distances, window);
    bit += lengthExtra + (far & 15);
    if (far >> 4 > 29) throw damaged("unknown code");
    if (bit > end) throw truncated();
    window = view.getUint32(bit >>> 3, true) >>> (bit & 7);
    const farExtra = DISTANCE_EXTRA[far >> 4]!;
    const distance = DISTANCE_BASES[far >> 4]! + (window & ((1 << farExtra) - 1));
    bit += farExtra;
    if (distance > at) throw damaged("distance too far back");
    const stop = at + length;
    if (distance >= 4) {
      // Four bytes at a time; what is too much lies in the spare room and is written over.
      for (; at < stop; at += 4) words.setInt32(at, words.getInt32(at - distance));
    } else {
      for (; at < stop; at++) out[at] = out[at - distance]!;
    }
    at = stop;
  }
  stream.written = at;
  stream.position = bit;
}
