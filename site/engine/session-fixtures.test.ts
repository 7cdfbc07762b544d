import assert from "node:assert/strict";
import { test } from "node:test";
import { parseMonspawnFixture, parseMonspawnFixtures } from "./session-fixtures.ts";

test("a corpus gives its fixtures, or says what is wrong with it", () => {
  const corpus = new Uint8Array(24 + 2 * 20);
  const view = new DataView(corpus.buffer);
  for (const [at, word] of [
    [8, 4],
    [12, 20],
    [16, 2],
    [44, 9],
    [48, 0x00280102],
  ] as const)
    view.setUint32(at, word, true);
  assert.deepEqual(parseMonspawnFixtures(corpus)[1], { seed: 9, difficulty: 2, act0: 1, level: 40 });
  assert.equal(parseMonspawnFixture(corpus).seed, 0);
  view.setUint32(16, 3, true);
  assert.throws(() => parseMonspawnFixtures(corpus), /truncated monspawn vector corpus/);
  view.setUint32(12, 24, true);
  assert.throws(() => parseMonspawnFixtures(corpus.buffer), /invalid monspawn vector corpus/);
});
