/** Which palette, which offsets and which order each screen draws with, on art that tells them apart. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { paint, picture } from "../../sample/art/picture.ts";
import { sheet } from "../../sample/writers/dc6.ts";
import { writeFontTable } from "../../sample/writers/font-table.ts";
import type { DrawRecord } from "../drawing/drawlist.ts";
import { FRONTEND } from "../drawing/frontend-files.ts";
import { setWideBgEntry } from "../drawing/widebg.ts";
import { canvasDocument, contextOf, pixelAt, testCanvas } from "../lib/testing/canvas.ts";
import type { SkarServer } from "../online/skar-servers.ts";
import { createCreditsScreen } from "./credits-screen.ts";
import { createCinematicsScreen } from "./films/cinematics-screen.ts";
import { createSkarConnectingPopup } from "./online/skar-connecting.ts";
import { createOtherMultiplayerScreen } from "./other-multiplayer.ts";
import { createTitleScreen } from "./title-screen.ts";

const [W, H] = [800, 600];
/** Palette indices: of the logo, of all other art, and the result of every blend. */
const [LOGO, ART, BLENDED] = [10, 20, 30];
const [OFFSET_X, OFFSET_Y] = [3, 7];
/** Units is all reds and Sky all blues. */
const units = (index: number) => [index, 0, 0, 255];
const sky = (index: number) => [0, 0, index, 255];

const frames = (count: number, width: number, height: number, index = ART) =>
  sheet(Array.from({ length: count }, () => paint(picture(width, height, OFFSET_X, OFFSET_Y), () => index)));
const paletteOf = (colour: typeof sky) =>
  Uint8Array.from({ length: 768 }, (_, i) => colour(Math.floor(i / 3))[2 - (i % 3)]!);
const glyphs = Array.from({ length: 96 }, (_, i) => ({ code: 32 + i, advance: 10, height: 20, frame: 0 }));

const FILES: readonly (readonly [RegExp, Uint8Array])[] = [
  [/units.pal\.dat/i, paletteOf(units)],
  [/sky.pal\.dat/i, paletteOf(sky)],
  [/\.pl2$/, new Uint8Array(443_175).fill(BLENDED)],
  [/\.tbl$/, writeFontTable(10, 10, glyphs)],
  [/\.txt$/, new Uint8Array()],
  [/font/, frames(1, 10, 20)],
  [/logoBlack/, frames(2, 50, 50, LOGO)],
  [/logoFire/, frames(2, 1, 1)],
  [/WideButton/, frames(4, 136, 35)],
  [/./, frames(4, 128, 35)],
];

const source = {
  read: (path: string) => FILES.find(([pattern]) => pattern.test(path))![1],
  documentObject: canvasDocument,
  string: () => "",
  volume: 1,
  onExit() {},
};
const titleSource = { ...source, items: [{ label: "SINGLE PLAYER", action() {} }], skar: null, storage: null };

/** Draws one frame; returns its pixels, its draw log and what `draw` returned. */
function frameOf<T>(screen: { draw(out: CanvasRenderingContext2D, w: number, h: number, tick: number): T }) {
  const canvas = testCanvas(W, H);
  const log: DrawRecord[] = [];
  globalThis.__q9DrawList = log;
  const record = screen.draw(contextOf(canvas), W, H, 0);
  globalThis.__q9DrawList = null;
  return { log, record, pixel: (x: number, y: number) => pixelAt(canvas, x, y) };
}

test("labels and logo take the palette of their screen", () => {
  const title = frameOf(createTitleScreen(titleSource));
  const other = frameOf(createOtherMultiplayerScreen({ ...source, ip: "" }));
  assert.deepEqual(title.pixel(400, 310), units(BLENDED));
  assert.deepEqual(title.pixel(420, 100), units(LOGO));
  assert.deepEqual(other.pixel(400, 296), units(BLENDED));
  assert.deepEqual(other.pixel(420, 100), sky(LOGO));
  assert.deepEqual(frameOf(createCinematicsScreen(source)).pixel(400, 170), sky(BLENDED));
  assert.deepEqual(frameOf(createCreditsScreen(source)).pixel(97, 565), sky(BLENDED));
});

test("the film menu's cels take their x offset and not their y offset", () => {
  const { log } = frameOf(createCinematicsScreen(source));
  const places = (name: string) =>
    log.filter(({ path }) => path.includes(name)).map(({ x, y }) => [x + OFFSET_X, y + OFFSET_Y]);
  assert.deepEqual(places("cinematicsselection")[0], [240, 335]);
  assert.deepEqual(places("widebutton").slice(0, 3), [
    [265, 181],
    [401, 181],
    [265, 224],
  ]);
  assert.deepEqual(places("mediumbutton"), [[337, 488]]);
});

test("the title's buttons and its region dialog lie over the logo; OK reports the region", async () => {
  const servers = [{ region: "Ashport", host: "host", ws: "" }];
  const committed: SkarServer[] = [];
  const skar = Promise.resolve({ enabled: true, servers, error: "" });
  const screen = createTitleScreen({ ...titleSource, skar, onGateway: (server) => committed.push(server) });
  await skar;
  const overLogo = (log: readonly DrawRecord[], name: string) =>
    log.findIndex(({ path }) => path.includes(name)) > log.findLastIndex(({ path }) => path.includes("logo"));

  const menu = frameOf(screen);
  assert.ok(overLogo(menu.log, "button"));
  assert.deepEqual(menu.record, { phase: "menu", buttons: 1, hot: -1 });

  screen.click(...screen.targets(W, H).GATEWAY!, W, H);
  const dialog = frameOf(screen);
  assert.ok(overLogo(dialog.log, "gwlistbox"));
  assert.deepEqual([dialog.record.buttons, screen.hitTest(400, 310, W, H)], [0, -1]);
  assert.deepEqual(screen.evidence.gateway.dialog?.drawn.regions, [
    { text: "Ashport", x: 257, anchor: 360, colour: 0 },
  ]);
  screen.key("Enter");
  assert.deepEqual(committed, servers);
});

test("a popup over the title darkens the wide painting beside the scene as much as inside it", () => {
  Object.assign(globalThis, { document: canvasDocument });
  const w = 1200;
  const [painting, out] = [testCanvas(w, H), testCanvas(w, H)];
  Object.assign(contextOf(painting), { fillStyle: "#c8c8c8" }).fillRect(0, 0, w, H);
  setWideBgEntry(FRONTEND.background, { img: painting, w, h: H, s: 1, ox: 200, oy: 0 });
  const screen = createTitleScreen(titleSource);
  screen.setOverlay(createSkarConnectingPopup({ ...source, onCancel() {} }));
  screen.draw(contextOf(out), w, H, 0);
  const brightness = (x: number) => Math.round(pixelAt(out, x, 10)[0]! / 10);
  assert.deepEqual([10, 210].map(brightness), [10, 10]);
});

test("OTHER MULTIPLAYER leads to the TCP/IP options, and back out one screen at a time", () => {
  const events: string[] = [];
  const screen = createOtherMultiplayerScreen({
    ...source,
    ip: "10.0.0.1",
    onExit: () => events.push("exit"),
    onHost: () => events.push("host"),
    onJoin: (id) => events.push(id),
  });
  function drag(from: string, to = from): void {
    const at = screen.targets(W, H);
    screen.release(screen.press(...at[from]!, W, H)!, ...at[to]!, W, H);
  }
  drag("skar", "tcpip");
  assert.deepEqual([screen.sub, events], ["menu", []]);
  for (const id of ["skar", "tcpip", "host", "join"]) drag(id);
  assert.ok(
    frameOf(screen).log.some(({ path }) => path.includes("font42")),
    "the heading is drawn",
  );
  drag("cancel");
  assert.deepEqual([screen.sub, events], ["menu", ["skar", "host", "join"]]);
  screen.escape();
  assert.equal(events.at(-1), "exit");
});
