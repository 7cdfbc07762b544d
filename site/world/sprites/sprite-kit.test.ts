import assert from "node:assert/strict";
import { test } from "node:test";
import { fakeEngine } from "../../engine/testing/fake-engine.ts";
import { cofDirection, dccDirection } from "./directions.ts";
import { type OrderedSprite, orderUnitSprites } from "./unit-draw-order.ts";
import { highlightMap } from "./unit-highlight.ts";
import { unitInView } from "./unit-view-cull.ts";

test("a facing selects a direction block and a row of the layout", () => {
  const cases = [
    // facing, directions, block, row
    [0, 16, 4, 0],
    [4, 16, 8, 1],
    [63, 16, 4, 0],
    [-1, 8, 4, 0],
    [12, 8, 5, 2],
    [2, 32, 16, 1],
    [63, 64, 63, 63],
    [30, 4, 2, 2],
    [20, 2, 0, 1],
    [20, 5, 1, 0],
    [Number.NaN, 8, 4, 0],
  ] as const;
  for (const [facing, count, ...expected] of cases) {
    assert.deepEqual([dccDirection(facing, count), cofDirection(facing, count)], expected, `${facing} of ${count}`);
  }
});

test("a highlight is the palette's nearest colour to 1.7 times the original", () => {
  const blueGreenRed = new Uint8Array(768);
  blueGreenRed.set([0, 50, 100, 0, 85, 171, 0, 85, 169, 200, 200, 200, 250, 250, 250], 3);
  assert.deepEqual([...highlightMap(blueGreenRed).subarray(0, 2)], [0, 2]);
  assert.equal(highlightMap(blueGreenRed)[4], 5);
  assert.deepEqual([...highlightMap(blueGreenRed, 1).subarray(1, 6)], [1, 2, 3, 4, 5]);
});

test("a unit is in view up to and with the margin around the canvas", () => {
  const narrow = { left: 1, right: 2, top: 3, bottom: 4 };
  const corners = [
    [-256, -128, undefined],
    [1056, 1000, undefined],
    [-1, -3, narrow],
    [802, 604, narrow],
  ] as const;
  for (const [x, y, margin] of corners) {
    const outward = Math.sign(x);
    const seen = [0, outward].map((beyond) => unitInView(x + beyond, y, 800, 600, margin));
    assert.deepEqual([...seen, unitInView(x, y + outward, 800, 600, margin)], [true, false, false]);
  }
});

test("the engine ranks the sprites that have a unit and a position", () => {
  const given: number[][] = [];
  const { engine } = fakeEngine({
    q9c_cru_frame_begin() {},
    q9c_cru_room_rect() {},
    q9c_cru_unit_at: (...unit) => (unit[3] > 40 ? -1 : given.push(unit) - 1),
    q9c_cru_frame_end() {},
    q9c_cru_rank: (slot) => 5 - slot,
    q9c_cru_a6180: (slot) => slot,
  });
  const sprites: OrderedSprite[] = [
    { u: [1, 7, 2], id: -1, wx: 10.25, wy: 20, px: 10.75 },
    { u: [4, 9, 0], id: 2, wx: 3, wy: 4.5, mode: 3 },
    { u: [1, 7, 2], id: 3, wx: 50, wy: 0 },
    { id: 4, wx: 1, wy: 1 },
  ];
  assert.equal(orderUnitSprites(fakeEngine({}).engine, sprites, []), false);
  assert.equal(orderUnitSprites(engine, sprites, null), true);
  assert.deepEqual(given, [
    [1, 0xffffffff, 7, 10, 20, 2, 0xc000, 0, 0, 0],
    [4, 2, 9, 3, 4, 3, 0, 0x8000, 0, 0],
  ]);
  assert.deepEqual(
    sprites.map(({ rank, floor }) => [rank, floor]),
    [
      [5, false],
      [4, true],
      [-1, false],
      [-1, false],
    ],
  );
});
