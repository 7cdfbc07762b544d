import assert from "node:assert/strict";
import { test } from "node:test";
import { canvasPoint } from "./canvas-point.ts";
import { stickTarget, toCanvas, toClient } from "./input-common.ts";

test("an event aimed at a pixel of a scaled canvas reaches the shell in that pixel", () => {
  const box = { left: 13.3, top: 7.7, width: 481, height: 361 };
  const canvas = { width: 800, height: 600, getBoundingClientRect: () => box } as HTMLCanvasElement;
  for (let p = 0; p < 600; p++) {
    const [clientX, clientY] = toClient(canvas, p, p);
    assert.deepEqual(canvasPoint(canvas, { clientX, clientY }).map(Math.trunc), [p, p]);
    assert.ok(toCanvas(canvas, clientX, clientY).every((back) => Math.abs(back - p) < 1e-9));
  }
});

test("a stick aims at a fixed distance once it has left its dead zone", () => {
  assert.deepEqual(stickTarget([10, 10], -0.3, 0), [-150, 10]);
  assert.equal(stickTarget([10, 10], 0.25, 0), null);
  assert.equal(stickTarget([10, 10], Number.NaN, 0), null);
});
