import assert from "node:assert/strict";
import { test } from "node:test";
import { decodeWalkProbe } from "./walk-command-trace.ts";

const counting = (length: number) => Array.from({ length }, (_, i) => i);

test("a walk probe is exactly 29 words", () => {
  const { command, packet, resolver, continuation } = decodeWalkProbe([...counting(28), 0]);
  assert.deepEqual(
    [command, packet, resolver.called, resolver.target, continuation],
    [{ x: 1, y: 2 }, [7, 8, 9, 10, 11], true, { x: 22, y: 23 }, { ticks: 24, x: 25, y: 26, level: 27, pending: false }],
  );
  for (const words of [undefined, counting(28), counting(30)]) {
    assert.throws(() => decodeWalkProbe(words), new RangeError("walk probe requires 29 int32 words"));
  }
});
