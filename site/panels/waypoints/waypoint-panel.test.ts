import assert from "node:assert/strict";
import { test } from "node:test";
import { writeFontTable } from "../../../sample/writers/font-table.ts";
import { canvasDocument, contextOf, pixelAt, testCanvas } from "../../lib/testing/canvas.ts";
import { readPlainArt } from "../testing/plain-art.ts";
import { createWaypointPanelRenderer } from "./waypoint-panel.ts";

function readWithoutTables(path: string): Uint8Array {
  if (path.endsWith(".pl2")) throw new Error(`no ${path}`);
  if (path.endsWith(".tbl")) return writeFontTable(10, 8, [{ code: 65, advance: 8, height: 10, frame: 0 }]);
  return /units/i.test(path) ? new Uint8Array(768).fill(255) : readPlainArt(path);
}

test("without the act's colour tables, the hero's own, a known and an unknown waypoint still differ", () => {
  const canvas = testCanvas(800, 600);
  createWaypointPanelRenderer(readWithoutTables, canvasDocument).draw(contextOf(canvas), 800, 600, {
    rows: [true, true, false].map((active, i) => ({ waypointNo: i, levelId: i + 1, active, name: "A" })),
    hereLevelId: 1,
    shownAct: 1,
    paletteAct: 1,
    tabActs: [],
    closePressed: false,
    pressedLevelId: null,
    line: () => "",
  });
  assert.deepEqual(
    [140, 175, 210].map((y) => pixelAt(canvas, 162, y).slice(0, 3).join()),
    ["105,105,255", "255,255,255", "105,105,105"],
  );
});
