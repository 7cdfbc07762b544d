/** The wire, the host and the worker's core together, with the test carrying their messages. */
import assert from "node:assert/strict";
import { beforeEach, test } from "node:test";
import { actPalettePath, pl2PathOf } from "../../drawing/act-palette.ts";
import { type DrawRecord, recordSprite } from "../../drawing/drawlist.ts";
import { canvasDocument, contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import { readerOfFiles, TEST_PALETTE, TEST_PL2, testLibrary, testTile } from "../../world/terrain/testing/tiles.ts";
import type { RenderMode } from "../state/render-wire.ts";
import { DRAW_PASSES, unitsDraw } from "./draw-passes.ts";
import { type FrameContent, packFrame } from "./frame-pack.ts";
import type { FrameMeta, FromWorker, ToWorker } from "./messages.ts";
import type { HostOptions } from "./render-host.ts";
import { createRenderWire } from "./render-wire.ts";
import { type CoreOptions, createRenderWorkerCore } from "./worker-core.ts";

const PALETTE = actPalettePath(1);
const FILES = {
  "floor.dt1": testLibrary({ orientation: 0, colour: 40 }),
  [PALETTE]: TEST_PALETTE,
  [pl2PathOf(PALETTE)]: TEST_PL2,
};
const WORLD: FrameContent = {
  tiles: [testTile()],
  files: ["floor.dt1", "absent.dt1"],
  units: [],
  lightmap: null,
  objects: [],
};
const META: FrameMeta = {
  ...{ playerId: 1, act: 1, tick: 0, width: 200, height: 200, player: { x: 0, y: 0 }, viewCX: 100 },
  ...{ heroFx: [], items: [], hover: null, speechIds: [], order: [], floorVisible: null, missileCels: new Map() },
  palettePath: PALETTE,
  localPlayer: { source: "engine", x: 0, y: 0, renderState: null } as never,
  weather: { rain: -1, ticks: 0, nearFeed: null, drops: null },
  hud: { panel: null, belt: null },
};

beforeEach(() => {
  Object.assign(globalThis, { window: { __q9: {} }, __q9DrawList: undefined });
});

function setUp(mode: RenderMode, passes: CoreOptions["passes"] = DRAW_PASSES, canvasFields = {}) {
  const page = { layers: 0, terminated: false, reads: [] as string[], hasWorld: true, world: WORLD, meta: META };
  const layer = { style: {}, transferControlToOffscreen: testCanvas, remove: () => page.layers-- };
  const canvas = {
    ...{ ...layer, width: 200, height: 200, style: { position: "" }, parentElement: {} },
    ...{ ownerDocument: { createElement: () => layer }, before: () => page.layers++, ...canvasFields },
  } as unknown as HTMLCanvasElement;
  const queue: ToWorker[] = [];
  const worker = {
    postMessage: (message: ToWorker) => queue.push(message),
    terminate: () => Object.assign(page, { terminated: true }),
  } as unknown as HostOptions["worker"];
  const post = (data: FromWorker) => worker.onmessage?.call(worker as Worker, { data } as MessageEvent);
  const core = createRenderWorkerCore({ documentObject: canvasDocument, passes, post });
  const wire = createRenderWire({
    mode,
    canvas,
    read: (path) => readerOfFiles(FILES)(page.reads[page.reads.push(path) - 1]!),
    startWorker: () => worker,
    ready: () => page.hasWorld,
    pack: () => ({ ...packFrame(page.world), meta: page.meta }),
  });
  /** One frame of the page; returns whether the worker owned its world. */
  function frame(draw = () => {}): boolean {
    wire.begin();
    const { ownsWorld } = wire;
    draw();
    wire.end();
    return ownsWorld;
  }
  function runWorker(): void {
    while (queue.length > 0) core.handle(queue.shift()!);
  }
  function runFrames(count: number): void {
    for (let i = 0; i < count; i++) {
      frame();
      runWorker();
    }
  }
  return { page, canvas, wire, frame, runWorker, runFrames, stats: () => window.__q9RenderHost!.stats() };
}

const drawUnit = (x: number) => recordSprite({ op: "unit", path: "a", frame: 0, x, y: 0, mode: 5 });
const passThat = (draw: () => unknown) => [() => ({ draw: () => ({ ...(draw() as object) }), forgetFailures() {} })];

test("without shared memory the files arrive between frames, and a library that the archives lack leaves holes", () => {
  const { page, wire, frame, runFrames, stats } = setUp("w");
  runFrames(2);
  assert.deepEqual([frame(), stats().incomplete], [false, 1]);
  runFrames(4);
  assert.deepEqual([frame(), window.__q9?.renderMode, wire.evidence?.terrainStats?.drawn], [true, "w", 1]);
  assert.equal(page.reads.filter((path) => path === "absent.dt1").length, 1);
});

test("missiles and the hero's effects are drawn from the cel files that their own frame names", () => {
  const { page, runFrames } = setUp("w");
  runFrames(6);
  const missile = { id: 2, type: 3, classId: 9, preciseX: null, missile: { direction: 0, framePrecise: 0, trans: 0 } };
  page.world = { ...WORLD, units: [missile as never] };
  page.meta = {
    ...META,
    missileCels: new Map([[9, "spark"]]),
    localPlayer: { ...META.localPlayer, renderState: { playerClass: 0, mode: 1, act: 1 } as never },
    heroFx: [{ kind: "overlay", file: "glow", predraw: true, age: 0, trans: 3 } as never],
  };
  runFrames(1);
  assert.match(page.reads.join(), /missiles\\spark/i);
  assert.match(page.reads.join(), /overlays\\glow/i);
});

test("a script can have the tiles drawn alone, and the units without them", () => {
  const replies: FromWorker[] = [];
  const core = createRenderWorkerCore({
    documentObject: canvasDocument,
    passes: DRAW_PASSES,
    post: (message) => replies.push(message),
  });
  core.handle({ type: "init", width: 200, height: 200 });
  core.handle({ type: "files", files: [...Object.entries(FILES), ["absent.dt1", null]] });
  const packed = { ...packFrame(WORLD).terrain, meta: META };
  core.handle({ type: "frame", seq: 4, packed, wantList: false });
  const drawn = replies.flatMap((reply) => (reply.type === "drawlist" ? [reply.evidence?.terrainStats?.drawn] : []));
  assert.deepEqual(drawn, [1]);

  const reads: string[] = [];
  const read = (path: string) => {
    reads.push(path);
    return readerOfFiles(FILES)(path);
  };
  const missile = { id: 2, type: 3, classId: 9, preciseX: null, missile: { direction: 0, framePrecise: 0, trans: 0 } };
  const content = { ...WORLD, units: [{ ...missile, kind: "missile" } as never] };
  const meta = { ...META, missileCels: new Map([[9, "spark"]]) };
  unitsDraw(contextOf(testCanvas(200, 200)), content, meta, { read, documentObject: canvasDocument });
  assert.match(reads.join(), /missiles\\spark/i);
  assert.ok(!reads.includes("floor.dt1"));
});

test("a slow worker costs frames and builds no queue", () => {
  const { frame, runWorker, stats } = setUp("t", []);
  for (let i = 0; i < 5; i++) frame();
  assert.deepEqual([stats().inFlight, stats().pendingMain, stats().dropped], [3, 3, 1]);
  runWorker();
  frame();
  assert.deepEqual([stats().inFlight, stats().pendingMain, stats().dropped], [1, 1, 1]);
});

test("the selftest compares the world's draws alone, and keeps the first difference", () => {
  const passes = passThat(() => drawUnit(1));
  const { frame, runWorker, stats } = setUp("t", passes);
  frame();
  for (const x of [1, 2, 3]) {
    frame(() => {
      drawUnit(x);
      recordSprite({ op: "cel", path: "panel", frame: 0, x: 0, y: 0, mode: 5 });
    });
  }
  runWorker();
  const { matched, mismatched, firstMismatchSeq, firstDiff } = stats();
  assert.deepEqual([matched, mismatched, firstMismatchSeq, firstDiff?.diffs, frame()], [1, 2, 2, 1, false]);
});

test("a script's draw log gets the whole frame from the page; the wire's own is taken back after a frame that threw", () => {
  const { frame, runFrames } = setUp("w", []);
  runFrames(2);
  const list: DrawRecord[] = [];
  globalThis.__q9DrawList = list;
  assert.equal(frame(), false);
  assert.equal(globalThis.__q9DrawList, list);
  globalThis.__q9DrawList = null;
  assert.throws(() => frame(() => assert.fail()));
  assert.deepEqual([frame(), globalThis.__q9DrawList], [true, undefined]);
});

test("a new game isn't shown by the worker's last picture of the one before, however late that comes", () => {
  const { page, frame, runWorker, runFrames } = setUp("w", []);
  runFrames(2);
  assert.equal(frame(), true);
  page.hasWorld = false;
  frame();
  page.hasWorld = true;
  runWorker();
  assert.equal(frame(), false);
  runWorker();
  assert.equal(frame(), true);
});

test("the page takes the world back for good when the worker fails, or can't have a canvas", () => {
  let broken = false;
  const passes = passThat(() => broken && assert.fail("damaged"));
  const { page, canvas, frame, runFrames } = setUp("w", passes);
  runFrames(2);
  assert.deepEqual([frame(), page.layers, canvas.style.position], [true, 1, "relative"]);
  broken = true;
  runFrames(3);
  assert.deepEqual([frame(), page.layers, canvas.style.position, page.terminated], [false, 0, "", true]);
  assert.equal(window.__q9?.renderMode, "0:worker: damaged");

  setUp("w", [], { parentElement: null }).frame();
  assert.equal(window.__q9?.renderMode, "0:unsupported");
});

test("the core answers a message that it can't handle with an error", () => {
  const replies: FromWorker[] = [];
  const core = createRenderWorkerCore({ documentObject: canvasDocument, passes: [], post: (m) => replies.push(m) });
  const frame = { type: "frame", seq: 4 };
  const init = { type: "init", width: 1, height: 1 };
  for (const message of [null, { type: "x" }, frame, init, frame, { type: "close" }, frame]) {
    core.handle(message as ToWorker);
  }
  assert.deepEqual(
    replies.map((reply) => reply.type === "error" && [reply.seq, reply.message]),
    [
      [undefined, "bad message"],
      [undefined, "unknown message type x"],
      [4, "frame before init"],
      [4, "frame without packed buffer"],
      [4, "frame before init"],
    ],
  );
});

test("a worker that can't be started is reported, and the page keeps its world", () => {
  const before = () => assert.fail("no room for a layer");
  const { frame } = setUp("w", DRAW_PASSES, { before });
  assert.deepEqual([frame(), frame()], [false, false]);
  assert.match(window.__q9?.renderMode ?? "", /^0:start: .*no room for a layer/);
});
