import assert from "node:assert/strict";
import { mock, test } from "node:test";
import { contextOf, pixelAt, testCanvas } from "../lib/testing/canvas.ts";
import { createExitSequence } from "./exit-sequence.ts";

test("fades, tries to close once, then leaves the notice", () => {
  mock.timers.enable({ apis: ["setTimeout", "Date"] });
  const close = mock.fn(() => {
    throw new Error("refused");
  });
  const exit = createExitSequence({ font: null, now: Date.now, close });
  assert.equal(exit.evidence.active, false);
  assert.equal(exit.start(), true);
  assert.equal(exit.start(), false);
  mock.timers.tick(500);
  assert.equal(exit.evidence.alpha, 0.5);
  mock.timers.tick(500);
  assert.deepEqual(
    [close.mock.callCount(), exit.evidence.closeError, exit.evidence.phase],
    [1, "Error: refused", "fading"],
  );
  mock.timers.tick(250);
  assert.equal(exit.evidence.phase, "panel");
  const canvas = testCanvas(8, 6);
  exit.draw(contextOf(canvas), 8, 6);
  const { fadePainted, alphaAtDraw, notice } = exit.evidence;
  assert.deepEqual([fadePainted, alphaAtDraw, notice?.error], [true, 1, "no front-end font"]);
  assert.deepEqual(pixelAt(canvas, 7, 5), [0, 0, 0, 255]);
  exit.reset();
  exit.start();
  exit.reset();
  mock.timers.tick(5000);
  assert.equal(close.mock.callCount(), 1, "a reset takes the timers back");
});
