import assert from "node:assert/strict";
import { test } from "node:test";
import { engineWithArchives } from "../../engine/testing/engine.ts";
import { TEXT_COLOUR } from "../engine/values.ts";
import { contextOf, pixelAt, testCanvas } from "../lib/testing/canvas.ts";
import { drawGroundLabel } from "./ground-labels.ts";

test("the label of the hovered item is white on blue, and the others keep their colour", () => {
  const { engine } = engineWithArchives();
  const canvas = testCanvas(800, 600);
  const palette = new Uint8Array(1024);
  // The second colour is the first with red and blue swapped.
  palette.set([0, 60, 130, 255, 130, 60, 0, 255], 4);
  const textColours: number[] = [];
  const font = (colour: number) => ({ measure: () => 40, drawAnchored: () => textColours.push(colour) }) as never;
  const painter = { ctx: contextOf(canvas), engine, viewHeight: 600, font, palette, paintGlyphs: true };

  const hoveredId = 2;
  engine.call("q9_showitems_begin", 800, 600, 0, 0, 0, hoveredId);
  const fills = [1, hoveredId].map((id) => {
    const label = { id, code: "cap", lines: ["Cap"], quality: 7, colour: TEXT_COLOUR.gold, x: 400, y: 300 };
    const { box } = drawGroundLabel(painter, label)!;
    return pixelAt(canvas, box.x + 5, box.y + 5).slice(0, 3);
  });
  assert.deepEqual(fills, [
    [0, 0, 0],
    [0, 60, 130],
  ]);
  assert.deepEqual(textColours, [TEXT_COLOUR.gold, TEXT_COLOUR.white]);
});
