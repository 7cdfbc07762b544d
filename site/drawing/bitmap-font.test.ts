import assert from "node:assert/strict";
import { afterEach, test } from "node:test";
import type { Dc6Frame, Dc6Sprite } from "../formats/dc6.ts";
import { canvasDocument, contextOf, pixelAt, testCanvas } from "../lib/testing/canvas.ts";
import { createFont, type FontOptions, setTextWidthBackend } from "./bitmap-font.ts";
import type { DrawRecord } from "./drawlist.ts";

const frame = (height: number, offsetX = 0, offsetY = 0): Dc6Frame => ({
  flipped: 0,
  unknown: 0,
  nextBlock: 0,
  encoded: Uint8Array.of(height),
  width: 2,
  height,
  offsetX,
  offsetY,
  indices: new Uint8Array(2 * height).fill(1),
  opaque: new Uint8Array(2 * height).fill(255),
});
const dc6 = { frames: [frame(4), frame(6, 1, -2)] } as unknown as Dc6Sprite;

const character = (width: number, imageIndex: number) => ({ width, height: 9, imageIndex });
const chars = new Map([
  [10, character(50, 0)],
  ...[..."c0123456789:XY "].map((letter): [number, ReturnType<typeof character>] => [
    letter.charCodeAt(0),
    character(3, 0),
  ]),
  [0xff, character(11, 0)],
  [97, character(5, 0)],
  [98, character(7, 1)],
  [99, character(9, 77)],
]);
const palette = new Uint8Array(1024).fill(200);
const font = (options: Partial<FontOptions> = {}) =>
  createFont({
    dc6,
    tbl: { header: { height: 12, width: 9 }, chars },
    palette,
    documentObject: canvasDocument,
    ...options,
  });

afterEach(() => {
  setTextWidthBackend(null);
  globalThis.__q9DrawList = null;
});

test("a text is as wide as its advances; what has no glyph has no width", () => {
  const latin = font();
  assert.deepEqual([latin.lineHeight, latin.cellHeight], [12, 6]);
  assert.equal(latin.measure("ab\nab?\u{1f600}"), 24);
  assert.deepEqual([latin.glyph(98)?.advance, latin.glyph(99), latin.glyph(63)], [7, null, null]);
  assert.deepEqual([latin.advanceTable()[98], latin.advanceTable()[99]], [7, 0]);
  assert.equal(latin.advanceTable(), latin.advanceTable());
});

/** Adds up as the engine does: it knows the codes 0 to 6, and only before the text's last characters. */
function engineWidth(advances: Uint8Array, text: string, coded: boolean): number {
  let sum = 0;
  for (let i = 0; i < text.length; i++) {
    if (coded && /^\u00ffc[0-6]./.test(text.slice(i))) i += 2;
    else if (text[i] !== "\n") sum += advances[text.charCodeAt(i)]!;
  }
  return sum;
}

test("colour codes with a digit take no width, with the engine's sums and without", () => {
  const latin = font();
  const cases: readonly [string, number][] = [
    ["\u00ffc4ab\u00ffc0: XY", 24],
    ["\u00ffc1a\u00ffc2b", 12],
    ["\u00ffc8ab", 12],
    ["ab\u00ffc4", 12],
    ["\u00ffc:ab", 26],
    ["ab\u00ff", 23],
    ["ab\u00ffc", 23],
  ];
  for (const [text, width] of cases) {
    for (const backend of [null, engineWidth, () => null]) {
      setTextWidthBackend(backend);
      assert.equal(latin.measureCoded(text), width, JSON.stringify(text));
    }
  }
});

test("letters stand on a baseline, or hang from the pen", () => {
  const canvas = testCanvas(40, 40);
  const ctx = contextOf(canvas);
  const seen: unknown[] = [];
  const latin = font();
  assert.equal(
    latin.drawAnchored(ctx, "?ab", 10.5, 20, (glyph) => seen.push(glyph)),
    11.5,
  );
  assert.deepEqual(seen, [
    { character: "a", index: 0, path: null, x: 10, y: 20 },
    { character: "b", index: 1, path: null, x: 15, y: 20 },
  ]);
  const alpha = (x: number, y: number) => pixelAt(canvas, x, y)[3];
  assert.deepEqual([alpha(10, 20), alpha(10, 17), alpha(10, 16), alpha(10, 21)], [200, 200, 0, 0]);
  assert.deepEqual([alpha(16, 18), alpha(15, 18), alpha(16, 19)], [200, 0, 0]);

  assert.equal(latin.draw(ctx, "b", 30.5, 4.5), 7);
  assert.deepEqual([alpha(31, 5), alpha(30, 5), alpha(31, 4), alpha(31, 10), alpha(31, 11)], [200, 0, 0, 200, 0]);
});

test("a font with a path logs its letters, and blends them on a baseline", () => {
  const records: DrawRecord[] = [];
  globalThis.__q9DrawList = records;
  const blends: unknown[] = [];
  const letters: unknown[] = [];
  const latin = font({
    path: "data\\local\\font\\latin\\font16.dc6",
    drawAs: { op: "celcolor", mode: 4, extra: 4, blend: (_ctx, _frame, ...where) => blends.push(where) },
    onGlyph: ({ char }) => letters.push(char),
  });
  const ctx = contextOf(testCanvas(40, 40));
  latin.drawAnchored(ctx, "ab", 3, 20);
  latin.draw(ctx, "b", 1, 2);
  assert.deepEqual(blends, [
    [3, 17, 4],
    [9, 13, 4],
  ]);
  assert.deepEqual(letters, ["a", "b", "b"]);
  assert.deepEqual(
    records.map(({ op, path, frame, x, y, mode, extra }) => [op, path, frame, x, y, mode, extra]),
    [
      ["celcolor", "local\\font\\latin\\font16", 0, 3, 20, 4, 4],
      ["celcolor", "local\\font\\latin\\font16", 1, 8, 20, 4, 4],
      ["celcolor", "local\\font\\latin\\font16", 1, 0, 9, 4, 4],
    ],
  );
});
