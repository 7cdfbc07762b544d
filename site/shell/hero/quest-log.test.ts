import assert from "node:assert/strict";
import { test } from "node:test";
import type { GameFrame } from "../display/game-frame.ts";
import { openPanel } from "../panels/side-panels.ts";
import { playing } from "../testing/fake-shell.ts";
import { beginQuestLogVisit, drawQuestLog } from "./quest-log.ts";

test("a quest's completion plays on in an online game, where the engine is not ticked", (t) => {
  Object.assign(globalThis, { window: {} });
  t.after(() => Reflect.deleteProperty(globalThis, "window"));
  const { shell } = playing();
  shell.game.session = null;
  openPanel(shell, "quest");
  let shownTick = -1;
  const draw = (_ctx: unknown, _w: number, _h: number, { anim }: { anim: { tick: number } }) => {
    shownTick = anim.tick;
  };
  shell.chrome.questLog = { draw } as never;

  Object.assign(shell.joined, { realmSceneActive: true, realmAnimationFrame: 100 });
  beginQuestLogVisit(shell);
  shell.joined.realmAnimationFrame = 107;
  drawQuestLog(shell, { snapshot: { act: 1 }, live: true } as GameFrame);
  assert.equal(shownTick, 7);
});
