import assert from "node:assert/strict";
import { test } from "node:test";
import { ITEM_MODE } from "../../engine/values.ts";
import type { Point } from "../../lib/scene.ts";
import { realmInput } from "../joined/action-sender.ts";
import { realmTables } from "../joined/game-models.ts";
import { play, press, type QuickGame } from "../testing/quick-play.ts";
import { putItemAway } from "./item-clicks.ts";

const GROUND: Point = [250, 300];
/** It must be struck with the item "qf2". */
const ORB = { id: 999, classId: 404, mode: 0, selectable: true };

async function holding(cell: string): Promise<QuickGame> {
  const game = await play({ answerMs: null });
  for (const name of ["KeyI", `pack ${cell}`]) await press(game, { name, after: 400 });
  await game.pass(400);
  return game;
}

/** The harness draws no frames. */
async function show({ shell, pass }: QuickGame, at: Point): Promise<void> {
  const held = shell.game.snapshot?.items.find(({ mode }) => mode === ITEM_MODE.cursor);
  shell.frame.pointerDraw = { item: { drawn: true, engineId: held?.id, at } } as never;
  await pass(400);
}

test("a click on the world drops what the player has seen in his hand", async (t) => {
  const game = await holding("4,0");
  t.after(game.end);
  const isHeld = () => game.belongings().includes("cap in hand");
  await game.click(GROUND);
  await game.pass(400);
  assert.ok(isHeld(), "he hasn't seen it yet, and the click is a step");
  await show(game, [600, 300]);
  await game.click(GROUND, 0, { pointerType: "touch" });
  await game.pass(400);
  assert.ok(isHeld(), "it only comes to his finger");
  await press(game, { name: "KeyC", after: 400 });
  await game.click(GROUND);
  await game.pass(400);
  assert.ok(isHeld(), "a panel lies there");
  await press(game, { name: "KeyC", after: 400 });
  await game.click(GROUND);
  await game.pass(400);
  assert.ok(!isHeld());
});

test("a quest item is never dropped, and strikes the object that it is for", async (t) => {
  const game = await holding("0,0");
  t.after(game.end);
  const { shell } = game;
  await show(game, GROUND);
  const input = realmInput(shell);
  await game.click(GROUND);
  assert.equal(shell.messages.messageLines.at(-1), "You can't drop that.");
  const asked = input.evidence.attempts;

  const { player, items, objects } = shell.game.snapshot!;
  const held = items.find(({ mode }) => mode === ITEM_MODE.cursor)!;
  Object.assign(realmTables(shell).items.byClass(held.classId)!, { code: "qf2" });
  (objects as object[]).push({ ...ORB, x: player.x - 4, y: player.y });
  const { screen } = input.clickTargets(12).find(({ id }) => id === ORB.id)!;
  assert.equal(putItemAway(shell), false, "a controller's player keeps it for the object");
  await game.click(screen);
  assert.deepEqual([input.evidence.attempts, input.evidence.last?.what], [asked + 1, "approach"]);
  (objects as object[]).pop();
  assert.equal(putItemAway(shell), true);
});
