import assert from "node:assert/strict";
import { test } from "node:test";
import { writeFontTable } from "../../../sample/writers/font-table.ts";
import { canvasDocument, contextOf, pixelAt, testCanvas } from "../../lib/testing/canvas.ts";
import { readPlainArt } from "../../panels/testing/plain-art.ts";
import { createBoxArt } from "./box-art.ts";

test("without the act's lookup tables the selected row is still blue", () => {
  function read(path: string): Uint8Array {
    if (path.endsWith(".pl2")) throw new Error("missing");
    if (path.endsWith("pal.dat")) return new Uint8Array(768).fill(255);
    const letter = { code: "A".charCodeAt(0), advance: 8, height: 10, frame: 0 };
    return path.endsWith(".tbl") ? writeFontTable(10, 8, [letter]) : readPlainArt(path);
  }
  const art = createBoxArt({ read, documentObject: canvasDocument, string: () => "" });
  const canvas = testCanvas(40, 40);
  art.font(1, "blue").drawAnchored(contextOf(canvas), "A", 0, 30);
  assert.deepEqual(pixelAt(canvas, 4, 25), [0x69, 0x69, 0xff, 255]);
});
