import assert from "node:assert/strict";
import { test } from "node:test";
import { createTurns, type Subject } from "./turns.ts";

/** Clicks 1, 2, 3 … at once. Returns in which update each was run, when the server answers the updates in `answers`. */
function play(count: number, updates: number, answers: (update: number) => boolean): Map<number, number> {
  let items = 0;
  const turns = createTurns();
  const ranAt = new Map<number, number>();
  let update = 0;
  for (let click = 1; click <= count; click++) {
    const act = () => {
      ranAt.set(click, update);
      const before = items;
      turns.ask("items", () => items !== before);
    };
    turns.inTurn("items", act, () => !turns.isOpen("items"));
  }
  while (++update <= updates) {
    if (answers(update)) items++;
    turns.next();
  }
  return ranAt;
}

test("each click waits for the answer to the one before, however slow the line", () => {
  assert.deepEqual([...play(6, 300, (update) => update % 50 === 0).values()], [0, 50, 100, 150, 200, 250]);
});

test("a refused click holds up the next for a second, and a dead line the rest for good", () => {
  const ranAt = play(15, 2000, () => false);
  assert.deepEqual([...ranAt.values()], [0, 60, 120, 180, 240, 300, 360, 420, 480, 540]);
});

test("a potion that waits for the one before holds up only clicks on items, and its own column", () => {
  const turns = createTurns();
  const done: string[] = [];
  const press = (subject: Subject, needs: Subject) => {
    const act = () => done.push(subject);
    turns.inTurn(subject, act, () => !turns.isOpen(needs));
  };
  let isAnswered = false;
  turns.ask("belt 0", () => isAnswered);
  press("belt 0", "belt 0");
  press("belt 1", "belt 1");
  turns.inOrder(() => done.push("talk"));
  press("items", "belt 0");
  turns.inOrder(() => done.push("close"));
  assert.deepEqual(done.splice(0), ["belt 1", "talk"]);
  isAnswered = true;
  turns.next();
  assert.deepEqual(done, ["belt 0", "items", "close"]);
});

test("what needs no answer keeps its place behind a click that waits, and overtakes nothing", () => {
  const turns = createTurns();
  const done: string[] = [];
  let isAnswered = false;
  const close = (name: string) => turns.inOrder(() => done.push(name), "weapons");
  close("at once");
  turns.ask("items", () => isAnswered);
  close("on a free way");
  turns.inTurn(
    "items",
    () => {
      done.push("click");
      turns.inOrder(() => done.push("its request"));
    },
    () => !turns.isOpen("items"),
  );
  close("behind the click");
  turns.next();
  assert.deepEqual(done.splice(0), ["at once", "on a free way"]);
  assert.deepEqual([turns.isOpen("weapons"), turns.isDue("weapons")], [false, true]);
  isAnswered = true;
  turns.next();
  assert.deepEqual(done, ["click", "its request", "behind the click"]);
});
