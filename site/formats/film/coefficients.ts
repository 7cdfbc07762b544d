/**
 * Blocks of 64 numbers of which most are 0: the coefficients of a transform, and the corrections of a moved block.
 *
 * Both are written in passes, from their numbers' high bits to the low ones. Each pass asks, in ever smaller groups,
 * which numbers begin with this bit.
 */
import type { FilmBits } from "./bits.ts";
import { COEFFICIENT_PLACES, INTER_STEPS, INTRA_STEPS, QUANTISERS } from "./tables.ts";

/** Neighbouring numbers that are all 0 so far: how many, and in the low six bits the first one. */
const ONE = 1 << 6;
const FOUR = 4 << 6;
const SIXTEEN = 16 << 6;
const TWENTY = 20 << 6;
const NONE = 0;

const TWENTIES = [TWENTY | 4, TWENTY | 24, TWENTY | 44];
const COEFFICIENT_GROUPS = [...TWENTIES, ONE | 1, ONE | 2, ONE | 3];
const CORRECTION_GROUPS = [...TWENTIES, FOUR | 0];

/** Every block is read into the same array: its numbers by their place in the block, row by row. */
export function numberReader(bits: FilmBits) {
  const numbers = new Int32Array(64);
  /** The places of the numbers that aren't 0, in the order in which they were found. */
  const found = new Uint8Array(64);
  let foundCount = 0;
  /** The block ends when this many numbers were found or refined, and one more. */
  let budget = 0;

  /** The groups to ask for, with room for the 64 numbers in front and for what larger groups leave behind. */
  const queue = new Uint16Array(64 + 16);
  let first = 0;
  let end = 0;

  function begin(groups: readonly number[], mostFound: number): void {
    numbers.fill(0);
    foundCount = 0;
    budget = mostFound;
    queue.set(groups, 64);
    first = 64;
    end = 64 + groups.length;
  }

  function find(number: number, magnitude: number): void {
    const place = COEFFICIENT_PLACES[number]!;
    numbers[place] = bits.signed(magnitude);
    found[foundCount++] = place;
    budget--;
  }

  /** Goes through the queue once. The numbers found have this bit, and `lowBits` more that follow in the stream. */
  function findNumbers(bit: number, lowBits: number): void {
    const readMagnitude = () => (1 << bit) | bits.read(lowBits);
    for (let i = first; i < end; i++) {
      // What is left of a group in its place is asked for at once.
      while (queue[i] !== NONE && budget >= 0 && bits.read(1) === 1) {
        const number = queue[i]! & 63;
        const size = queue[i]! - number;
        queue[i] = NONE;
        if (size === ONE) {
          find(number, readMagnitude());
        } else if (size === SIXTEEN) {
          queue[i] = FOUR | number;
          for (let more = 4; more < 16; more += 4) queue[end++] = FOUR | (number + more);
        } else {
          if (size === TWENTY) queue[i] = SIXTEEN | (number + 4);
          for (let one = number; one < number + 4 && budget >= 0; one++) {
            if (bits.read(1) === 0) find(one, readMagnitude());
            // Its turn comes in the next pass.
            else queue[--first] = ONE | one;
          }
        }
      }
    }
  }

  return {
    /** The coefficients of a block, whose first one is known, as the transform wants them. */
    readCoefficients(mean: number, scales: readonly Int32Array[]): Int32Array {
      begin(COEFFICIENT_GROUPS, 64);
      for (let bit = bits.read(4) - 1; bit >= 0; bit--) findNumbers(bit, bit);
      const scale = scales[bits.read(4)]!;
      numbers[0] = Math.imul(mean, scale[0]!) >> 11;
      for (let i = 0; i < foundCount; i++) {
        const place = found[i]!;
        numbers[place] = Math.imul(numbers[place]!, scale[place]!) >> 11;
      }
      return numbers;
    },

    /** What is to be added to the pixels of a block. */
    readCorrections(): Int32Array {
      begin(CORRECTION_GROUPS, bits.read(7));
      for (let bit = bits.read(3); bit >= 0; bit--) {
        for (let i = 0, earlier = foundCount; i < earlier && budget >= 0; i++) {
          if (bits.read(1) === 0) continue;
          const place = found[i]!;
          numbers[place]! += numbers[place]! < 0 ? -(1 << bit) : 1 << bit;
          budget--;
        }
        findNumbers(bit, 0);
      }
      return numbers;
    },
  };
}

const WAVES = Array.from({ length: 8 }, (_, i) => (i === 0 ? 1 : Math.SQRT2 * Math.cos((i * Math.PI) / 16)));

/** For each quantiser the factors of the coefficients, by their place in the block, in parts of 2048. */
const scalesOf = (steps: readonly number[]): readonly Int32Array[] =>
  QUANTISERS.map((quantiser) => {
    const scales = new Int32Array(64);
    steps.forEach((step, i) => {
      const place = COEFFICIENT_PLACES[i]!;
      // Films are made for factors that were calculated in 32 bits.
      const scale = Math.fround(4096 * step * quantiser * WAVES[place >> 3]! * WAVES[place & 7]!);
      scales[place] = Math.round(scale);
    });
    return scales;
  });

export const INTRA_SCALES = scalesOf(INTRA_STEPS);
export const INTER_SCALES = scalesOf(INTER_STEPS);
