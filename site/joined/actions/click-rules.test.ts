import assert from "node:assert/strict";
import { test } from "node:test";
import { fakeEngine } from "../../engine/testing/fake-engine.ts";
import { inventoryOwnsClick } from "./shop-click-owner.ts";
import {
  interactWithWarpTile,
  runWarpInteraction,
  warpApproachGoal,
  withinNativeWarpInteractionRange,
} from "./warp-interaction.ts";
import { heldWorldAction, leftHandCommand } from "./world-click-dispatch.ts";

test("the click rules take odd input", () => {
  const targets = [{ unitId: 3, item: {} }, { unitId: 0, item: {} }, { unitId: 0, item: null }, null];
  assert.deepEqual(targets.map(heldWorldAction), ["strike", "pickup", "walk", "walk"]);
  assert.deepEqual(
    [0, -1, "x", 1, "3"].filter((id) => leftHandCommand(id) === "left-skill"),
    [1, "3"],
  );
  assert.deepEqual([0, 4, 5, -1, 2.5].filter(withinNativeWarpInteractionRange), [0, 4]);
  assert.deepEqual([inventoryOwnsClick(true, false), inventoryOwnsClick(false, false)], [false, true]);
});

test("an exit's command runs only in range", () => {
  const { engine } = fakeEngine({
    q9_session_warp_tile_in_interact_range: (level) => Number(level === 2),
    q9_session_command_warp: () => 3,
  });
  assert.deepEqual(interactWithWarpTile(engine, 2, 0), { inRange: true, result: 3 });
  assert.deepEqual(interactWithWarpTile(engine, 5, 0), { inRange: false, result: 0 });
});

test("only an exit that was taken renews the snapshot and reports a new act", () => {
  const acts: number[] = [];
  const take = (result: number, act: number) =>
    runWarpInteraction({
      warpHit: { destinationLevel: 2, warpId: 0, x: 0, y: 0 },
      snapshot: { act: 1 },
      motion: "old",
      session: { snapshot: () => ({ act }), motion: () => "new" },
      invoke: () => result,
      onActChange: (next) => acts.push(next),
    });
  assert.deepEqual(take(2, 5), { result: 2, tooFar: true, legacy: false, snapshot: { act: 1 }, motion: "old" });
  assert.deepEqual([take(3, 5).legacy, take(1, 1).motion, take(1, 2).snapshot.act, acts], [true, "new", 2, [2]]);
});

test("a walk to an exit tries it on arrival, and also when it gets stuck", () => {
  const stuck: boolean[] = [];
  const goal = warpApproachGoal({ x: 40, y: 50, destinationLevel: 2, warpId: 0 }, (isStuck) => stuck.push(isStuck));
  goal.onArrive();
  goal.onStuck();
  assert.deepEqual([goal.x, goal.y, goal.within, stuck], [40, 50, 16, [false, true]]);
});
