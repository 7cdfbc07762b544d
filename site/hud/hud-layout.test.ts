import assert from "node:assert/strict";
import { test } from "node:test";
import { hudOrigin, viewCentreX } from "../panel-basics/hud-origin.ts";
import { onControlPanel, panelPlacement } from "./control-layout.ts";
import { type HudControls, hudAimPoint, isHudDeadZone } from "./hud-touch.ts";

test("each anchor places the frame on a large canvas, and a small canvas shrinks it", () => {
  assert.deepEqual(hudOrigin(1280, 720), { scale: 1, x: 240, y: 60 });
  assert.deepEqual(hudOrigin(1280, 720, "bottom"), { scale: 1, x: 240, y: 120 });
  assert.deepEqual(hudOrigin(1280, 720, "bottom-left"), { scale: 1, x: 0, y: 120 });
  assert.deepEqual(hudOrigin(1280, 720, "bottom-right"), { scale: 1, x: 480, y: 120 });
  assert.deepEqual(hudOrigin(640, 480, "bottom"), { scale: 0.8, x: 0, y: 0 });
});

test("the control panel stands on whole pixels and is as large as the belt on it", () => {
  assert.deepEqual(panelPlacement(1001, 600), { scale: 1, x0: 101, y0: 496, edge: 101 });
  assert.deepEqual(panelPlacement(1280, 480), { scale: 0.8, x0: 320, y0: 396.8, edge: 400 });
  assert.deepEqual(panelPlacement(640, 480), { scale: 0.8, x0: 0, y0: 396.8, edge: 0 });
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

const hud: HudControls = {
  runButton: { left: 255, top: 571, w: 16, h: 20 },
  levelButtons: [{ left: 563, top: 563, w: 30, h: 30, frame: 2 }],
  miniPanel: { offsetX: 0, buttons: [326, 348].map((left) => ({ left, top: 531, w: 20, h: 20 })) },
};
const belt = [{ left: 420, top: 562, right: 450, bottom: 592 }];

test("the bar between the skill buttons is dead ground except for its controls", () => {
  const cases = [
    [400, 580, true],
    [400, 552, false],
    [160, 580, false],
    [300, 580, true],
    [260, 580, false],
    [430, 580, false],
    [570, 580, true],
  ] as const;
  for (const [x, y, dead] of cases) assert.equal(isHudDeadZone(x, y, { hud, belt }), dead, `${x}, ${y}`);
  const onWide = (x: number) => isHudDeadZone(x, 700, { width: 1280, height: 720 });
  assert.deepEqual([166, 167, 640, 1115].map(onWide), [false, true, true, false]);
});

test("a near miss is aimed at the nearest control that can be pressed", () => {
  const cases = [
    [281, 580, [263, 581]],
    [291, 580, null],
    [260, 580, null],
    [347, 540, [336, 541]],
    [560, 580, null],
  ] as const;
  for (const [x, y, aim] of cases) assert.deepEqual(hudAimPoint(x, y, { hud, belt }), aim, `${x}, ${y}`);
  assert.deepEqual(hudAimPoint(521, 700, { hud, width: 1280, height: 720 }), [503, 701]);
});
