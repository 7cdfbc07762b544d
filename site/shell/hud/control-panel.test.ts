import assert from "node:assert/strict";
import { test } from "node:test";
import { pointerPressed } from "../input/press.ts";
import { releasedAnywhere } from "../input/release.ts";
import { isOpen, openPanel } from "../panels/side-panels.ts";
import type { Shell } from "../state/shell.ts";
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

const pointer = (pointerType: string) =>
  ({ pointerId: 1, button: 0, pointerType, preventDefault() {} }) as unknown as PointerEvent;

/** Presses an icon and lets it go this far to the right. The icons are 20 wide. */
function pressIcon(shell: Shell, icon: number, pointerType: string, slip = 0): void {
  const buttons = Array.from({ length: 7 }, (_, i) => ({ left: 20 * i, top: 531, w: 20, h: 20, frame: 0 }));
  const container = { left: 0, top: 531, w: 140, h: 20, frame: 0 };
  const hud = { runButton: null, menuButton: null, levelButtons: [], miniPanel: { container, buttons, offsetX: 0 } };
  shell.hud.controlPanelEvidence = { x: 0, y: 496, scale: 1, edge: 0, hud };
  const event = pointer(pointerType);
  const x = 20 * icon + 10;
  pointerPressed(shell, { event, x, y: 540 });
  releasedAnywhere(shell, { event, x: x + slip, y: 540 });
}

/** Returns what is open then. */
function pressInventoryIcon(shell: Shell, pointerType: string, slip?: number) {
  pressIcon(shell, 1, pointerType, slip);
  return (["inventory", "skills"] as const).filter((name) => isOpen(shell, name));
}

test("with an item on the cursor only a finger presses the icons", () => {
  const { shell } = playing({ q9_session_cursor_item: () => 7 });
  assert.deepEqual(pressInventoryIcon(shell, "mouse"), []);
  assert.deepEqual(pressInventoryIcon(shell, "touch"), ["inventory"]);
});

test("a finger that slips onto the next icon opens what it pressed, and a mouse what it was drawn to", () => {
  assert.deepEqual(pressInventoryIcon(playing().shell, "touch", 15), ["inventory"]);
  assert.deepEqual(pressInventoryIcon(playing().shell, "mouse", 15), ["skills"]);
});

test("a finger that looks at the message log during a trade takes no accept back", () => {
  const { shell } = playing();
  const released: unknown[] = [];
  shell.social.trade = { open: true, state: {}, release: (at: unknown) => released.push(at) } as never;
  for (const isLogOpen of [true, false]) {
    pressIcon(shell, 4, "touch");
    assert.deepEqual([isOpen(shell, "messageLog"), released], [isLogOpen, []]);
  }
});

test("the row doesn't move under the first finger that presses it", () => {
  const { shell } = playing();
  openPanel(shell, "inventory");
  const event = pointer("touch");
  pointerPressed(shell, { event, x: 0, y: 0 });
  assert.equal(iconRowSide(shell), "right");
  releasedAnywhere(shell, { event, x: 0, y: 0 });
  assert.equal(iconRowSide(shell), "none");
});
