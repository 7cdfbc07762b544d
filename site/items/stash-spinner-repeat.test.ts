import assert from "node:assert/strict";
import { test } from "node:test";
import { startSpinnerRepeat } from "./stash-spinner-repeat.ts";

test("a held arrow steps every 70 ms, by more and more", () => {
  const stepAt = startSpinnerRepeat(0);
  const steps = Array.from({ length: 300 }, (_, frame) => stepAt(((frame + 1) * 1000) / 60));
  assert.deepEqual(steps.slice(0, 10), [0, 0, 0, 0, 1, 0, 0, 0, 0, 1]);
  assert.deepEqual([steps[89], steps[149], steps[209], steps[299]], [2, 9, 52, 600]);
});
