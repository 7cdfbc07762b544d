import assert from "node:assert/strict";
import { test } from "node:test";
import { canvasDocument, testCanvas } from "../lib/testing/canvas.ts";
import type { BitmapFont } from "./bitmap-font.ts";
import { drawCentredBitmap, drawLeftBitmap, ensureFont } from "./centred-text.ts";
import { flushOverlayText, overlayGlyphs, setOverlayFont, setOverlayText, wrapOverlayText } from "./overlay-text.ts";

/** Seven pixels a letter, and no letter X. */
const font = {
  lineHeight: 16,
  measure: (text: string) => 7 * text.replaceAll("X", "").length,
  glyph: (code: number) => (code === 88 ? null : { frame: { width: 0, height: 0 }, advance: 7 }),
} as unknown as BitmapFont;

const documentObject = {
  createElement: () => Object.assign(canvasDocument.createElement("canvas"), { style: {} }),
} as unknown as Document;

test("lines break at blanks, and a word that is too wide stays whole", () => {
  for (const [text, wrap, lines] of [
    ["ab cd ef", 35, ["ab cd", "ef"]],
    ["ab cd ef", 34, ["ab", "cd", "ef"]],
    ["a incomprehensible b", 21, ["a", "incomprehensible", "b"]],
    ["a\n\nb c", 0, ["a", "", "b c"]],
    ["a\n\nb c", 14, ["a", "", "b", "c"]],
  ] as const) {
    assert.deepEqual(wrapOverlayText(font, text, wrap), lines, `${text} in ${wrap}`);
  }
});

test("an element shows its plain text until the font can be read, and is then painted once", (t) => {
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const painted: { width: number; height: number; textContent: string }[] = [];
  const element = () => ({ textContent: "", replaceChildren: (canvas: never) => painted.push(canvas) });
  const [notice, gone] = [element(), element()] as unknown as [HTMLElement, HTMLElement];

  assert.equal(setOverlayText(notice, "two\nlinesX", { documentObject }), false);
  setOverlayText(gone, "old", { documentObject });
  setOverlayText(gone, "", { documentObject });
  assert.deepEqual([notice.textContent, flushOverlayText()], ["two\nlinesX", 1]);

  let readable = false;
  setOverlayFont(() => (readable ? font : null));
  readable = true;
  t.mock.timers.tick(500);
  assert.deepEqual(
    painted.map(({ width, height, textContent }) => [width, height, textContent]),
    [[35, 32, "two\nlinesX"]],
  );
  assert.equal(setOverlayText(notice, "two\nlinesX"), true);
  assert.equal(painted.length, 1);
});

test("a centred text is cut to whole pixels towards zero", () => {
  const drawn: number[] = [];
  const odd = { ...font, measure: () => 21, draw: (_: unknown, __: string, x: number) => drawn.push(x) };
  drawCentredBitmap({} as CanvasRenderingContext2D, odd as unknown as BitmapFont, "any", 10, 0);
  assert.ok(drawn[0] === 0);
  const unreadable = () => {
    throw new Error("no archive yet");
  };
  assert.equal(ensureFont(null, unreadable), null);
  assert.equal(ensureFont(font, unreadable), font);
});

test("an element keeps the glyphs of its current text", () => {
  const glyph = (index: number) => ({ canvas: testCanvas(7, 16), frame: { width: 7, height: 16 }, index, advance: 7 });
  setOverlayFont(() => ({ ...font, glyph }) as unknown as BitmapFont);
  const element = { replaceChildren: () => {} } as unknown as HTMLElement;
  setOverlayText(element, "ab\nc", { documentObject });
  assert.deepEqual(overlayGlyphs(element), [
    { character: "a", frame: 97, x: 0, line: 0 },
    { character: "b", frame: 98, x: 7, line: 0 },
    { character: "c", frame: 99, x: 0, line: 1 },
  ]);
  setOverlayText(element, "");
  assert.deepEqual(overlayGlyphs(element), []);
});

test("left-aligned text starts on a whole pixel, and needs a font", (t) => {
  const draw = t.mock.fn(() => 0);
  const context = {} as CanvasRenderingContext2D;
  assert.equal(drawLeftBitmap(context, null, "a", 0, 0), false);
  assert.equal(drawLeftBitmap(context, { ...font, draw }, "a", -1.5, 2.9), true);
  assert.deepEqual(draw.mock.calls[0]?.arguments, [context, "a", -1, 2]);
});
