import assert from "node:assert/strict";
import { test } from "node:test";
import { decodeDt1 } from "../../formats/dt1.ts";
import { litFloorPixels } from "./floor-lighting.ts";
import { unitLightAlpha } from "./light-map.ts";
import { wallLightCells } from "./native-wall-light.ts";
import { createShading } from "./terrain-colours.ts";
import { TEST_PL2, testLibrary, testLight } from "./testing/tiles.ts";
import { newFade, stepFade } from "./wall-fade.ts";
import { bandLevels, litWall } from "./wall-lighting.ts";

const shading = createShading(TEST_PL2);
const { tiles } = decodeDt1(
  testLibrary(
    { orientation: 0, colour: 100 },
    { orientation: 1, colour: 100, blocks: [-32, 128, 160].map((x) => ({ x, y: 0 })) },
  ),
);

/** Returns the light level of each canvas pixel under a floor of one block. */
function floorLevels(intensity: (x: number, y: number) => number, tileX = 0, tileY = 0) {
  const target = { width: 32, height: 15, words: new Uint32Array(32 * 15) };
  litFloorPixels(target, { dt1Tile: tiles[0]!, x: tileX, y: tileY }, testLight(intensity).grid(0, 0), shading);
  return (x: number, y: number) => (target.words[y * 32 + x]! & 255) - 100;
}

test("a floor block is lit evenly until its corners differ by 10", () => {
  assert.equal(floorLevels((x, y) => (x === 0 && y === 1 ? 88 : 79))(16, 14), 9);
  assert.equal(floorLevels((x, y) => (x === 0 && y === 1 ? 89 : 79))(16, 14), 10);
});

test("a floor's ramp runs between its edges, and starts anew where the canvas cuts it", () => {
  const across = (x: number) => (x > 0 ? 248 : 0);
  const down = (_: number, y: number) => (y > 0 ? 248 : 0);
  // The left edge runs from 0 to 124 and the right one from 124 to 186: levels 6 and 18 on the middle row.
  assert.deepEqual(
    [0, 16, 31].map((x) => floorLevels(across)(x, 7)),
    [6, 12, 17],
  );
  assert.equal(floorLevels(across, -16, 0)(0, 7), 6);
  assert.equal(floorLevels(down, 0, -7)(16, 0), floorLevels(down)(16, 0));
  assert.equal(floorLevels(across)(0, 0), -100, "outside the diamond");
});

test("a wall's bands are even up to a difference of 3, unless it fades; outer blocks use the outer bands", () => {
  const wall = tiles[1]!;
  assert.deepEqual(bandLevels(wall, [7, 10, 0, 0, 7, 11], false), [0, 0, 0, 0, 0, 0, 0, 0, 0, 1]);
  assert.deepEqual(bandLevels(wall, [7, 10, 0, 0, 7, 11], true).slice(0, 2), [0, 1]);
  const { indices } = litWall(wall, bandLevels(wall, [0, 248, 0, 0, 160, 80], false), shading);
  assert.deepEqual(
    [0, 31, 160, 191, 192].map((x) => indices[x]! - 100),
    [0, 30, 20, 10, 20],
  );
});

test("a wall's light cells follow its direction, or else its orientation", () => {
  const cases: [direction: number, orientation: number, hidden: boolean, cells: string][] = [
    [2, 1, false, "-5,2 -3,2 -1,2 1,2 3,2 5,2"],
    [7, 1, true, "-5,-2 -3,-2 -1,-2 1,-2 3,-2 5,-2"],
    [3, 1, true, "-2,5 -2,3 -2,-2 -2,-2 3,-2 5,-2"],
    [5, 1, true, "0,0 0,0 0,0 0,0 0,0 0,0"],
    [0, 7, true, "-5,2 -3,2 -1,2 2,-1 2,-3 2,-5"],
    [10, 16, false, "2,5 2,3 2,1 2,-1 2,-3 2,-5"],
    [2.5, 18, false, "2,5 2,3 2,2 2,2 3,2 5,2"],
  ];
  for (const [direction, orientation, hidden, cells] of cases) {
    assert.equal(wallLightCells({ direction }, orientation, hidden).join(" "), cells);
  }
});

test("a fade takes half a second, and turns back from where it is", () => {
  const run = (...steps: [boolean, number][]) => {
    const fade = newFade();
    return steps.map(([hide, now]) => stepFade(fade, hide, now));
  };
  assert.deepEqual(
    run([true, 0], [true, 100], [true, 499], [true, 500], [false, 1000], [false, 1250], [false, 1500]),
    [255, 230, 129, 128, 128, 191, 255],
  );
  assert.deepEqual(run([true, 0], [true, 200], [false, 200], [false, 300], [false, 397]), [255, 205, 204, 230, 255]);
});

test("a unit's opacity is its cell's whole intensity", () => {
  assert.deepEqual([300, -5, 127.9, Number.NaN].map(unitLightAlpha), [1, 0, 127 / 255, 0]);
});
