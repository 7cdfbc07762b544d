import assert from "node:assert/strict";
import { test } from "node:test";
import { createItemTurns } from "./item-turns.ts";

/** Clicks 1, 2, 3 … at once. Returns in which update each was run, when the server answers the updates in `answers`. */
function play(count: number, updates: number, answers: (update: number) => boolean): Map<number, number> {
  let items = 0;
  const turns = createItemTurns({ isResting: () => false, itemState: () => String(items) });
  const ranAt = new Map<number, number>();
  let update = 0;
  for (let click = 1; click <= count; click++) {
    const act = () => {
      ranAt.set(click, update);
      turns.noteAction();
    };
    if (turns.mustWait()) turns.wait(act);
    else act();
  }
  while (++update <= updates) {
    if (answers(update)) items++;
    turns.next()?.();
  }
  return ranAt;
}

test("each click waits for the answer to the one before, however slow the line", () => {
  assert.deepEqual([...play(6, 300, (update) => update % 50 === 0).values()], [0, 50, 100, 150, 200, 250]);
});

test("a refused click holds up the next for a second, and a dead line the rest for good", () => {
  const ranAt = play(6, 1000, () => false);
  assert.deepEqual([...ranAt.values()], [0, 60, 120]);
});
