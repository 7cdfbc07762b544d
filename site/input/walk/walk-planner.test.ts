import assert from "node:assert/strict";
import { test } from "node:test";
import type { Xy } from "../../lib/scene.ts";
import { createWalkPlanner, type WalkGoal, type WalkWorld } from "./walk-planner.ts";
import { nearestStandableNear } from "./walk-route.ts";

/** A walk from the origin, in a world that accepts every leg but where the hero stands still unless he is moved. */
function walking(goal: Partial<WalkGoal>, overrides: Partial<WalkWorld> = {}) {
  const planner = createWalkPlanner();
  const legs: Xy[] = [];
  const ends: string[] = [];
  const world = {
    player: { x: 0, y: 0 },
    level: 1,
    fromPackets: true,
    isWalkable: () => true,
    moveReason: () => 7,
    ...overrides,
    move: (x: number, y: number) => (overrides.move?.(x, y) ?? true) && legs.push({ x, y }) > 0,
  };
  const onArrive = () => ends.push("arrived");
  const onStuck = () => ends.push("stuck");
  const arm = () => planner.armWalk({ x: 100, y: 0, level: 1, within: 4, onArrive, onStuck, ...goal });
  const step = (count = 1) => {
    for (let i = 0; i < count; i++) planner.walkStep(world);
  };
  arm();
  return { planner, world, legs, ends, arm, step };
}

test("a distant goal is reached in legs, each chosen after the hero has stood still twice", () => {
  const { planner, world, legs, ends, step } = walking({});
  step();
  world.player = legs[0]!;
  step(2);
  assert.deepEqual(legs, [{ x: 45, y: 0 }]);
  for (let i = 0; i < 20 && planner.walking; i++) {
    step();
    world.player = legs.at(-1)!;
  }
  assert.deepEqual(
    legs.map(({ x }) => x),
    [45, 90, 100],
  );
  assert.deepEqual(ends, ["arrived"]);
  assert.deepEqual(planner.evidence, { active: false, hops: 3, reason: 0, stall: 0, goal: null });
});

test("a walk that gets nowhere aims at the goal now and then, and gives up even if it is armed again", () => {
  const { planner, legs, ends, arm, step } = walking({});
  for (let i = 0; i < 100 && planner.walking; i++) {
    arm();
    step();
  }
  assert.deepEqual(
    legs.flatMap(({ x }, stall) => (x === 100 ? [stall] : [])),
    [4, 8, 12, 16, 20],
  );
  assert.deepEqual(ends, ["stuck"]);
  assert.deepEqual(planner.evidence, { active: false, hops: 24, reason: 7, stalled: 24, stall: 0, goal: null });
  arm();
  assert.equal(planner.evidence.hops, 0);
});

const besideGoal = (x: number, y: number) => x === 19 && y === 1;
const LAST_RESORTS: readonly [string, Partial<WalkGoal>, Partial<WalkWorld>, Xy[]][] = [
  ["six single steps near the goal", { x: 3, within: 1 }, { isWalkable: () => false }, Array(6).fill({ x: 1, y: 0 })],
  ["three legs to a person's side", { x: 20, npcId: 9 }, { isWalkable: besideGoal }, Array(3).fill({ x: 19, y: 1 })],
  ["no such leg for a point on the ground", { x: 20 }, { isWalkable: besideGoal }, []],
  ["nothing when the game refuses all", {}, { move: () => false }, []],
];
for (const [name, goal, world, expected] of LAST_RESORTS) {
  test(`without a way along the fan: ${name}`, () => {
    const { legs, ends, step } = walking(goal, { move: (x) => x !== goal.x, ...world });
    step(100);
    assert.deepEqual([legs, ends], [expected, ["stuck"]]);
  });
}

test("a warp drops the walk silently, but a view that learns its level late doesn't", () => {
  for (const [fromPackets, x, walks] of [
    [true, 1, true],
    [true, 2, false],
    [false, 0, false],
  ] as const) {
    const { planner, world, ends, step } = walking({}, { fromPackets });
    step();
    Object.assign(world, { level: 2, player: { x, y: 0 } });
    step();
    assert.deepEqual([planner.walking, ends], [walks, []]);
  }
});

test("the place beside a person is in the innermost ring that has one within the move's reach", () => {
  const [goal, player] = [
    { x: 10, y: 0 },
    { x: 0, y: 0 },
  ];
  const near = (reach: number, isWalkable: (x: number) => boolean, from = player) =>
    nearestStandableNear(goal, reach, isWalkable, from);
  assert.deepEqual(
    [near(0.5, () => true), near(4, (x) => x < 9), near(1.9, (x) => x < 9), near(4, () => true, { x: -45, y: 0 })],
    [{ x: 9, y: -1 }, { x: 8, y: -2 }, null, null],
  );
});
