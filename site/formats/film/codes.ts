/** Codes of 1 to 7 bits for 16 symbols: the format fixes 16 sets of patterns, and a film which symbol has which. */
import type { FilmBits } from "./bits.ts";
import { CODE_LENGTHS, CODE_PATTERNS } from "./tables.ts";

const SYMBOLS = 16;

/**
 * For each set and each next 7 bits of a stream, the pattern that they begin with: its place in the set in the low
 * four bits, and above them its length.
 */
const PATTERNS = CODE_PATTERNS.map((patterns, set) => {
  const found = new Uint8Array(128);
  patterns.forEach((pattern, place) => {
    const length = CODE_LENGTHS[set]![place]!;
    for (let bits = pattern; bits < found.length; bits += 1 << length) found[bits] = (length << 4) | place;
  });
  return found;
});

/** Reads the definition of a code, and returns what reads a symbol that is written in it. */
export function readCode(bits: FilmBits): () => number {
  const set = bits.read(4);
  const patterns = PATTERNS[set]!;
  const symbols = set === 0 ? ascending() : readOrder(bits);
  return () => {
    const found = patterns[bits.peek()]!;
    bits.skip(found >> 4);
    return symbols[found & 15]!;
  };
}

const ascending = () => Array.from({ length: SYMBOLS }, (_, i) => i);

/** The symbols in the order of their patterns: either the first ones are listed, or all are shuffled. */
function readOrder(bits: FilmBits): readonly number[] {
  const isListed = bits.read(1) === 1;
  if (isListed) {
    const first = Array.from({ length: bits.read(3) + 1 }, () => bits.read(4));
    const order = new Set([...first, ...ascending()]);
    if (order.size > SYMBOLS || new Set(first).size < first.length)
      throw new RangeError("a film's code names a symbol twice");
    return [...order];
  }
  let order = ascending();
  const rounds = bits.read(2) + 1;
  for (let size = 1; size < 1 << rounds; size *= 2) {
    const merged: number[] = [];
    for (let start = 0; start < SYMBOLS; start += 2 * size) {
      const left = order.slice(start, start + size);
      const right = order.slice(start + size, start + 2 * size);
      while (left.length > 0 && right.length > 0) merged.push((bits.read(1) === 1 ? right : left).shift()!);
      merged.push(...left, ...right);
    }
    order = merged;
  }
  return order;
}
