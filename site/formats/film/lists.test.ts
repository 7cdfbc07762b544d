/*
 * Packs bits from fields written as value:width and checks what the readers make of them, from
 * single numbers through codes to a plane's lists. The lists are tested behind plain codes, so
 * that a symbol in the bits is the value itself and the expected numbers can be followed by hand.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { packBits } from "../../lib/testing/bits.ts";
import { filmBits } from "./bits.ts";
import { readCode } from "./codes.ts";
import { openLists, type PlaneLists } from "./lists.ts";
import { fields, PLAIN_CODES } from "./testing/plane-bits.ts";

test("numbers are read from their lowest bit on, and never beyond the end", () => {
  // The second number crosses a byte: 3 from the upper half of 0x35, and the lowest bit of 0x01 as
  // its fifth bit, give 3 + 16 = 19. Aligning then skips from bit 9 to bit 32.
  const bits = filmBits(Uint8Array.of(0x35, 0x01, 0, 0, 0x80));
  assert.deepEqual([bits.read(4), bits.read(5), bits.read(0)], [5, 19, 0]);
  bits.align();
  assert.deepEqual([bits.read(7), bits.isOver, bits.peek(), bits.read(1), bits.isOver], [0, false, 1, 1, true]);
  assert.throws(() => bits.read(1), /truncated film data at bit 40/);
});

test("a film gives the patterns of a code to symbols in an order of its own", () => {
  /** Reads the definition of a code in set 2, and five symbols that have its first five patterns. */
  const read = (definition: string) => {
    const readSymbol = readCode(filmBits(packBits(fields(`2:4 ${definition} 0:2 2:2 1:4 9:4 5:5`))));
    return Array.from({ length: 5 }, readSymbol);
  };
  // The count is written less one: 2:3 announces three symbols, 9, 1 and 0. Those not named follow
  // in rising order, so 2 and 3 come next.
  assert.deepEqual(read("1:1 2:3 9:4 1:4 0:4"), [9, 1, 0, 2, 3]);
  // Two rounds merge pairs to fours: 1 0 and 2 3, then 2 1 3 0. The others stay as they are.
  assert.deepEqual(read("0:1 1:2 1:8 5:3 0:6"), [2, 1, 3, 0, 4]);
  assert.throws(() => read("1:1 1:3 9:4 9:4"), /names a symbol twice/);
});

/** Opens the lists of a plane whose codes write symbols as they are, and refills the named one from these bits. */
function refilled(name: keyof PlaneLists, bits: string, version = "i") {
  // With three columns the count of new values takes 10 bits in each list, which is why the bits
  // below begin with a field such as 6:10.
  const stream = filmBits(packBits([...PLAIN_CODES, ...fields(bits)]));
  const list = openLists(stream, { columns: 3, span: 3, version })[name];
  list.refill();
  return list;
}
const take = (list: ReturnType<typeof refilled>, count: number) => Array.from({ length: count }, () => list.take());

test("values are written one by one, as repetitions or as differences", () => {
  // In the first case symbol 12 repeats the 6 four times. A sign bit follows a number unless it is
  // 0, so in the intra means 3:2 1:1 is -3, and seven differences of 0 fill the group of eight.
  // The ninth difference has a width of 0.
  const cases: readonly [keyof PlaneLists, bits: string, readonly number[]][] = [
    ["kinds", "6:10 0:1 6:4 12:4 9:4", [6, 6, 6, 6, 6, 9]],
    ["kinds", "3:10 1:1 6:4", [6, 6, 6]],
    ["colours", "3:10 0:1 1:4 2:4 3:4 4:4 15:4 0:4", [0x12, 0x34, 0xf0]],
    ["masks", "1:10 10:4 5:4", [0x5a]],
    ["xOffsets", "3:10 0:1 5:4 1:1 0:4 7:4 0:1", [-5, 0, 7]],
    ["yOffsets", "2:10 1:1 5:4 1:1", [-5, -5]],
    ["intraMeans", "10:10 1000:11 2:4 3:2 1:1 0:14 0:4", [1000, ...new Array(9).fill(997)]],
    ["interMeans", "2:10 9:10 1:1 4:4 10:4 0:1", [-9, 1]],
    ["lengths", "2:10 0:1 15:4 3:4", [15, 3]],
  ];
  for (const [name, bits, expected] of cases) {
    const list = refilled(name, bits);
    assert.deepEqual(take(list, expected.length), expected, name);
    assert.throws(() => list.take(), /no value left/);
  }
});

test("a list is refilled when it is used up, until it is closed", () => {
  const list = refilled("masks", "1:10 7:8 1:10 8:8 0:10");
  // The 7 hasn't been taken yet, so this must read nothing, or the 8 would replace it.
  list.refill();
  assert.equal(list.take(), 7);
  list.refill();
  assert.equal(list.take(), 8);
  list.refill();
  // Another count would lie beyond the end.
  list.refill();
  assert.throws(() => list.take(), /no value left/);
});

test("version k writes some bits of the kinds' counts inverted", () => {
  // The file holds 184, which the inversion turns back into 3.
  const kinds = refilled("kinds", `${3 ^ 187}:10 1:1 6:4`, "k");
  assert.deepEqual(take(kinds, 3), [6, 6, 6]);
  assert.throws(() => kinds.take(), /no value left/);
});

test("what can't be is refused", () => {
  assert.throws(() => refilled("kinds", "3:10 0:1 12:4"), /repeats a kind of block too often/);
  // 2047 + 32767 = 34814 doesn't fit the list's 16-bit numbers and would otherwise wrap to a
  // negative mean.
  assert.throws(() => refilled("intraMeans", "3:10 2047:11 15:4 32767:15 0:1"), /a mean of 34814/);
});
