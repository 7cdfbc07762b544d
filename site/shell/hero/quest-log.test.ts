import assert from "node:assert/strict";
import { test } from "node:test";
import type { QuestLogState } from "../../panels/quests/quest-log.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { openPanel } from "../panels/side-panels.ts";
import { playing } from "../testing/fake-shell.ts";
import { beginQuestLogVisit, drawQuestLog } from "./quest-log.ts";

Object.assign(globalThis, { window: {} });

/** An online game whose log has just been opened. */
function openLog() {
  const { shell } = playing();
  shell.game.session = null;
  Object.assign(shell.joined, { realmSceneActive: true, realmAnimationFrame: 100 });
  shell.chrome.questLog = { draw: (_ctx: unknown, _w: number, _h: number, state: QuestLogState) => state } as never;
  openPanel(shell, "quest");
  beginQuestLogVisit(shell);
  return {
    joined: shell.joined,
    /** Draws the log and returns what it shows. */
    look() {
      drawQuestLog(shell, { snapshot: { act: 1 }, live: true } as GameFrame);
      return shell.hero.questEvidence as unknown as QuestLogState;
    },
  };
}

test("a quest's completion plays on in an online game, where the engine is not ticked", () => {
  const { joined, look } = openLog();
  joined.realmAnimationFrame = 107;
  assert.equal(look().anim.tick, 7);
});

test("the hero's first quest is selected, also where the server tells of it only once the log is open", () => {
  const { joined, look } = openLog();
  const selected = [0, 4].map((word) => {
    joined.realmReads = { questWords: [0, 0, word] } as never;
    return look().selected;
  });
  assert.deepEqual(selected, [0, 2]);
});
