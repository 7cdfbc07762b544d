/*
 * Pins the number reader, the scale tables and the block transform to exact results. The first two
 * tests spell out a stream bit by bit, and compare only the places that aren't 0; the other two
 * need no stream.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { type BitField, packBits } from "../../lib/testing/bits.ts";
import { filmBits } from "./bits.ts";
import { INTER_SCALES, INTRA_SCALES, numberReader } from "./coefficients.ts";
import { transformBlock } from "./transform.ts";

const readerOf = (bits: readonly BitField[]) => numberReader(filmBits(packBits(bits)));
/** Bits in the order in which they are read. */
const inOrder = (bits: string): readonly BitField[] =>
  [...bits.replaceAll(" ", "")].map((bit) => [Number(bit), 1] as const);
/** The numbers that aren't 0, by their places. */
const nonZero = (block: Int32Array) => Object.fromEntries([...block.entries()].filter(([, number]) => number !== 0));

test("coefficients are found in two passes", () => {
  // Three groups of twenty say no, then number 1 is found: its low bit makes it 3, and the 0 after
  // that is its sign.
  const first = "000 110 00";
  // The first twenty opens: number 4 is -1, 5 to 7 wait for another pass, and the sixteen left in
  // its place says no. Number 1 has left the queue, so four zeros finish it.
  const second = "1 01 111 0 00 00";
  // Lowest bit first, 0100 is 2, hence two passes; the last four bits choose scale 0.
  const reader = readerOf(inOrder(`0100 ${first} ${second} 0000`));
  assert.deepEqual(nonZero(reader.readCoefficients(1000, INTRA_SCALES)), { 0: 32000, 1: 133, 2: -42 });
});

test("corrections end with the one that finds the budget used up", () => {
  // With a budget of 1, number 0 is found as -2 and refined to -3. What follows would be found too.
  const reader = readerOf(inOrder("1000000 100 000 1 01 111 1 1111"));
  // The refinement takes the budget from 0 to -1, so the closing 1111 stays unread.
  assert.deepEqual(nonZero(reader.readCorrections()), { 0: -3 });
});

test("the factors are those that films are made for, to the last digit", () => {
  // The sum depends on order and wraps at 32 bits, so a factor that is off by one or misplaced
  // shows.
  const checksum = (scales: readonly Int32Array[]) =>
    scales.flatMap((scale) => [...scale]).reduce((sum, factor) => (Math.imul(sum, 31) + factor) | 0, 0);
  assert.deepEqual([checksum(INTRA_SCALES), checksum(INTER_SCALES)], [-225_772_558, 1_986_718_194]);
});

test("a block is the transform of its coefficients", () => {
  const block = (numbers: Readonly<Record<number, number>>) =>
    transformBlock(Int32Array.from({ length: 64 }, (_, i) => numbers[i] ?? 0));
  const waves = block({ 0: 32000, 1: 8000, 8: -6000, 9: 5000, 63: 900 });
  assert.deepEqual([...waves.subarray(0, 8)], [156, 135, 145, 94, 109, 58, 69, 47]);
  assert.deepEqual([...waves.subarray(56)], [157, 168, 140, 168, 128, 157, 128, 140]);
  // With the first coefficient alone the block is flat: 32000 / 256 = 125.
  assert.deepEqual(new Set(block({ 0: 32000 })), new Set([125]));
});
