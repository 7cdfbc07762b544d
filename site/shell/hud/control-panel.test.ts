import assert from "node:assert/strict";
import { test } from "node:test";
import { openPanel, type SidePanelName } from "../panels/side-panels.ts";
import { playing } from "../testing/fake-shell.ts";
import { iconRowSides } from "./control-panel.ts";

test("the icon row lies on no panel's frame", () => {
  const rows: Partial<Record<SidePanelName, string>> = { quest: "left", skills: "right", stash: "both", cube: "both" };
  for (const [name, sides] of Object.entries(rows)) {
    const { shell } = playing();
    openPanel(shell, name as SidePanelName);
    assert.equal(iconRowSides(shell), sides, name);
  }
});
