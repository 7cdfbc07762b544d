import assert from "node:assert/strict";
import { test } from "node:test";
import { openPanel } from "../panels/side-panels.ts";
import { playing } from "../testing/fake-shell.ts";
import { iconRowSides } from "./control-panel.ts";

test("the icon row lies on no panel's frame", () => {
  for (const [name, sides] of [
    ["quest", "left"],
    ["party", "left"],
    ["skills", "right"],
    ["stash", "both"],
    ["cube", "both"],
    ["messageLog", "none"],
  ] as const) {
    const { shell } = playing();
    openPanel(shell, name);
    assert.equal(iconRowSides(shell), sides, name);
  }
});
