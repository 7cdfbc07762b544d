import assert from "node:assert/strict";
import { test } from "node:test";
import { bindClientRules, setQuestLogStates } from "../../engine/client-rules.ts";
import { createEngine } from "../../engine/engine.ts";
import { fakeEngine } from "../../engine/testing/fake-engine.ts";
import { controlName, questControlAt } from "./quest-layout.ts";
import {
  completingQuests,
  firstQuest,
  questAnimationFrame,
  questIconCel,
  questStatus,
  questTabs,
  questTextKey,
  questTitleKey,
} from "./quest-rules.ts";

const words = (set: Record<number, number>): number[] => Object.assign(Array(48).fill(0), set);

test("without the engine's rules, the quest words decide status, first quest and tabs", () => {
  const record = words({ 7: 1, 10: 0x8000, 11: 2, 27: 0x4001 });
  const statuses = [
    [1, 5],
    [2, 1],
    [2, 2],
    [2, 3],
    [4, 2],
    [4, 3],
  ].map(([act, q]) => questStatus(record, act!, q!));
  assert.deepEqual(statuses, ["done", "locked", "done", "progress", "done", "locked"]);
  assert.deepEqual([firstQuest(record, 2), firstQuest(record, 3)], [2, 0]);
  assert.deepEqual(
    [completingQuests(record), questTextKey(4, 2), questTitleKey(4, 2)],
    [["4q2"], "qstsa4q3", "qstsa4q2"],
  );
  assert.deepEqual(
    [questTabs(record, 1, 1), questTabs(words({}), 2, 1)],
    [
      [1, 2, 3, 4],
      [1, 2],
    ],
  );
  assert.equal(questStatus(words({ 34: 1 }), 5, 1), "locked");
});

test("the engine's status rule holds once the server has sent the quest states", (t) => {
  t.after(() => bindClientRules(null));
  bindClientRules(
    createEngine(fakeEngine({ q9_client_quest_mode: (_record, _states, word) => (word === 27 ? 3 : 9) }).module),
  );
  assert.equal(questStatus(words({ 27: 1 }), 4, 2), "done");
  setQuestLogStates(new Uint8Array(41));
  assert.deepEqual([questStatus(words({ 27: 1 }), 4, 2), questStatus(words({ 1: 1 }), 1, 1)], ["progress", "locked"]);
});

test("an icon shows its status, a held press, or the completion", () => {
  const cel = (...args: Parameters<typeof questIconCel>) =>
    Object.values(questIconCel(...args))
      .join(" ")
      .split("\\")
      .at(-1);
  assert.deepEqual(
    [
      cel(1, 1, "done", false),
      cel(2, 3, "done", true),
      cel(1, 2, "progress", true),
      cel(1, 2, "locked", true),
      cel(1, 1, "done", true, 7),
    ],
    ["a1q1.dc6 24", "questdone.dc6 8", "a1q2.dc6 25", "a1q2.dc6 26", "a1q1.dc6 7"],
  );
  assert.deepEqual([3, 4, 6, 7, 73, 500].map(questAnimationFrame), [0, 1, 1, 2, 24, 24]);
});

test("a point finds its control, also where the board is not in slot order", () => {
  const at = (x: number, y: number, act = 1) => {
    const control = questControlAt([x, y, 800, 600], [1, 2], act);
    return control && controlName(control);
  };
  assert.deepEqual(
    [at(150, 70), at(210, 70), at(306, 452), at(306, 451), at(358, 482), at(388, 482)],
    ["tab2", null, "descr", null, "close", null],
  );
  assert.deepEqual(
    [at(310, 150, 1), at(310, 150, 2), at(310, 150, 3), at(310, 250, 4)],
    ["quest4", "quest3", "quest2", null],
  );
});
