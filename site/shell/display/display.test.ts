import assert from "node:assert/strict";
import { test } from "node:test";
import { canvasDocument, contextOf, pixelAt, testCanvas } from "../../lib/testing/canvas.ts";
import { rampedCopy } from "./display.ts";

test("a picture of the screen is brightened once, and a film's not at all", () => {
  const canvas = testCanvas(3, 2);
  contextOf(canvas).fillStyle = "rgb(100, 80, 255)";
  contextOf(canvas).fillRect(0, 0, 3, 2);
  const page = { canvas, document: canvasDocument };
  for (const [brightenedBy, red] of [
    ["filter", 154],
    ["presenter", 154],
    ["page", 100],
    ["nobody", 100],
  ] as const) {
    const shell = { page, display: { brightenedBy } } as unknown as Parameters<typeof rampedCopy>[0];
    assert.equal(pixelAt(rampedCopy(shell), 2, 1)[0], red, brightenedBy);
  }
  assert.equal(pixelAt(canvas, 2, 1)[0], 100);
});
