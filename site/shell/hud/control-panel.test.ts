import assert from "node:assert/strict";
import { test } from "node:test";
import { pointerPressed } from "../input/press.ts";
import { releasedAnywhere } from "../input/release.ts";
import { openPanel } from "../panels/side-panels.ts";
import { playing } from "../testing/fake-shell.ts";
import { iconRowSide } from "./control-panel.ts";

test("the icon row lies on no panel's frame", () => {
  for (const [name, side] of [
    ["quest", "left"],
    ["party", "left"],
    ["skills", "right"],
    ["stash", null],
    ["cube", null],
    ["messageLog", "none"],
  ] as const) {
    const { shell } = playing();
    openPanel(shell, name);
    assert.equal(iconRowSide(shell), side, name);
  }
});

test("the row is in the middle where the Help screen points at it, also after the arrow has hidden it", () => {
  const { shell } = playing();
  openPanel(shell, "inventory");
  shell.hud.hudIconRow = false;
  shell.panels.helpVisible = true;
  assert.equal(iconRowSide(shell), "none");
});

test("a thumb finds the icon that it has just tapped in the same place", () => {
  const { shell } = playing();
  shell.input.byFinger = true;
  for (const name of ["character", "inventory"] as const) {
    openPanel(shell, name);
    assert.equal(iconRowSide(shell), "none", name);
  }
});

test("the row doesn't move under the first finger that presses it", () => {
  const { shell } = playing();
  openPanel(shell, "inventory");
  const event = { pointerId: 1, button: 0, pointerType: "touch", preventDefault() {} } as PointerEvent;
  pointerPressed(shell, { event, x: 0, y: 0 });
  assert.equal(iconRowSide(shell), "right");
  releasedAnywhere(shell, { event, x: 0, y: 0 });
  assert.equal(iconRowSide(shell), "none");
});
