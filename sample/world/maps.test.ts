import assert from "node:assert/strict";
import { test } from "node:test";
import { decodeDs1, decodeDs1Cell } from "../../site/formats/ds1.ts";
import { decodeDt1 } from "../../site/formats/dt1.ts";
import { makeChapters } from "../make.ts";

const SUBTILES = 5;
const EXIT = 5;
const START = 0;

const filesOf = async (chapter: string) => (await makeChapters(chapter)).flatMap(({ files }) => files);

/** Which subtiles of a map are free, by the flags of the tiles that its cells name. */
function freeGround(map: ReturnType<typeof decodeDs1>, library: Uint8Array) {
  const flags = new Map(
    decodeDt1(library).tiles.map((tile) => [
      `${tile.orientation}:${tile.mainIndex}:${tile.subIndex}`,
      tile.subtileFlags,
    ]),
  );
  const width = map.width * SUBTILES;
  const free = new Uint8Array(width * map.height * SUBTILES).fill(1);
  const layers = [
    ...map.floors.map((cells) => ({ cells, orientation: () => 0 })),
    ...map.walls.map((cells, n) => ({ cells, orientation: (i: number) => map.orientations[n]![i]! })),
  ];
  for (const { cells, orientation } of layers) {
    cells.forEach((raw, i) => {
      const cell = decodeDs1Cell(raw, orientation(i));
      if (cell.prop1 === 0) return;
      const name = `${cell.orientation}:${cell.mainIndex}:${cell.subIndex}`;
      assert.ok(flags.has(name), `a map names the tile ${name}, which its library lacks`);
      const corner = Math.floor(i / map.width) * SUBTILES * width + (i % map.width) * SUBTILES;
      flags.get(name)!.forEach((flag, n) => {
        if (flag & 1) free[corner + Math.floor(n / SUBTILES) * width + (n % SUBTILES)] = 0;
      });
    });
  }
  return { free, width };
}

/** All free subtiles that can be walked to from one. */
function reachable({ free, width }: ReturnType<typeof freeGround>, from: number): Uint8Array {
  const seen = new Uint8Array(free.length);
  const open = [from];
  for (let at = open.pop(); at !== undefined; at = open.pop()) {
    if (seen[at] || !free[at]) continue;
    seen[at] = 1;
    if (at % width > 0) open.push(at - 1);
    if (at % width < width - 1) open.push(at + 1);
    open.push(at - width, at + width);
  }
  return seen;
}

test("whatever stands on a map can be walked to, and no free ground is cut off", async () => {
  const maps = await filesOf("maps");
  const libraries = (await Promise.all(["tiles-town", "tiles-field", "tiles-crypt"].map(filesOf))).flat();
  for (const { path, bytes } of maps) {
    const map = decodeDs1(bytes);
    const library = libraries.find((file) => file.path === map.dependencies[0]);
    assert.ok(library, path);
    const ground = freeGround(map, library.bytes);
    const first = map.objects.find(({ type }) => type === START) ?? map.objects.find(({ type }) => type === EXIT)!;
    const near = (x: number, y: number) =>
      [-2, -1, 0, 1, 2].flatMap((dy) => [-2, -1, 0, 1, 2].map((dx) => (y + dy) * ground.width + x + dx));
    const start = near(first.x, first.y).find((at) => ground.free[at])!;
    const seen = reachable(ground, start);
    for (const { type, id, x, y } of map.objects) {
      assert.ok(
        near(x, y).some((at) => seen[at]),
        `${path}: nobody gets to ${type}:${id} at ${x}, ${y}`,
      );
    }
    assert.equal(
      ground.free.findIndex((free, at) => free === 1 && !seen[at]),
      -1,
      `${path} has an island`,
    );
  }
});
