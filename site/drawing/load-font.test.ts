import assert from "node:assert/strict";
import { test } from "node:test";
import { engineWithSampleGame } from "../../engine/testing/engine.ts";
import { createMpqAssetReader } from "../files/mpq-assets.ts";
import { canvasDocument } from "../lib/testing/canvas.ts";
import { fontFiles, loadFont } from "./load-font.ts";

test("a text in another colour needs no file, as the host may be away by then", async () => {
  const { module } = await engineWithSampleGame();
  const readGame = createMpqAssetReader(module);
  const asked: string[] = [];
  const read = (path: string) => {
    asked.push(path);
    return readGame(path);
  };
  for (const colour of [1, 2]) loadFont(read, "font16", new Uint8Array(1024).fill(colour), canvasDocument, colour);
  assert.deepEqual(asked, fontFiles("font16"));
});
