import assert from "node:assert/strict";
import { test } from "node:test";
import { canvasDocument, contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import { untilFetched } from "../files/fetchers.ts";
import { listenToInput } from "../input/listeners.ts";
import { openPanel } from "../panels/side-panels.ts";
import { playing } from "../testing/fake-shell.ts";
import { drawGameFrame } from "./draw-layers.ts";

test("the Help screen dims a dialog that it lies over, and no other dialog is dimmed", () => {
  const { shell } = playing();
  const drawn: string[] = [];
  const draws = (name: string) => () => void drawn.push(name);
  Object.assign(shell.chrome, { helpRenderer: { dim: draws("dim"), draw: draws("help") } });
  Object.assign(shell.npc, { objectSpeech: { line: { draw: draws("speech") } } });
  Object.assign(shell.menus.gameMenu, { object: { open: true, draw: draws("menu") } });
  shell.panels.helpVisible = true;
  drawGameFrame(shell);
  shell.panels.helpVisible = false;
  drawGameFrame(shell);
  assert.deepEqual(drawn, ["speech", "dim", "help", "menu", "speech", "menu"]);
});

test("the world makes no room for a hireling screen that has nobody to show", () => {
  const { shell } = playing({}, 1366);
  shell.hud.widemantleArt = new Map();
  openPanel(shell, "inventory");
  openPanel(shell, "hireling");
  drawGameFrame(shell);
  const { sides, shift } = shell.hud.wideFrameEvidence!;
  assert.deepEqual([sides, shift < 0], [["right"], true]);
  assert.deepEqual(shell.messages.messageLines, [], "he may only be a moment behind, as on the way to another level");
});

test("under the turning marks of its menu, a paused game is drawn once, and an online one goes on", () => {
  const { shell } = playing();
  const drawn: string[] = [];
  const draws = (name: string) => () => void drawn.push(name);
  const canvas = testCanvas(800, 600);
  Object.assign(shell.page, { canvas, context: contextOf(canvas), document: canvasDocument });
  Object.assign(shell.chrome, { helpRenderer: { dim() {}, draw: draws("help") } });
  Object.assign(shell.menus.gameMenu, { object: { open: true, draw: draws("menu") } });
  shell.panels.helpVisible = true;
  shell.loop.hasMoved = false;
  const drawTwice = (realmFlow: object) => {
    Object.assign(shell.connection, { realmFlow });
    drawn.length = 0;
    drawGameFrame(shell);
    drawGameFrame(shell);
    return drawn.join(" ");
  };
  assert.equal(drawTwice({}), "help menu help menu");
  assert.equal(drawTwice({ local: {} }), "help menu menu");

  Object.assign(globalThis, { window: new EventTarget() });
  listenToInput(shell);
  window.dispatchEvent(new Event("keyup"));
  shell.loop.hasMoved = false;
  assert.equal(drawTwice({ local: {} }), "help menu menu", "a key may change what lies under the menu");

  shell.frame.paused = null;
  void untilFetched(shell, () => new Promise(() => {}));
  assert.equal(drawTwice({ local: {} }), "help menu help menu", "a panel's picture may be on its way");
});
