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

test("the name of an inherited property is no direction key", () => {
  const input = createCommandInput();
  assert.deepEqual([input.key("toString", true), input.keys.size], [false, 0]);
});

test("a command appended to the queue is drained before the direction, into a list of its own", () => {
  const input = createCommandInput();
  input.key("KeyD", true);
  input.queue.push({ type: COMMAND.RESPAWN });
  const drained = input.drain();
  input.pointer(1, 2);
  assert.deepEqual(drained, [{ type: COMMAND.RESPAWN }, { type: COMMAND.MOVE, x: 1, y: 0, directional: true }]);
  assert.deepEqual([input.lastMove, input.queue.length], [[1, 0], 1]);
});
