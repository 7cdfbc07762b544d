import assert from "node:assert/strict";
import { test } from "node:test";
import { COMMAND, createCommandInput } from "./command-input.ts";
import { heldPointerWorldAllowed } from "./held-pointer-allowed.ts";
import { queueHeldPointerRepeat } from "./held-pointer-repeat.ts";

test("a held button repeats once in an update that advanced the game, and only over the world", () => {
  const input = createCommandInput();
  const isWorld = (x: number) => x < 100;
  assert.equal(queueHeldPointerRepeat(input, false, 1, 5, 6, isWorld), false);
  assert.equal(queueHeldPointerRepeat(input, true, 0, 5, 6, isWorld), false);
  assert.equal(queueHeldPointerRepeat(input, true, 1, 500, 6, isWorld), false);
  assert.equal(queueHeldPointerRepeat(input, true, 3, 5, 6, isWorld), true);
  assert.equal(queueHeldPointerRepeat(input, true, 1, 7, 8, isWorld, 2), true);
  assert.deepEqual(input.drain(), [
    { type: COMMAND.MOVE, x: 5, y: 6, held: true },
    { type: COMMAND.PRIMARY, x: 7, y: 8, secondary: true, held: true },
  ]);
});

test("a held button aims at the world only in a running game where nothing else owns the pointer", () => {
  const free = { screenIsGame: true, sessionAvailable: true };
  assert.deepEqual([heldPointerWorldAllowed(), heldPointerWorldAllowed(free)], [false, true]);
  for (const obstacle of [
    { screenIsGame: false },
    { sessionAvailable: false },
    { modalOwner: "menu" },
    { panelOwner: "inventory" },
    { overlayOwnsPointer: true },
  ]) {
    assert.equal(heldPointerWorldAllowed({ ...free, ...obstacle }), false, JSON.stringify(obstacle));
  }
});
