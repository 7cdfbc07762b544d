import assert from "node:assert/strict";
import { afterEach, test } from "node:test";
import type { Dc6Frame } from "../formats/dc6.ts";
import { diffDrawLists, parseDrawListVector } from "./draw-comparison.ts";
import { type DrawRecord, drawPath, fnv1a, recordDc6, recordDcc, recordPrim } from "./drawlist.ts";

const frame = { width: 12, height: 30, offsetX: -2, offsetY: -5, encoded: new TextEncoder().encode("foobar") };
const record = (path: string, left: number, top: number) => recordDc6(path, 3, frame as unknown as Dc6Frame, left, top);
const title = "data\\global\\ui\\FrontEnd\\gameselectscreenEXP.dc6";

afterEach(() => {
  globalThis.__q9DrawList = null;
});

test("records name the frame and its anchor, and are kept only while the log is on", () => {
  const expected = {
    op: "cel",
    path: "global\\ui\\frontend\\gameselectscreenexp",
    frame: 3,
    x: 12,
    y: 54,
    mode: 5,
    extra: 0,
    w: 12,
    h: 30,
    hash: 0xbf9cf968,
  };
  assert.deepEqual(record(title, 10, 20), expected);
  const log: DrawRecord[] = [];
  globalThis.__q9DrawList = log;
  record(title, 10, 20);
  recordDcc("data/global/chars/BA/LG/BALGlitTNhth.dcc", 7, 1.5, -1.5);
  recordPrim("box", 0, 1, 800, 600, 9, 127);
  assert.equal(recordDc6(title, 0, null, 0, 0), null);
  assert.deepEqual(log, [
    expected,
    { op: "cel", path: "dcc:chars\\ba\\lg\\balglittnhth", frame: 7, x: 2, y: -1, mode: 5, hash: 0 },
    { op: "box", path: "0,1,800,600", frame: 9, x: 0, y: 1, mode: 127, hash: 0 },
  ]);
});

test("a path has one name however it is spelled, and the hash is the known one", () => {
  assert.equal(drawPath("DATA/Global/UI/x.DC6"), drawPath("data\\global\\ui\\x.dc6"));
  assert.equal(drawPath("local\\data\\x.dcc"), "local\\data\\x");
  assert.equal(fnv1a(new Uint8Array()), 0x811c9dc5);
});

test("a capture is read line by line", () => {
  const capture = [
    "# the title",
    "",
    "celcolor data\\A.dc6 hash=ffffffff frame=2 dir=0 x=-4 y=7 mode=4 extra=4 w=3 h=2",
    "cel ? frame=0 x=1 y=2 mode=5 hash=zz",
    "box 010 0 800 600 color=0 mode=127",
    "clear 0",
  ].join("\n");
  assert.deepEqual(parseDrawListVector(capture), [
    { op: "celcolor", path: "a", frame: 2, x: -4, y: 7, mode: 4, extra: 4, w: 3, h: 2, hash: 0xffffffff },
    { op: "cel", path: "?", frame: 0, x: 1, y: 2, mode: 5, extra: 0, w: 0, h: 0, hash: 0 },
    { op: "box", path: "10,0,800,600", frame: 0, x: 10, y: 0, mode: 127, hash: 0 },
    { op: "clear", raw: "clear 0" },
  ]);
});

const draw = (path: string, x: number, y: number, more: Partial<DrawRecord> = {}): DrawRecord => ({
  op: "celcolor",
  path,
  frame: 0,
  x,
  y,
  mode: 5,
  hash: 1,
  ...more,
});

test("logs are compared draw by draw", () => {
  const [a, b, c] = [draw("a", 0, 0), draw("b", 5, 10), draw("c", 9, 9)];
  const differences = (...args: Parameters<typeof diffDrawLists>) =>
    diffDrawLists(...args).differing.map(({ draw, diff }) => `${draw}: ${diff}`);

  const same = diffDrawLists([a, b, c], [a, b, c]);
  assert.deepEqual([same.paired, same.identical, same.diffs], [3, 3, 0]);
  const shorter = diffDrawLists([a, b, c], [a, c]);
  assert.deepEqual([shorter.missing, shorter.extra, shorter.diffs], [[b], [], 1]);
  assert.deepEqual(diffDrawLists([a], [a, c]).extra, [c]);

  assert.deepEqual(differences([a, b], [b, a]), ["celcolor a 0 1: out of call order"]);
  const moved = draw("b", 5, 7, { mode: 4, extra: 4 });
  assert.deepEqual(differences([b], [moved]), ["celcolor b 0 1: at 5,7 not 5,10 (+0,-3), mode 4 not 5"]);
  const shifted = draw("b", 5, 10, { extra: 4 });
  assert.deepEqual(differences([b], [shifted], { colour: ({ path }) => path === "b" }), [
    "celcolor b 0 1: colour 4 not 0",
  ]);
  assert.deepEqual(differences([b], [shifted]), []);

  // Of two equal draws out of order, the nearer one is the partner.
  const far = draw("a", 90, 0);
  assert.deepEqual(diffDrawLists([a, b, c], [b, c, far, a]).extra, [far]);
});
