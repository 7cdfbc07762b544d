import assert from "node:assert/strict";
import { test } from "node:test";
import type { Dc6Sprite } from "../formats/dc6.ts";
import { canvasDocument, pixelAt } from "../lib/testing/canvas.ts";
import { composeTiled, frameCanvas, tiledPlacements } from "./frame-canvas.ts";

const filled = (width: number, height: number, index: number) => ({
  width,
  height,
  offsetX: 0,
  offsetY: 0,
  indices: new Uint8Array(width * height).fill(index),
  opaque: new Uint8Array(width * height).fill(255),
});
const sheetOf = (heights: readonly number[], width = 8) =>
  ({ frames: heights.map((height, i) => filled(width, height, i)) }) as unknown as Dc6Sprite;

/** Entry k is the colour (k, 0, 0). */
const palette = Uint8Array.from({ length: 1024 }, (_, i) => [i >> 2, 0, 0, 255][i & 3]!);

test("a frame is painted pixel by pixel; one without pixels is a clear dot", () => {
  const frame = { ...filled(2, 1, 9), opaque: Uint8Array.of(0, 255) };
  const canvas = frameCanvas(frame, palette, canvasDocument);
  assert.deepEqual([canvas.width, canvas.height], [2, 1]);
  assert.deepEqual([...pixelAt(canvas, 0, 0), ...pixelAt(canvas, 1, 0)], [0, 0, 0, 0, 9, 0, 0, 255]);
  const empty = frameCanvas(filled(0, 5, 1), palette, canvasDocument);
  assert.deepEqual([empty.width, empty.height, pixelAt(empty, 0, 0)], [1, 1, [0, 0, 0, 0]]);
});

test("the last row of tiles stands on the screen's last line, however many there are", () => {
  const bottoms = (count: number) => {
    const { rows, placements } = tiledPlacements(sheetOf(Array(count).fill(10)), 4);
    return [rows, ...new Set(placements.map(({ top, frame }) => top + frame.height - 1))];
  };
  assert.deepEqual(
    [bottoms(12), bottoms(13), bottoms(4)],
    [
      [3, 256, 512, 599],
      [4, 256, 512, 768, 599],
      [1, 599],
    ],
  );
});

test("a title background leaves the first line empty, and its last row covers one line of the second", () => {
  const { canvas, rows, columns } = composeTiled(
    sheetOf([256, 256, 256, 256, 256, 256, 256, 256, 88, 88, 88, 88], 256),
    palette,
    4,
    canvasDocument,
  );
  assert.deepEqual([canvas.width, canvas.height, rows, columns], [800, 600, 3, 4]);
  const column = [0, 1, 256, 257, 511, 512, 599].map((y) => pixelAt(canvas, 256, y)[0]);
  assert.deepEqual(column, [0, 1, 1, 5, 5, 9, 9]);
  assert.equal(pixelAt(canvas, 0, 0)[3], 0);
});
