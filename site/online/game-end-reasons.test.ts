import assert from "node:assert/strict";
import { test } from "node:test";
import { findQ9gsDeny, q9gsDenyString, readQ9gsDeny } from "./game-end-reasons.ts";

test("each refusal has its notice", () => {
  const notices = [
    5365, 5366, 5367, 5368, 5369, 5371, 5373, 5374, 5375, 5376, 5377, 5378, 5379, 5380, 5381, 5360, 5364, 5363, 5362,
    5361, 5359, 5372, 10101, 10102, 5370, 5371,
  ];
  assert.deepEqual(
    notices.map((_, i) => q9gsDenyString(i + 1)),
    notices,
  );
  assert.deepEqual(
    [0, 27, 0x80000000].map((code) => q9gsDenyString(code)),
    [5372, 5372, 5372],
  );
  assert.deepEqual(
    [17, 18, 19].map((code) => q9gsDenyString(code, true)),
    [21794, 21793, 5362],
  );
});

test("a refusal is found among whole packets only", () => {
  const sizeOf = (bytes: Uint8Array) => (bytes[0] === 1 ? 2 : 0);
  assert.equal(findQ9gsDeny(Uint8Array.of(1, 9, 0xb4, 16, 0, 0, 0), sizeOf), 16);
  assert.equal(findQ9gsDeny(Uint8Array.of(1, 9), sizeOf), null);
  assert.equal(readQ9gsDeny(Uint8Array.of(0xb4, 3, 0)), null);
});
