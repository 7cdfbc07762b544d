import assert from "node:assert/strict";
import { test } from "node:test";
import { COMMAND, createCommandInput } from "./command-input.ts";

test("a direction is queued when it changes, and once more when it ends", () => {
  const input = createCommandInput();
  const drained = () => input.drain().map(({ x, y }) => [x, y]);
  input.key("KeyW", true);
  assert.deepEqual(drained(), [[0, -1]]);
  input.key("ArrowUp", true);
  input.key("KeyW", false);
  assert.deepEqual(drained(), []);
  input.key("KeyS", true);
  assert.deepEqual(drained(), [[0, 0]]);
  input.key("ArrowUp", false);
  input.key("KeyS", false);
  assert.deepEqual(drained(), []);
});

test("pointer commands carry whole pixels, and only held right ones are taken back", () => {
  const input = createCommandInput();
  input.pointer(10.5, 20.49, 2);
  input.pointer(1, 2, 2, true);
  input.pointer(-2.5, 7, 1);
  input.cancelHeldSecondary();
  assert.deepEqual(input.drain(), [
    { type: COMMAND.PRIMARY, x: 11, y: 20, secondary: true },
    { type: COMMAND.MOVE, x: -2, y: 7 },
  ]);
});

test("keys with a command act on their first press alone", () => {
  const input = createCommandInput();
  assert.deepEqual(
    [input.key("F8", true), input.key("Digit4", true), input.key("Digit5", true), input.key("Space", true, true)],
    [true, true, false, false],
  );
  assert.deepEqual(input.drain(), [
    { type: COMMAND.SKILL, slot: 8 },
    { type: COMMAND.BELT, slot: 3 },
  ]);
});
