import assert from "node:assert/strict";
import { test } from "node:test";
import { canvasDocument, contextOf, pixelAt, testCanvas } from "../lib/testing/canvas.ts";
import { until } from "../lib/testing/until.ts";
import {
  deriveWideBg,
  drawBg,
  forgetOtherPaintings,
  loadWideBackgrounds,
  present,
  setWideBgEntry,
  wideBg,
  widebgReady,
} from "./widebg.ts";

Object.assign(globalThis, { document: canvasDocument });

const BLUE = [0, 0, 255, 255];
const GREEN = [0, 255, 0, 255];
const RED = [255, 0, 0, 255];
const CLEAR = [0, 0, 0, 0];

function filled(width: number, height: number, colour: readonly number[]): HTMLCanvasElement {
  const canvas = testCanvas(width, height);
  const context = contextOf(canvas);
  context.fillStyle = `rgb(${colour.slice(0, 3)})`;
  context.fillRect(0, 0, width, height);
  return canvas;
}

/** Twice as wide as the frame, which lies in its middle. */
const place = { w: 1600, h: 600, s: 1, ox: 400, oy: 0 };

test("a painting fills the sides, and what the screen drew stays in its place", () => {
  const path = "data\\global\\ui\\FrontEnd\\TitleEXP.DC6";
  setWideBgEntry("titleexp", { ...place, img: filled(1600, 600, BLUE) });
  const scene = testCanvas(800, 600);
  drawBg(contextOf(scene), path, filled(800, 600, GREEN));
  contextOf(scene).drawImage(filled(10, 10, RED), 100, 100);

  const shown = (height: number, oy: number) => {
    const out = testCanvas(1600, height);
    present(contextOf(out), scene, { scale: 1, ox: 400, oy }, path);
    return [0, oy, oy + 105].map((y) => pixelAt(out, 505, y));
  };
  // A small gap is filled with the painting's edge, a wide one stays empty.
  assert.deepEqual(shown(620, 10), [BLUE, BLUE, RED]);
  assert.deepEqual(shown(700, 50), [CLEAR, BLUE, RED]);
});

test("a shrunken screen keeps its thin strokes, and a grown one its sharp pixels", () => {
  const scene = testCanvas(800, 600);
  const strokes = contextOf(scene);
  strokes.fillStyle = "#fff";
  for (let y = 0; y < 600; y += 2) strokes.fillRect(0, y, 800, 1);
  const shades = (scale: number, rows: number) => {
    const out = testCanvas(800 * scale, 600 * scale);
    present(contextOf(out), scene, { scale, ox: 0, oy: 0 }, "none");
    return Array.from({ length: rows }, (_, y) => pixelAt(out, 10, y)[3]);
  };
  assert.ok(shades(0.5, 100).every((alpha = 0) => alpha > 60 && alpha < 200));
  assert.deepEqual(shades(2, 4), [255, 255, 0, 0]);
});

test("a background without a painting takes another's sides, once that has arrived", () => {
  const path = "data\\global\\ui\\BIGMENU\\WaitingRoomBkgd.dc6";
  const own = filled(800, 600, GREEN);
  deriveWideBg(path, "ui\\lobby.dc6", own, { documentObject: canvasDocument });
  assert.equal(wideBg(path), null);
  const scene = testCanvas(800, 600);
  drawBg(contextOf(scene), path, own);
  assert.deepEqual(pixelAt(scene, 5, 5), GREEN);

  setWideBgEntry("lobby", { ...place, img: filled(1600, 600, BLUE) });
  const { img, ...where } = wideBg(path)!;
  assert.deepEqual(where, place);
  assert.deepEqual(
    [399, 400, 1199, 1200].map((x) => pixelAt(img as HTMLCanvasElement, x, 300)),
    [BLUE, GREEN, GREEN, BLUE],
  );
  assert.equal(wideBg("waitingroombkgd.dc6")?.img, img);

  const show = (name: string) => present(contextOf(scene), own, { scale: 1, ox: 0, oy: 0 }, name);
  show(path);
  forgetOtherPaintings();
  assert.equal(wideBg(path)!.img, img, "a game leaves it to the screen that it returns to");
  show("lobby.dc6");
  forgetOtherPaintings();
  const anew = wideBg(path)!.img as HTMLCanvasElement;
  assert.notEqual(anew, img);
  assert.deepEqual(pixelAt(anew, 400, 300), GREEN);
});

test("at 800 × 600 too, rows that the painting doesn't reach are filled with its edge", () => {
  setWideBgEntry("short", { ...place, h: 596, oy: -2, img: filled(1600, 596, BLUE) });
  const [scene, out] = [testCanvas(800, 600), testCanvas(800, 600)];
  drawBg(contextOf(scene), "short.dc6", filled(800, 600, GREEN));
  present(contextOf(out), scene, { scale: 1, ox: 0, oy: 0 }, "short.dc6");
  const shown = () => [0, 300, 599].map((y) => pixelAt(out, 400, y));
  assert.deepEqual(shown(), [BLUE, BLUE, BLUE]);

  const shade = contextOf(scene);
  shade.fillStyle = "rgba(0, 0, 0, 0.5)";
  shade.fillRect(0, 0, 800, 600);
  present(contextOf(out), scene, { scale: 1, ox: 0, oy: 0 }, "short.dc6");
  assert.deepEqual(new Set(shown().map(String)).size, 1, "a question darkens them like the rest");
});

test("a painting that the network has dropped is asked for again, and the others don't wait for it", async (t) => {
  let now = 0;
  t.mock.method(performance, "now", () => now);
  const asked: string[] = [];
  const lost = ["widebg/manifest.json", "widebg/first.jpg"];
  t.mock.method(globalThis, "fetch", async (url: string) => {
    asked.push(url);
    if (lost.includes(url)) throw new TypeError("Failed to fetch");
    const manifest = { first: { ...place, file: "first.jpg" }, second: { ...place, file: "second.jpg" } };
    return new Response(url.endsWith(".json") ? JSON.stringify(manifest) : "");
  });
  class FakeImage {
    set onload(resolve: () => void) {
      resolve();
    }
  }
  Object.assign(globalThis, { Image: FakeImage });
  const out = contextOf(testCanvas(800, 600));
  const arrived = () => {
    present(out, testCanvas(800, 600), { scale: 1, ox: 0, oy: 0 }, "none");
    return ["first.dc6", "second.dc6"].map((path) => wideBg(path) !== null);
  };

  void loadWideBackgrounds();
  await widebgReady;
  assert.deepEqual([arrived(), asked.length], [[false, false], 1]);
  for (let retry = 0; retry < 60; retry++) await loadWideBackgrounds();
  asked.splice(1);
  for (const painting of [false, true]) {
    lost.shift();
    now += 5000;
    await until("the second painting has arrived", () => arrived()[1] && arrived()[0] === painting);
  }
  assert.deepEqual(asked.slice(1), [
    "widebg/manifest.json",
    "widebg/first.jpg",
    "widebg/second.jpg",
    "widebg/manifest.json",
    "widebg/first.jpg",
  ]);
});

test("a list or a painting that the host lacks, or has damaged, is not asked for again", async (t) => {
  let now = 0;
  t.mock.method(performance, "now", () => now);
  class DamagedImage {
    set onerror(reject: () => void) {
      reject();
    }
  }
  Object.assign(globalThis, { Image: DamagedImage });
  const served: Record<string, string> = {};
  let asked = 0;
  t.mock.method(globalThis, "fetch", async (url: string) => {
    asked++;
    return new Response(served[url] ?? "Not found", { status: url in served ? 200 : 404 });
  });
  const askedAfter = async (load: Promise<void>) => {
    await load;
    now += 5000;
    present(contextOf(testCanvas(800, 600)), testCanvas(800, 600), { scale: 1, ox: 0, oy: 0 }, "none");
    return asked;
  };
  assert.equal(await askedAfter(loadWideBackgrounds()), 1);
  served["widebg/manifest.json"] = "<!doctype html>";
  assert.equal(await askedAfter(loadWideBackgrounds()), 2);
  served["widebg/manifest.json"] = JSON.stringify({ third: { ...place, file: "third.jpg" } });
  assert.equal(await askedAfter(loadWideBackgrounds()), 4);
  served["widebg/third.jpg"] = "";
  assert.equal(await askedAfter(loadWideBackgrounds()), 6);
});
