import assert from "node:assert/strict";
import { mock, test } from "node:test";
import { perfReport, perfReset, perfState } from "../../lib/frame-perf.ts";
import { canvasDocument, contextOf, pixelAt, testCanvas } from "../../lib/testing/canvas.ts";
import type { WorldSprite } from "./draw-order.ts";
import { type AfterFloors, createSessionTerrain } from "./session-terrain.ts";
import type { PlacedTile } from "./terrain-records.ts";
import { readerOfFiles, TEST_PALETTE, TEST_PL2, testLibrary, testLight, testTile } from "./testing/tiles.ts";
import { floorSubmissionVisible, floorSubmitFlags, viewportOf } from "./tile-placement.ts";

const [FLOOR, WALL, SHADOW, ROOF, CLIFF] = [0, 1, 13, 15, 16];
const BACKDROP = 7;
const over = [{ x: 0, y: -80 }];
/** On tile (0, 0), each of these covers the pixel that `red` reads. */
const LIBRARY = testLibrary(
  { orientation: FLOOR, colour: 100 },
  { orientation: WALL, colour: 220, blocks: over },
  { orientation: SHADOW, colour: 30, blocks: over },
  { orientation: ROOF, colour: 150, roofHeight: 96, blocks: [{ x: 0, y: 96 }] },
  { orientation: CLIFF, colour: 60, blocks: over },
  { orientation: 2, colour: 1, blocks: [] },
);

function scene(changed: Record<string, Uint8Array | undefined> = {}) {
  const read = readerOfFiles({ "pal.dat": TEST_PALETTE, "pal.pl2": TEST_PL2, a: LIBRARY, ...changed });
  const terrain = createSessionTerrain({ read, palettePath: "pal.dat", documentObject: canvasDocument });
  terrain.setBackdrop(0xff000000 + BACKDROP);
  const canvas = testCanvas(400, 300);
  const draw = (
    tiles: PlacedTile[],
    { player = { x: 0, y: 0 }, files = ["a"], sprites = [] as WorldSprite[], hook = (() => {}) as AfterFloors } = {},
  ) => terrain.draw(contextOf(canvas), { tiles, files, player, width: 400, height: 300, sprites, afterFloors: hook });
  return { terrain, canvas, draw, red: (x = 136, y = 137) => pixelAt(canvas, x, y)[0] };
}

const tilesOf = (...orientations: number[]) => orientations.map((orientation) => testTile({ orientation }));

test("cliffs lie under floors, shadows darken floors, and walls cover both, in any list order", () => {
  const { draw, red } = scene();
  const cases: [number[], number][] = [
    [[], BACKDROP],
    [[CLIFF], 60],
    [[FLOOR, CLIFF], 100],
    [[SHADOW, FLOOR], 100 - 30],
    [[WALL, SHADOW, FLOOR], 220],
  ];
  for (const [orientations, colour] of cases) {
    draw(tilesOf(...orientations));
    assert.equal(red(), colour, `${orientations}`);
  }
});

test("what the hook draws lies over the floors and under the shadows", () => {
  const { draw, red } = scene();
  draw(tilesOf(SHADOW, FLOOR), { hook: (ground, floors) => ground.words.fill(0xff000000 + 50 * floors.length) });
  assert.equal(red(), 50 - 30);
});

test("without a backdrop the canvas shows through the holes", () => {
  const { terrain, canvas, draw, red } = scene();
  contextOf(canvas).fillStyle = "#090000";
  contextOf(canvas).fillRect(0, 0, 400, 300);
  terrain.setBackdrop(null);
  draw(tilesOf(FLOOR));
  assert.deepEqual([red(), red(0, 0)], [100, 9]);
});

test("sprites are drawn cell by cell among the walls, dimmed by their light cell", () => {
  const { terrain, draw, red } = scene();
  terrain.setLightGrid(testLight((x) => (x === 3 ? 51 : x === 1 ? 255 : 0)));
  const seen: unknown[] = [];
  const sprite = (name: string, fields: Partial<WorldSprite>): WorldSprite => ({
    depth: 0,
    draw: (ctx) => seen.push([name, red() === BACKDROP ? "before" : "after", Math.round(ctx.globalAlpha * 255)]),
    ...fields,
  });
  const sprites = [
    sprite("nowhere", {}),
    sprite("next row", { wx: -20, wy: 5 }),
    sprite("second", { wx: 2.5, wy: 0, rank: 1 }),
    sprite("first", { wx: 1, wy: 4, rank: -1 }),
    sprite("row above", { wx: 1, wy: -1 }),
    sprite("corpse", { wx: 1, wy: 20, floor: true }),
  ];
  draw(tilesOf(WALL), { sprites });
  assert.deepEqual(seen, [
    ["corpse", "before", 255],
    ["row above", "before", 255],
    ["first", "after", 255],
    ["second", "after", 51],
    ["next row", "after", 0],
    ["nowhere", "after", 255],
  ]);
});

test("a roof is lit by the ambient alone, and lifts as a whole while the player is in its box", () => {
  const { terrain, draw, red } = scene();
  terrain.setLightGrid(testLight(() => 255, 80));
  const roofs = [0, 1].map((n) => testTile({ orientation: ROOF, worldX: n, worldY: n }));
  const shed = testTile({ orientation: ROOF, worldX: 3, worldY: 1 });
  const shown = (x: number, y: number) => draw([...roofs, shed], { player: { x, y } }).drawn;
  assert.deepEqual([shown(0, 0), shown(9.9, 0), shown(10, 0)], [1, 1, 3]);
  draw(roofs, { player: { x: -0.01, y: 0 } });
  assert.equal(red(), 150 + 10);
});

test("a wall that hides the player fades through the two alpha tables and comes back", (t) => {
  let now = 0;
  t.mock.method(performance, "now", () => now);
  const { terrain, draw, red } = scene();
  terrain.setLightGrid(testLight(() => 0));
  const steps: [number, boolean, number][] = [
    [0, true, 220],
    [250, true, 220 - 100],
    [500, true, 220 - 2 * 100],
    [600, false, 220 - 2 * 100],
    [1100, false, 220],
  ];
  for (const [time, hidesPlayer, colour] of steps) {
    now = time;
    draw([testTile(), testTile({ orientation: WALL, hidesPlayer })]);
    assert.equal(red(), colour, `at ${time}`);
  }
});

test("the frame-cost instrument gets one sum for all walls and sprites of a frame, and a count of the floors shaded", (t) => {
  let now = 0;
  t.mock.method(performance, "now", () => ++now);
  perfState.on = true;
  t.after(() => {
    perfState.on = false;
    perfReset();
  });
  const { terrain, draw } = scene();
  terrain.setLightGrid(testLight(() => 0));
  const sprite = { wx: 0, wy: 0, depth: 0, pass: "item", draw() {} };
  for (let frame = 0; frame < 2; frame++) draw(tilesOf(FLOOR, WALL, WALL), { sprites: [sprite, sprite, sprite] });
  const { passes } = perfReport();
  assert.deepEqual([passes["wall-blit"]?.n, passes.units?.n, passes["units-item"]?.n], [2, 2, 6]);
  assert.deepEqual([passes.units?.max, passes["terrain-fade"]?.max], [3, 2], "each timing takes one step of the clock");
  assert.equal(passes["lit-floor-miss"]?.n, 1, "the second frame finds the floor in the cache");
});

test("walls follow the light through many generations of the cache", () => {
  const { terrain, draw, red } = scene();
  for (let n = 0; n < 512; n++) {
    const [left, right] = [n % 32, (n >> 5) % 10];
    terrain.setLightGrid(testLight((_, y) => 8 * (y === 5 ? left : right)));
    draw(tilesOf(WALL));
    assert.equal(red(), 220 + left + ((right - left) >> 1));
  }
});

test("a missing or damaged library costs its own tiles, and is reported once", async () => {
  const { terrain, draw, red } = scene({ torn: LIBRARY.slice(0, 400) });
  const tiles = [
    testTile({ librarySlot: 1 }),
    testTile({ mainIndex: 5000 }),
    testTile({ orientation: 2, librarySlot: 2 }),
    testTile({ orientation: WALL, flags: 8 }),
    testTile({ orientation: WALL, pop: 1 }),
    testTile({ orientation: SHADOW, librarySlot: 2, flags: 8 }),
  ];
  await terrain.preload("torn");
  const { requested, missing, empty, searched, hidden, popHidden, drawn } = draw(tiles, {
    files: ["gone", "TORN", "a"],
  });
  assert.deepEqual([requested, missing, empty, searched, hidden, popHidden, drawn], [4, 1, 1, 1, 1, 1, 2]);
  assert.equal(red(), 100 - 30);
  assert.deepEqual(
    terrain.errors.map((error) => error.split(":")[0]),
    ["torn", "gone"],
  );
});

test("a damaged tile costs only itself, and is tried again after a while", (t) => {
  let now = 0;
  t.mock.method(performance, "now", () => now);
  const library = LIBRARY.slice();
  // The pixels of the cliff are the last but one.
  library.fill(255, -1200, -1160);
  const { terrain, draw, red } = scene({ a: library });
  const shown = (...orientations: number[]) => [draw(tilesOf(...orientations)).drawn, red(), terrain.errors.length];
  assert.deepEqual(shown(CLIFF), [0, BACKDROP, 1]);
  assert.deepEqual(shown(CLIFF, FLOOR), [1, 100, 1]);
  now = 5000;
  library.set(LIBRARY);
  assert.deepEqual(shown(CLIFF), [1, 60, 0]);
});

test("a frame doesn't wait for a library that is being preloaded, and doesn't read one that has been", async () => {
  const long = testLibrary(...Array.from({ length: 20 }, (_, n) => ({ orientation: FLOOR, colour: 10 + n })));
  const files = readerOfFiles({ "pal.dat": TEST_PALETTE, a: long, b: long, torn: long.slice(0, 400) });
  const read = mock.fn(files);
  const terrain = createSessionTerrain({ read, palettePath: "pal.dat", documentObject: canvasDocument });
  const canvas = testCanvas(400, 300);
  const view = { tiles: [testTile({ entry: 19 })], player: { x: 0, y: 0 }, width: 400, height: 300 };
  const redOf = (...files: string[]) => {
    terrain.draw(contextOf(canvas), { ...view, files });
    return pixelAt(canvas, 136, 137)[0];
  };
  const loading = Promise.all(["a", "b", "torn"].map(terrain.preload));
  assert.equal(redOf("torn", "a"), 29);
  await loading;
  read.mock.resetCalls();
  assert.deepEqual([redOf("b"), read.mock.callCount(), terrain.errors.length], [29, 0, 1]);
});

test("large libraries are kept for the last levels, and read again after a longer absence", () => {
  const large = new Uint8Array(30 * 1024 * 1024);
  large.set(LIBRARY);
  const read = mock.fn(readerOfFiles({ "pal.dat": TEST_PALETTE, a: large, b: large, c: large }));
  const terrain = createSessionTerrain({ read, palettePath: "pal.dat", documentObject: canvasDocument });
  const view = { tiles: tilesOf(FLOOR), player: { x: 0, y: 0 }, width: 400, height: 300 };
  for (const level of ["a", "b", "a", "c", "a", "b"]) {
    terrain.draw(contextOf(testCanvas(400, 300)), { ...view, files: [level] });
  }
  const libraries = read.mock.calls.map(({ arguments: [path] }) => path).filter((path) => path.length === 1);
  assert.deepEqual(libraries, ["a", "b", "c", "b"]);
});

test("without lighting tables the tiles are unlit and a shadow leaves 27 %", () => {
  const { terrain, draw, red } = scene({ "pal.pl2": TEST_PL2.slice(0, 210175) });
  terrain.setLightGrid(testLight(() => 80));
  draw(tilesOf(FLOOR, SHADOW));
  assert.equal(red(), 27);
});

test("a variant is chosen by the engine's entry, else by rarity, else counted from the end", () => {
  const variants = [1, 1, 2].map((rarity, n) => ({ orientation: FLOOR, rarity, colour: 10 + n }));
  const { draw, red } = scene({ b: testLibrary(...variants, { orientation: FLOOR, mainIndex: 1, colour: 99 }) });
  const cases: [Partial<PlacedTile>, number][] = [
    [{ frameIndex: 2, libraryIndex: 2 }, 12],
    [{ frameIndex: 1, libraryIndex: 0 }, 12],
    [{ frameIndex: 1, libraryIndex: 2 }, 10],
    [{ frameIndex: 1, libraryIndex: 9 }, 10],
    [{ frameIndex: 2, entry: 1 }, 11],
    [{ frameIndex: 2, entry: 3 }, 12],
  ];
  for (const [fields, colour] of cases) {
    const tiles = [testTile(fields)];
    draw(tiles);
    draw(tiles, { files: ["b"] });
    assert.equal(red(), colour, JSON.stringify(fields));
  }
});

test("a script can choose a tile's variant, for as long as its table is there", (t) => {
  const { draw, red } = scene({ a: testLibrary(...[10, 11].map((colour) => ({ orientation: FLOOR, colour }))) });
  const tiles = [testTile({ entry: 0 })];
  t.after(() => Reflect.deleteProperty(globalThis, "__q9VariantOverride"));
  const colours = [{ "0,0,0,0:0:0": 1 }, { "0,0,0,0:0:0": 2 }, { "5,0,0,0:0:0": 1 }, undefined].map((overrides) => {
    globalThis.__q9VariantOverride = overrides;
    draw(tiles);
    return red();
  });
  assert.deepEqual(colours, [11, 10, 10, 10]);
});

test("floors are culled by a half-open rectangle, by the gate, or by decisions made ahead", () => {
  const points = [
    [-80, -80],
    [-81, 0],
    [879, 559],
    [880, 0],
    [0, 560],
  ] as const;
  assert.deepEqual(
    points.map(([x, y]) => floorSubmissionVisible(x, y, 800, 600, null)),
    [true, false, true, false, false],
  );
  // The control panel of a small window is too low to hide the last floors, or has gaps.
  assert.equal(floorSubmissionVisible(320, 359, 640, 360, null), true);
  const { terrain, draw } = scene();
  const tiles = tilesOf(FLOOR, WALL);
  terrain.setFloorGate(() => 0);
  assert.equal(draw(tiles).floors, 0);
  terrain.setFloorFlags(floorSubmitFlags(tiles, viewportOf({ x: 0, y: 0 }, 400, 300), () => 1));
  assert.equal(draw(tiles).floors, 1);
});

test("the draw log names each tile's entry and anchor", (t) => {
  globalThis.__q9DrawList = [];
  t.after(() => {
    globalThis.__q9DrawList = null;
  });
  scene().draw([...tilesOf(SHADOW, FLOOR, 2), testTile({ orientation: WALL, hidesPlayer: true })]);
  assert.deepEqual(
    globalThis.__q9DrawList.map(({ op, path, x, y }) => `${op} ${path} at ${x},${y}`),
    [
      "wall a 2 0 0 at 120,210",
      "floor a 0 0 0 at 200,130",
      "shadowtile a 13 0 0 at 120,210",
      "roof a 1 0 0 at 120,210",
    ],
  );
});
