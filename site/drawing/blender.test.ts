import assert from "node:assert/strict";
import { test } from "node:test";
import { PL2_ADDITIVE, PL2_ALPHA, PL2_BYTES } from "../formats/pl2.ts";
import { contextOf, pixelAt, testCanvas } from "../lib/testing/canvas.ts";
import { createBlender } from "./blender.ts";

/** Greys from index 1 on; 10 and 20 are the same red, and 0 is black. */
const palette = Uint8Array.from({ length: 1024 }, (_, i) => ((i & 3) === 3 ? 255 : i >> 2));
for (const index of [10, 20]) palette.set([200, 0, 0], index * 4);

const pl2 = new Uint8Array(PL2_BYTES);
// Additive: the sum of both indices; half translucent: the one underneath.
for (let under = 0; under < 256; under++) {
  for (let source = 0; source < 256; source++) {
    pl2[PL2_ADDITIVE + under * 256 + source] = Math.min(255, under + source);
    pl2[PL2_ALPHA + under * 256 + source] = under;
  }
}

const two = { width: 2, height: 1, indices: Uint8Array.of(5, 5), opaque: Uint8Array.of(255, 0) };

function painted(style: string) {
  const canvas = testCanvas(4, 4);
  const ctx = contextOf(canvas);
  ctx.fillStyle = style;
  ctx.fillRect(0, 0, 4, 4);
  return { canvas, ctx, at: (x: number, y: number) => pixelAt(canvas, x, y) };
}

test("the result comes from the table of the mode, by the palette index underneath", () => {
  const blend = createBlender(pl2, palette);
  const cases: readonly [under: string, mode: number, expected: number[]][] = [
    ["rgb(50,50,50)", 3, [55, 55, 55, 255]],
    ["rgb(50,50,50)", 1, [50, 50, 50, 255]],
    // Equal colours give the lower index, here 10 and not 20.
    ["rgb(200,0,0)", 3, [15, 15, 15, 255]],
    // No palette colour: 60 is nearest.
    ["rgb(60,61,60)", 3, [65, 65, 65, 255]],
    ["rgba(0,0,0,0)", 3, [5, 5, 5, 255]],
  ];
  for (const [under, mode, expected] of cases) {
    const { ctx, at } = painted(under);
    const before = at(2, 1);
    blend(ctx, two, 1, 1, mode);
    assert.deepEqual(at(1, 1), expected, under);
    assert.deepEqual(at(2, 1), before, "a clear pixel changes nothing");
  }
});

test("a frame that lies outside the canvas costs no read-back, one that touches it is drawn", () => {
  const blend = createBlender(pl2, palette);
  const { ctx, at } = painted("rgb(50,50,50)");
  let reads = 0;
  const read = ctx.getImageData.bind(ctx);
  ctx.getImageData = (...args: Parameters<typeof read>) => {
    reads++;
    return read(...args);
  };
  const solid = { ...two, opaque: Uint8Array.of(255, 255) };
  for (const [left, top] of [
    [-2, 0],
    [4, 0],
    [0, -1],
    [0, 4],
  ] as const)
    blend(ctx, solid, left, top, 3);
  blend(ctx, { ...solid, width: 0 }, 0, 0, 3);
  assert.equal(reads, 0);
  blend(ctx, solid, -1, 0, 3);
  assert.equal(reads, 1);
  ctx.getImageData = read;
  assert.deepEqual([at(0, 0)[0], at(1, 0)[0]], [55, 50]);
  assert.throws(() => blend(ctx, solid, 0, 0, 5), /draw mode 5/);
});
