import assert from "node:assert/strict";
import { test } from "node:test";
import { normalizeSnapshot } from "../../engine/parsers/session-snapshot.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { openPanel } from "../panels/side-panels.ts";
import { clientView } from "../state/client-view.ts";
import { playing } from "../testing/fake-shell.ts";
import { drawAreaName } from "./automap.ts";

test("the area's name ends at the right edge of what the panels leave free", () => {
  for (const [name, end] of [
    ["character", 800],
    ["inventory", 400],
    ["stash", null],
    ["messageLog", null],
  ] as const) {
    const { shell } = playing({ q9_level_name: () => "", q9_lang_string: () => "" });
    let drawnEnd: number | null = null;
    const draw = (...[, , , { screenWidth }]: [unknown, unknown, unknown, { screenWidth: number }]) => {
      drawnEnd = screenWidth;
    };
    Object.assign(shell.chrome, { areaNameRenderer: { draw }, automapOverlay: { isOpen: true } });
    openPanel(shell, name);
    const view = clientView(shell);
    drawAreaName(shell, { w: 800, live: true, view, snapshot: normalizeSnapshot(null) } as GameFrame);
    assert.equal(drawnEnd, end, name);

    drawnEnd = null;
    shell.panels.helpVisible = true;
    drawAreaName(shell, { w: 800, live: true, view, snapshot: normalizeSnapshot(null) } as GameFrame);
    assert.equal(drawnEnd, null, "under the Help screen");
  }
});
