/*
 * Compresses known data with Node's zlib and expects inflate to restore it, or to refuse it with
 * an error of its own. The data changes its character twice, so that literals, short matches and
 * long runs all occur.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { constants, deflateSync } from "node:zlib";
import { inflate } from "./inflate.ts";
import { assertWithstands } from "./testing/mutate.ts";

/** Text-like at first, then noise, then one long run. */
const data = Uint8Array.from({ length: 90000 }, (_, i) =>
  i < 30000 ? 97 + ((i * i) % 11) : i < 60000 ? Math.imul(i, 0x9e3779b1) >>> 24 : 7,
);

test("a stream inflates however it was compressed", () => {
  // Level 0 gives stored blocks and Z_FIXED the fixed codes, so the decoder's separate branches
  // are reached.
  const ways = [
    { level: 0 },
    { level: 1 },
    { level: 9 },
    { strategy: constants.Z_FIXED },
    { strategy: constants.Z_HUFFMAN_ONLY },
    { strategy: constants.Z_RLE },
  ];
  for (const way of ways) {
    const packed = deflateSync(data, way);
    assert.deepEqual(inflate(packed, data.length), data);
    assert.deepEqual(inflate(packed, 2 * data.length), data);
    // One byte too few must fail just like a limit passed early on.
    for (const limit of [10, data.length - 1]) assert.throws(() => inflate(packed, limit), /more bytes than allowed/);
  }
  assert.equal(inflate(deflateSync(new Uint8Array(0)), 0).length, 0);
});

test("damage is found", () => {
  const packed = new Uint8Array(deflateSync(data.subarray(25000, 35000)));
  // The last byte belongs to the checksum, so the blocks still decode and only the final
  // comparison can notice.
  assert.throws(() => inflate(packed.with(-1, packed.at(-1)! ^ 1), 10000), new RangeError("inflate: wrong checksum"));
  assert.throws(
    () => inflate(packed.subarray(0, packed.length >> 1), 10000),
    new RangeError("inflate: truncated stream"),
  );
  assertWithstands((bytes) => inflate(bytes, 10000), packed, /^RangeError: inflate: /);
});
