import assert from "node:assert/strict";
import { test } from "node:test";
import { canvasDocument } from "../../lib/testing/canvas.ts";
import { createMissileRenderer } from "./missile-renderer.ts";
import { dcc, GROUND, ground, spriteArchive } from "./testing/sprite-files.ts";

const { read } = spriteArchive({
  "missiles/bolt.dcc": dcc(10, 8),
  "overlays/bolt.dcc": dcc(100),
  "missiles/cut.dcc": "t",
});

test("a missile shows its facing's frame, opaque, blended or highlighted", () => {
  const renderer = createMissileRenderer(read, canvasDocument, () => "bolt");
  const cases = [
    // frame, translucency, act, hovered; then the draw mode and the pixel
    [null, 0, 1, false, 5, 32],
    [-1, 7, 1, false, 5, 33],
    [8, 1, 1, false, 3, GROUND + 30],
    [8, 1, 2, false, 3, 30],
    [8, 1, 1, true, 7, 51],
  ] as const;
  for (const [frame, trans, act, hovered, ...expected] of cases) {
    const { ctx, at } = ground();
    const result = renderer.draw(ctx, 10, 20, { classId: 1, direction: 12, tick: 10.7, frame, trans, act, hovered });
    assert.deepEqual([result?.drawMode, at(10, 17)], expected);
    assert.equal(at(10, 21), GROUND);
  }
});

test("without a table of art only the javelin is drawn", () => {
  const renderer = createMissileRenderer(spriteArchive({ "missiles/Javelin.dcc": dcc(10) }).read, canvasDocument);
  const drawn = [1, 2].map((classId) => renderer.draw(ground().ctx, 0, 0, { classId })?.celFile);
  assert.deepEqual(drawn, ["Javelin", undefined]);
});

test("overlays have a folder of their own, and no art is invented", () => {
  const { ctx, at } = ground();
  const draw = (folder: "missiles" | "overlays", classId: string) =>
    createMissileRenderer(read, canvasDocument, (name: string) => name, folder).draw(ctx, 10, 20, { classId });
  for (const name of ["", "cut", "absent"]) assert.equal(draw("missiles", name), null);
  assert.equal(at(10, 20), GROUND);
  draw("overlays", "bolt");
  assert.equal(at(10, 20), 100);
});
