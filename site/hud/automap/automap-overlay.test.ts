import assert from "node:assert/strict";
import { test } from "node:test";
import { paint, picture } from "../../../sample/art/picture.ts";
import { sheet } from "../../../sample/writers/dc6.ts";
import { AUTOMAP_LAYOUT } from "../../engine/records/hud.ts";
import type { LevelRect } from "../../engine/records/terrain.ts";
import { fakeEngine } from "../../engine/testing/fake-engine.ts";
import { PL2_ALPHA, PL2_ALPHA_25, PL2_BYTES } from "../../formats/pl2.ts";
import { canvasDocument, contextOf, pixelAt, testCanvas } from "../../lib/testing/canvas.ts";
import { AUTOMAP_DEFAULTS, type AutomapSettings } from "../../panels/menu/menu-rows.ts";
import { readPlainArt } from "../../panels/testing/plain-art.ts";
import { createAutomapOverlay, type OpenView } from "./automap-overlay.ts";
import type { MapTile } from "./seen-tiles.ts";
import { automapMarkerInViewport, automapView, fullMapFadeDrawMode, nativeAutomapMode } from "./view.ts";

const [TOWN, FIELD, CAVE] = [1, 2, 3];
/** Each palette index is that grey, and each blend gives one grey whatever it is given. */
const GREY = { cell: 200, alpha25: 25, alpha50: 50, hero: 151, npc: 32 };
const text = (...lines: string[]) => new TextEncoder().encode(lines.join("\n").replaceAll("|", "\t"));
const CELLS = sheet([0, 1].map(() => paint(picture(2, 2), () => GREY.cell)));
const FILES: Readonly<Record<string, Uint8Array>> = {
  "automap.txt": text(
    "LevelName|TileName|Style|StartSequence|EndSequence|Cel1",
    ...["1 Town", "1 Wilderness", "1 Cave"].flatMap((name) => [`${name}|fl|0|-1|-1|0`, `${name}|fl|1|-1|-1|2`]),
  ),
  "levels.txt": text("Id|Layer", "1|0", "2|0", "3|1"),
  "objects.txt": text("Id|AutoMap", "9|1"),
  "maximap.dc6": CELLS,
  "maximaps.dc6": CELLS,
  "pal.dat": Uint8Array.from({ length: 768 }, (_, i) => i / 3),
  "pal.pl2": new Uint8Array(PL2_BYTES).fill(GREY.alpha25, PL2_ALPHA_25).fill(GREY.alpha50, PL2_ALPHA),
};
const readFile = (path: string) => FILES[path.split("\\").at(-1)!] ?? readPlainArt(path);

/** A row of rooms, each two tiles wide. */
const ROOMS = Array.from({ length: 20 }, (_, i) => ({ x: i * 10, y: 0, w: 10, h: 100 }));
const tile = (worldX: number, worldY = 0, rest: Partial<MapTile> = {}): MapTile => ({
  ...{ worldX, worldY, layer: 0, orientation: 0, mainIndex: 0, subIndex: 0, flags: 0 },
  ...rest,
});

function mapOf(level: number, read = readFile) {
  const source = {
    levelType: () => level,
    rooms: () => ROOMS as readonly LevelRect[],
    levelRect: () => ROOMS[0]!,
    pickedFile: () => null,
    seamEdges: (to: number) => [[to, 0, 5, 0]],
  };
  const overlay = createAutomapOverlay({ read, engine: fakeEngine({}).engine, documentObject: canvasDocument, source });
  function frame(
    tiles: MapTile[],
    {
      x = 0,
      settings = {} as Partial<AutomapSettings>,
      npcs = [] as OpenView["npcs"],
      font = null as OpenView["font"],
    } = {},
  ) {
    const canvas = testCanvas(800, 600);
    const ctx = contextOf(canvas);
    ctx.fillRect(0, 0, 800, 600);
    const player = { x, y: 0 };
    const objects = [{ classId: 9, mode: 0, x: 35, y: 0 }];
    const warps = [{ destinationLevel: CAVE }, { destinationLevel: CAVE }];
    const view = overlay.isOpen ? { camera: player, fadeTargetX: 400, npcs, font } : null;
    overlay.draw({ ctx, w: 800, h: 600 }, { act: 1, level, player, objects, warps }, tiles, view, {
      ...AUTOMAP_DEFAULTS,
      ...settings,
    });
    return (px: number, py: number) => pixelAt(canvas, px, py)[0];
  }
  return { source, overlay, frame, points: () => overlay.savedCells().map(({ x, y }) => [x, y]) };
}

test("the closed map records what comes on the screen in the rooms around the hero, and draws nothing", () => {
  const { overlay, frame, points } = mapOf(FIELD);
  const never = [tile(1, 0, { flags: 8 }), tile(1, 1, { seam: true }), tile(0, 1, { mainIndex: 1 })];
  // Of the tiles to the left, the fifth still shows its right half at the screen's edge, and the sixth nothing.
  const tiles = [tile(0), tile(0, 5), tile(0, 6), tile(3), tile(4), tile(0, 19), ...never];
  assert.equal(frame(tiles)(400, 263), 0);
  assert.deepEqual(points(), [
    [0, 0],
    [-40, 20],
    [24, 12],
  ]);
  assert.deepEqual([overlay.evidence.cells, overlay.evidence.unnamed], [3, 1]);
  assert.equal(overlay.savedCells(), overlay.savedCells(), "nothing was added, so nothing has to be written anew");
  frame(tiles, { x: 20 });
  assert.deepEqual(points(), [
    [0, 0],
    [-40, 20],
    [24, 12],
    [32, 16],
  ]);
  assert.equal(overlay.evidence.cells, 5, "the object is on the map, but not in the file");
});

test("a room that comes after the hero's is recorded too", () => {
  const { source, frame, points } = mapOf(FIELD);
  source.rooms = () => ROOMS.slice(0, 1);
  frame([tile(0)]);
  source.rooms = () => ROOMS;
  frame([tile(0), tile(3)]);
  assert.equal(points().length, 2);
});

test("a town is revealed whole on arrival, also when its rooms come one after another", () => {
  const { source, frame, points } = mapOf(TOWN);
  source.rooms = () => ROOMS.slice(0, 1);
  frame([tile(0)]);
  source.rooms = () => ROOMS;
  frame([tile(0), tile(39, 19)]);
  assert.deepEqual(points(), [
    [0, 0],
    [160, 232],
  ]);
});

test("cells are placed and blended by the settings and the level's type", () => {
  const cases = [
    [FIELD, {}, 400, 263, GREY.cell],
    [CAVE, {}, 400, 293, GREY.cell],
    [FIELD, { fade: "on" }, 400, 263, GREY.alpha25],
    [FIELD, { mode: "mini" }, 150, 175, GREY.alpha50],
    [FIELD, { mode: "mini", fade: "on" }, 150, 175, GREY.cell],
    [FIELD, { mode: "mini", left: "no" }, 683, 157, GREY.alpha50],
    [FIELD, { mode: "mini", center: "no" }, 400, 263, 0],
  ] as const;
  for (const [level, settings, x, y, grey] of cases) {
    const { overlay, frame } = mapOf(level);
    overlay.toggle();
    const at = frame([tile(0)], { settings });
    assert.deepEqual([at(x, y), at(x - 1, y), at(x, y - 1)], [grey, 0, 0], JSON.stringify(settings));
  }
});

test("townspeople in the viewport get a cross, and a name unless names are off", () => {
  const { overlay, frame } = mapOf(FIELD);
  overlay.toggle();
  const npcs = [
    { x: 50, y: 0, label: "Near" },
    { x: 500, y: 0, label: "Far" },
  ];
  const names = () => overlay.evidence.drawn?.markers.map(({ name }) => name);
  const at = frame([], { npcs });
  assert.deepEqual([at(408, 283), at(408, 285), at(488, 323)], [GREY.hero, 0, GREY.npc]);
  assert.deepEqual(names(), ["Near", ""]);
  frame([], { npcs, settings: { names: "no" } });
  assert.deepEqual(names(), ["", ""]);
});

test("saved cells replace found ones, roofs are saved as walls, and layers never reached are kept", () => {
  const { overlay, frame } = mapOf(FIELD);
  frame([tile(1), tile(0, 0, { layer: 2 }), tile(0, 0, { layer: 1 })]);
  const saved = [{ frame: 1, x: 8, y: 4, wall: false }];
  overlay.setSaved(
    new Map([
      [0, saved],
      [7, saved],
    ]),
  );
  assert.deepEqual(overlay.savedCells(), [
    { layer: 0, frame: 1, x: 8, y: 4, wall: 0 },
    { layer: 0, frame: 0, x: 0, y: 0, wall: 1 },
    { layer: 7, frame: 1, x: 8, y: 4, wall: 0 },
  ]);
});

test("the open map reports its border with each neighbouring level once", () => {
  const { overlay, frame } = mapOf(FIELD);
  overlay.toggle();
  frame([]);
  assert.deepEqual(overlay.evidence.seams, [{ destinationLevel: CAVE, edges: [[CAVE, 0, 5, 0]] }]);
});

test("without its font the map still marks the townspeople", () => {
  const { overlay, frame } = mapOf(TOWN, (path) => {
    if (path.includes("font6")) throw new Error(`no ${path}`);
    return readFile(path);
  });
  overlay.toggle();
  const pixel = frame([], { npcs: [{ x: 50, y: 0, label: "Smith" }] });
  assert.deepEqual([pixel(488, 323), pixel(408, 283)], [GREY.npc, GREY.hero]);

  const written: string[] = [];
  const font = {
    lineHeight: 10,
    measure: () => 40,
    drawAnchored: (_: unknown, name: string, _x: number, bottom: number) => written.push(`${name} ${bottom}`),
  } as never;
  const labels = ["Smith", "Warden", "Captain"];
  frame([], { npcs: labels.map((label, i) => ({ x: 50 + i, y: 0, label })), font });
  assert.deepEqual(
    written,
    ["Captain 317", "Warden 307", "Smith 297"],
    "the view's font stands in, and no name covers another",
  );
});

test("the mini map's cells reach as far as its markers, at every size", () => {
  const { engine } = fakeEngine({});
  const mini = { ...AUTOMAP_DEFAULTS, mode: "mini" } as const;
  assert.deepEqual(automapView(engine, 800, 600, 400, mini).clip, { left: 0, top: 75, right: 279, bottom: 300 });
  for (const [w, h] of [
    [640, 480],
    [1366, 768],
    [1920, 1080],
  ] as const) {
    const besidePanel = w / 4;
    const { clip, viewport, origin } = automapView(engine, w, h, besidePanel, mini);
    assert.ok(clip.right >= viewport.right && clip.bottom >= viewport.bottom && clip.top <= viewport.top, `${w}`);
    assert.ok(automapMarkerInViewport(origin, clip), `the hero at ${w}`);
    const centreOff = { ...mini, center: "no" } as const;
    assert.deepEqual(automapView(engine, w, h, w / 2, centreOff).origin, origin);
  }
});

test("the engine's other modes and anchors have a place too", () => {
  const { engine } = fakeEngine({});
  const view = (more: object) => automapView(engine, 800, 600, 400, { ...AUTOMAP_DEFAULTS, ...more });
  assert.deepEqual((["full", "mini", 0, 1, 2, 3] as const).map(nativeAutomapMode), [0, 1, 0, 1, 2, 0]);
  assert.deepEqual(view({ mode: 2 }), view({ mode: "full" }));
  assert.deepEqual(view({ mode: 1 }), view({ mode: "mini" }));
  const { viewport, clip, origin } = view({ mode: "mini", selector284: 2 });
  assert.deepEqual(viewport, { left: -8, top: 0, right: 266, bottom: 200 });
  assert.deepEqual(clip, { left: 0, top: -21, right: 279, bottom: 204 });
  assert.deepEqual(origin, { x: 150, y: 108 });
  assert.deepEqual(view({ mode: "mini", left: "no", selector284: 2 }), view({ mode: "mini", left: "no" }));
});

test("the fade weakens with the distance from the hero", () => {
  assert.deepEqual(
    [0, 60, 140, 141].map((dx) => fullMapFadeDrawMode(392 + dx, 274, 400, 600)),
    [0, 1, 2, 5],
  );
});

test("an engine's layout gives the viewport without centring and the scroll with it", () => {
  const fake = fakeEngine({
    q9_client_automap_layout: (_w, _h, _mode, _left, _selector, centre, out) =>
      fake.write(out, AUTOMAP_LAYOUT.bytes(centre ? { scrollX: 10, scrollY: 20 } : { right: 5, bottom: 6 })),
  });
  const { origin, viewport } = automapView(fake.engine, 800, 600, 400, { ...AUTOMAP_DEFAULTS, mode: "mini" });
  assert.deepEqual(
    [origin, viewport],
    [
      { x: 390, y: 272 },
      { left: 0, top: 0, right: 5, bottom: 6 },
    ],
  );
  assert.equal(fake.blocks.size, 0);
});
