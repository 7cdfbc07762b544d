/** Fuzzing for decoder tests: makes damaged copies of valid bytes. */

import assert from "node:assert/strict";

/** Random integers from 0 to below the limit, the same in every run. */
function dice(): (limit: number) => number {
  let state = 1;
  return (limit) => {
    state = (state + 0x9e3779b9) | 0;
    let mixed = Math.imul(state ^ (state >>> 16), 0x21f0aaad);
    mixed = Math.imul(mixed ^ (mixed >>> 15), 0x735a2d97);
    return Math.floor((((mixed ^ (mixed >>> 15)) >>> 0) / 2 ** 32) * limit);
  };
}

/** The values that lengths, counts and offsets break on. */
const BOUNDARY_BYTES = [0x00, 0x01, 0x7f, 0x80, 0xff];

/** In turn: cut short, some bytes changed, noise from some point on. */
export function* mutants(original: Uint8Array, count = 600): Generator<Uint8Array> {
  const roll = dice();
  for (let i = 0; i < count; i++) {
    if (i % 3 === 0) {
      yield original.slice(0, roll(original.length));
      continue;
    }
    const bytes = original.slice();
    if (i % 3 === 1) {
      for (let changes = 1 + roll(4); changes > 0; changes--) {
        const at = roll(bytes.length);
        bytes[at] = roll(2) === 0 ? BOUNDARY_BYTES[roll(BOUNDARY_BYTES.length)]! : bytes[at]! ^ (1 << roll(8));
      }
    } else {
      for (let at = roll(bytes.length); at < bytes.length; at++) bytes[at] = roll(256);
    }
    yield bytes;
  }
}

/** Fails unless, for every damaged copy, the decoder returns or throws an error that matches `refusal`. */
export function assertWithstands(decode: (bytes: Uint8Array) => unknown, original: Uint8Array, refusal: RegExp): void {
  let number = 0;
  for (const bytes of mutants(original)) {
    try {
      decode(bytes);
    } catch (error) {
      assert.match(String(error), refusal, `mutant ${number} of ${bytes.length} bytes`);
    }
    number++;
  }
}
