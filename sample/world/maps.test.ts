import assert from "node:assert/strict";
import { test } from "node:test";
import { decodeDs1, decodeDs1Cell } from "../../site/formats/ds1.ts";
import { decodeDt1 } from "../../site/formats/dt1.ts";
import { FLOOR_DY } from "../../site/world/terrain/projection.ts";
import { WALL_DY } from "../../site/world/terrain/tile-placement.ts";
import { makeChapters } from "../make.ts";
import { LEVEL_TABLES, LEVELS } from "../tables/levels.ts";
import { GROUND, STANDS } from "./plan.ts";

const SUBTILES = 5;
const EXIT = 5;
const POST = 7;
const START = 0;
const ROOF = 15;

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

/** The map's free subtiles that the hero can get to, and where he comes from. */
function heroGround(map: ReturnType<typeof decodeDs1>, library: Uint8Array) {
  const ground = freeGround(map, library);
  const first = map.objects.find(({ type }) => type === START) ?? map.objects.find(({ type }) => type === EXIT)!;
  const near = (x: number, y: number) =>
    [-2, -1, 0, 1, 2].flatMap((dy) => [-2, -1, 0, 1, 2].map((dx) => (y + dy) * ground.width + x + dx));
  const start = near(first.x, first.y).find((at) => ground.free[at])!;
  return { ...ground, near, seen: reachable(ground, start) };
}

const maps = (await filesOf("maps")).map(({ path, bytes }) => ({ path, map: decodeDs1(bytes) }));
const libraries = (await Promise.all(["tiles-town", "tiles-field", "tiles-crypt", "tiles-haven"].map(filesOf))).flat();
const libraryOf = ({ dependencies }: ReturnType<typeof decodeDs1>) =>
  libraries.find(({ path }) => path === dependencies[0])!.bytes;

test("the table of levels has each map's size", () => {
  for (const { path, map } of maps) {
    const { Width, Height } = LEVELS.rows.find((row) => path.endsWith(String(row.Map)))!;
    assert.deepEqual([Width, Height].map(Number), [map.width, map.height], path);
  }
});

test("wherever the hero stands under the sky, the largest view is full of ground", () => {
  const outdoors = maps.filter(({ path }) => !path.includes("CRYPT"));
  const placed = outdoors.map(({ path, map }) => {
    const { X = 0, Y = 0 } = LEVELS.rows.find((row) => path.endsWith(String(row.Map)))!;
    return { map, left: Number(X), top: Number(Y) };
  });
  const isCovered = (x: number, y: number) =>
    placed.some(({ map, left, top }) => x >= left && y >= top && x < left + map.width && y < top + map.height);
  // Tiles are 160 pixels wide and 80 high, and a view is 1920 × 1080.
  const view = Array.from({ length: 27 * 27 }, (_, i) => [(i % 27) - 13, Math.floor(i / 27) - 13] as const).filter(
    ([dx, dy]) => Math.abs(dx - dy) * 80 <= 960 && Math.abs(dx + dy) * 40 <= 540,
  );
  for (const { map, left, top } of placed) {
    const { seen, width } = heroGround(map, libraryOf(map));
    const bare = new Set<string>();
    seen.forEach((isFree, at) => {
      if (!isFree) return;
      const [x, y] = [left + Math.floor((at % width) / SUBTILES), top + Math.floor(at / width / SUBTILES)];
      if (view.some(([dx, dy]) => !isCovered(x + dx, y + dy))) bare.add(`${x},${y}`);
    });
    assert.deepEqual([...bare], []);
  }
});

test("whatever stands on a map can be walked to, and no free ground is cut off", () => {
  for (const { path, map } of maps) {
    const { free, seen, near } = heroGround(map, libraryOf(map));
    for (const { type, id, x, y } of map.objects) {
      assert.ok(
        near(x, y).some((at) => seen[at]),
        `${path}: nobody gets to ${type}:${id} at ${x}, ${y}`,
      );
    }
    assert.equal(
      free.findIndex((isFree, at) => isFree === 1 && !seen[at]),
      -1,
      `${path} has an island`,
    );
  }
});

test("nobody gets behind a house, where he could not be seen", () => {
  const roofed = maps.filter(({ map }) => map.orientations.some((layer) => layer.includes(ROOF)));
  assert.equal(roofed.length, 2);
  for (const { path, map } of roofed) {
    const { seen, width } = heroGround(map, libraryOf(map));
    const isRoofed = (x: number, y: number) =>
      map.orientations.some((layer) => layer[Math.floor(y / SUBTILES) * map.width + Math.floor(x / SUBTILES)] === ROOF);
    const hidden = [...seen.keys()].filter((at) => {
      const [x, y] = [at % width, Math.floor(at / width)];
      return seen[at] && !isRoofed(x, y) && (isRoofed(x + SUBTILES, y) || isRoofed(x, y + SUBTILES));
    });
    assert.deepEqual(hidden, [], path);
  }
});

test("no way that looks open is shut where two whole tiles touch at a corner", () => {
  const tile = Array.from({ length: SUBTILES }, (_, i) => i + 1);
  for (const { path, map } of maps) {
    const { free, seen, width } = heroGround(map, libraryOf(map));
    const isShut = (at: number, step: number) => tile.every((n) => !free[at + n * step]);
    /** Past the corner a wall may stand on the first subtile. */
    const goesOn = (at: number, side: number) =>
      [1, 2].some((down) => [1, 2].some((across) => seen[at + down * width + across * side]));
    const shut = [...seen.keys()].filter(
      (at) => seen[at] && isShut(at, width) && [1, -1].some((side) => isShut(at, side) && goesOn(at, side)),
    );
    const places = shut.map((at) => `${(at % width) / SUBTILES}, ${Math.floor(at / width) / SUBTILES}`);
    assert.deepEqual(places, [], path);
  }
});

test("nobody stands behind scenery on its own tile, where he would be drawn in front of it", () => {
  const scenery = libraries
    .flatMap(({ bytes }) => decodeDt1(bytes).tiles)
    .filter(({ orientation }) => orientation >= 12);
  const line = Array.from({ length: SUBTILES }, (_, i) => i);
  for (const { orientation, mainIndex, subtileFlags } of scenery) {
    const isFree = (x: number, y: number) => !((subtileFlags[y * SUBTILES + x] ?? 0) & 1);
    const behind = line.some(
      (n) => (isFree(0, n) && line.some((x) => !isFree(x, n))) || (isFree(n, 0) && line.some((y) => !isFree(n, y))),
    );
    assert.ok(!behind, `${orientation}:${mainIndex}`);
  }
});

test("a hero two steps behind a wall of the crypt shows his head over it", () => {
  const PERSON = 77;
  const BEHIND = 24;
  const { bytes } = libraries.find(({ path }) => path.includes("CRYPT"))!;
  for (const { orientation, mainIndex, box, pixels } of decodeDt1(bytes).tiles) {
    if (orientation > POST || orientation === 0) continue;
    const empty = Math.floor(pixels.indices.findIndex((index) => index > 0) / box.width);
    const height = -(box.originY + empty + WALL_DY + FLOOR_DY);
    assert.ok(height <= BEHIND + PERSON - 10, `${orientation}:${mainIndex} is ${height} pixels high`);
  }
});

test("no post of a wall is drawn on the tree that stands before it", () => {
  for (const { path, map } of maps) {
    const layerOf = (wanted: number, tile: number) =>
      map.walls.findIndex((cells, n) => {
        const { prop1, orientation } = decodeDs1Cell(cells[tile]!, map.orientations[n]![tile]!);
        return prop1 !== 0 && orientation === wanted;
      });
    const trees = [...map.floors[0]!.keys()].filter((tile) => layerOf(STANDS.tree[0], tile) >= 0);
    const pierced = trees.filter((tile) => layerOf(POST, tile) > layerOf(STANDS.tree[0], tile));
    assert.deepEqual(pierced, [], path);
  }
});

test("something stands between the ground that can be walked on and the wild, which looks much like it", () => {
  for (const { path, map } of maps) {
    const { seen, width } = heroGround(map, libraryOf(map));
    const open = new Set<number>();
    seen.forEach((isSeen, at) => {
      if (isSeen) open.add(Math.floor(at / width / SUBTILES) * map.width + Math.floor((at % width) / SUBTILES));
    });
    const isBare = (tile: number) =>
      map.walls.every((cells, n) => {
        const { prop1, orientation } = decodeDs1Cell(cells[tile]!, map.orientations[n]![tile]!);
        return prop1 === 0 || orientation === STANDS.litter[0] || orientation === ROOF;
      });
    const bare = [...map.floors[0]!.keys()].filter((tile) => {
      const isWild = decodeDs1Cell(map.floors[0]![tile]!).mainIndex === GROUND.wild && !open.has(tile);
      const beside = [tile - 1, tile + 1, tile - map.width, tile + map.width].filter(
        (near) => open.has(near) && Math.abs((near % map.width) - (tile % map.width)) < 2,
      );
      return isWild && isBare(tile) && beside.some(isBare);
    });
    assert.deepEqual(bare, [], path);
  }
});

test("under the sky, steps sound hard where most ways lead over stone and wood", () => {
  const environments = LEVEL_TABLES.find(({ name }) => name === "SoundEnviron")!.rows;
  const HARD: readonly number[] = [GROUND.path, GROUND.boards, GROUND.bridge, GROUND.paving];
  const [STONE, WOOD] = [4, 5];
  for (const { path, map } of maps.filter(({ path }) => !path.includes("CRYPT"))) {
    const { seen, width } = heroGround(map, libraryOf(map));
    const ways = [...seen.keys()].filter((at) => seen[at]);
    const hard = ways.filter((at) => {
      const tile = Math.floor(at / width / SUBTILES) * map.width + Math.floor((at % width) / SUBTILES);
      return HARD.includes(decodeDs1Cell(map.floors[0]![tile]!).mainIndex);
    });
    const { SoundEnv } = LEVELS.rows.find((row) => path.endsWith(String(row.Map)))!;
    const material = Number(environments.find(({ Index }) => Index === SoundEnv)!["Material 1"]);
    assert.equal([STONE, WOOD].includes(material), hard.length > ways.length / 2, path);
  }
});
