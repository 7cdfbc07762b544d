import assert from "node:assert/strict";
import { test } from "node:test";
import { canvasDocument, contextOf, testCanvas } from "../lib/testing/canvas.ts";
import { createEntryBanner, entryFrameAnchors } from "./entry-banner.ts";

test("the banner's frames stand side by side around the middle", () => {
  assert.deepEqual(entryFrameAnchors([256, 131]), [206, 462]);
  assert.deepEqual(entryFrameAnchors([100]), [349]);
});

test("a missing banner is reported and looked for only once", () => {
  const asked: string[] = [];
  const banner = createEntryBanner((path) => {
    asked.push(path);
    throw new Error("no such file");
  }, canvasDocument);
  const draw = () => banner.draw(contextOf(testCanvas()), 800, 600, { levelId: 77, entryFile: "A3L3", act: 3 });
  draw();
  assert.match(draw().error, /no such file/);
  assert.deepEqual(asked, ["data\\local\\ui\\eng\\act3\\a3l3.dc6"]);
});
