import assert from "node:assert/strict";
import { test } from "node:test";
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
});
