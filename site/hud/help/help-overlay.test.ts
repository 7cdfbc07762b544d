import assert from "node:assert/strict";
import { test } from "node:test";
import { canvasDocument, contextOf, pixelAt, testCanvas } from "../../lib/testing/canvas.ts";
import { readPlainArt } from "../../panels/testing/plain-art.ts";
import { createHelpOverlayRenderer, helpCloseContains, helpText } from "./help-overlay.ts";

test("the close box is hit where it is drawn, at every size", () => {
  const cases = [
    [685, 24, 800, 600, true],
    [717, 56, 800, 600, true],
    [718, 40, 800, 600, false],
    [700, 23, 800, 600, false],
    [548, 20, 640, 480, true],
    [1245, 264, 1920, 1080, true],
    [0, 0, 0, 600, false],
  ] as const;
  for (const [x, y, w, h, hit] of cases) assert.equal(helpCloseContains(x, y, w, h), hit, `${x},${y} of ${w}`);
});

test("a hint names its key in place of the first %s", () => {
  const texts: Record<string, string> = {
    StrHelp2: "%s or %s",
    KeyControl: "Ctrl",
    StrHelp3: "%s",
    StrHelp8a: "Press %s",
  };
  const text = (key: string) => helpText(key, (name) => texts[name] ?? "");
  assert.deepEqual([text("StrHelp2"), text("StrHelp8a")], ["Ctrl or %s", "Press H"]);
  assert.throws(() => text("StrHelp3"), /no substitution for StrHelp3/);
});

test("the callouts' lines end at the controls that they name", () => {
  const help = createHelpOverlayRenderer(readPlainArt, (key) => `${key} %s`, canvasDocument);
  const life = [58, 532] as const;
  const [stamina, mana] = [
    [313, 582],
    [743, 532],
  ] as const;
  const cases = [
    [800, 600, [life, stamina, mana]],
    [
      1920,
      1080,
      [
        [58, 1012],
        [873, 1062],
        [1863, 1012],
      ],
    ],
    [640, 480, [life, stamina, mana].map((point) => point.map((at) => 0.8 * at))],
  ] as const;
  for (const [w, h, points] of cases) {
    const canvas = testCanvas(w, h);
    help.draw(contextOf(canvas), w, h, { closePressed: false });
    for (const [x = 0, y = 0] of points) {
      assert.ok(pixelAt(canvas, Math.ceil(x), Math.round(y) - 4)[0]! > 200, `${x},${y} of ${w}`);
    }
  }
});

test("a missing text stops the draw and leaves the canvas unscaled", () => {
  const help = createHelpOverlayRenderer(readPlainArt, (key) => (key === "StrHelp9" ? "" : key), canvasDocument);
  const ctx = contextOf(testCanvas(640, 480));
  assert.throws(() => help.draw(ctx, 640, 480, { closePressed: false }), /no string table entry for StrHelp9/);
  assert.equal(ctx.getTransform().a, 1);
});
