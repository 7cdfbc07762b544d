import assert from "node:assert/strict";
import { test } from "node:test";
import { hudOrigin, viewCentreX } from "../panel-basics/hud-origin.ts";
import { onControlPanel, panelFrame } from "./control-layout.ts";

test("each anchor places the frame on a large canvas, and a small canvas shrinks it", () => {
  assert.deepEqual(hudOrigin(1280, 720), { scale: 1, x: 240, y: 60 });
  assert.deepEqual(hudOrigin(1280, 720, "bottom"), { scale: 1, x: 240, y: 120 });
  assert.deepEqual(hudOrigin(1280, 720, "bottom-left"), { scale: 1, x: 0, y: 120 });
  assert.deepEqual(hudOrigin(1280, 720, "bottom-right"), { scale: 1, x: 480, y: 120 });
  assert.deepEqual(hudOrigin(640, 480, "bottom"), { scale: 0.8, x: 0, y: 0 });
});

test("the control panel stands on whole pixels and is as large as the belt on it", () => {
  assert.deepEqual(panelFrame(1001, 600), { scale: 1, x: 101, y: 0, edge: 101 });
  assert.deepEqual(panelFrame(1280, 480), { scale: 0.8, x: 320, y: 0, edge: 400 });
  assert.deepEqual(panelFrame(640, 480), { scale: 0.8, x: 0, y: 0, edge: 0 });
});

test("the world's centre moves to the middle of the half that is free", () => {
  assert.equal(viewCentreX(1366, [true, false]), 1025);
  assert.equal(viewCentreX(1366, [false, true]), 341);
  assert.equal(viewCentreX(1366, [true, true]), 683);
});

test("the control panel hides the world from side to side, its orbs above the rest of it", () => {
  const cases = [
    // width, height, x, y, with strips, without
    [800, 600, 60, 520, true, true],
    [800, 600, 140, 520, false, false],
    [800, 600, 400, 560, true, true],
    [800, 600, 400, 545, false, false],
    [1920, 1080, 60, 1000, true, true],
    [1920, 1080, 400, 1050, true, false],
    [1920, 1080, 960, 1050, true, true],
    [1920, 1080, 1860, 1000, true, true],
  ] as const;
  for (const [width, height, x, y, ...expected] of cases) {
    const covered = [true, false].map((strips) => onControlPanel({ width, height }, x, y, strips));
    assert.deepEqual(covered, expected, `${width} × ${height}: ${x}, ${y}`);
  }
});
