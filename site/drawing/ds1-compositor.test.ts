import assert from "node:assert/strict";
import { test } from "node:test";
import type { Picture } from "../../sample/art/picture.ts";
import { writeDs1 } from "../../sample/writers/ds1.ts";
import { type Tile, writeDt1 } from "../../sample/writers/dt1.ts";
import { canvasDocument, pixelAt } from "../lib/testing/canvas.ts";
import { createDs1Canvas, loadTownE1Composition, normalizeDt1Dependency, TOWN_E1_DS1 } from "./ds1-compositor.ts";

const FLOOR = 0;
const LEFT_WALL = 1;
const CORNER = 3;
const CORNER_REST = 4;
const MARKER = 10;

const solid = (colour: number, width: number, height: number): Picture => {
  const pixels = new Uint8Array(width * height).fill(colour);
  return { width, height, offsetX: 0, offsetY: height - 1, pixels, opaque: pixels };
};
const tile = (orientation: number, colour: number, rarity = 1): Tile => ({
  orientation,
  main: 1,
  sub: 2,
  direction: 0,
  rarity,
  picture: orientation === FLOOR ? solid(colour, 160, 80) : solid(colour, 32, 32),
});

/** Four floors, and walls everywhere but at the first cell, where only a marker stands. */
const cell = { main: 1, sub: 2 };
const map = writeDs1({
  width: 2,
  height: 2,
  act0: 0,
  objects: [],
  libraries: ["/Q9/data/town.tg1"],
  floors: [[cell, cell, cell, cell]],
  walls: [[MARKER, CORNER, LEFT_WALL, 7].map((orientation) => ({ ...cell, orientation }))],
  shadows: [undefined, undefined, undefined, undefined],
});
const tiles = [tile(FLOOR, 10, 0), tile(FLOOR, 11), tile(LEFT_WALL, 12), tile(CORNER, 13), tile(CORNER_REST, 14)];
const files = new Map([
  [TOWN_E1_DS1, map],
  ["data\\town.dt1", writeDt1(tiles)],
  ["data\\global\\palette\\ACT1\\pal.dat", Uint8Array.from({ length: 768 }, (_, i) => Math.floor(i / 3))],
]);
const composition = loadTownE1Composition((path) => files.get(path)!);

test("a map becomes floors and then walls from back to front", () => {
  const { plan } = composition;
  assert.deepEqual([plan.floorCount, plan.wallCount, plan.identityCount], [4, 3, 4]);
  // Of the two floor tiles the one of rarity 0 is never chosen.
  assert.deepEqual(
    plan.commands.map(({ x, y, tileIndex }) => [x, y, tileIndex]),
    [
      [0, 0, 1],
      [1, 0, 1],
      [0, 1, 1],
      [1, 1, 1],
      [1, 0, 3],
      [1, 0, 4],
      [0, 1, 2],
    ],
  );
});

test("the picture holds every tile at its cell's anchor", () => {
  const canvas = createDs1Canvas(composition, canvasDocument);
  const { q9OriginX, q9OriginY } = canvas;
  assert.deepEqual([canvas.width, canvas.height, q9OriginX, q9OriginY], [320, 159, 160, 0]);
  assert.equal(canvas.q9TileCacheSize, 4);
  assert.deepEqual(pixelAt(canvas, q9OriginX, 20), [11, 11, 11, 255]);
  assert.deepEqual(pixelAt(canvas, q9OriginX - 160 + 1, 41), [12, 12, 12, 255]);
  assert.deepEqual(pixelAt(canvas, 0, 0), [0, 0, 0, 0]);
});

test("library paths are stripped of the author's local folders", () => {
  const cases = {
    "C:/q9/data/Global/a.TG1": "data\\Global\\a.dt1",
    "\\q9\\data\\a.dt1": "data\\a.dt1",
    "data\\a.dt1": "data\\a.dt1",
  };
  for (const [path, expected] of Object.entries(cases)) assert.equal(normalizeDt1Dependency(path), expected);
});
