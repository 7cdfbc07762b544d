import assert from "node:assert/strict";
import { test } from "node:test";
import { facingOf } from "../../site/engine/values.ts";
import type { Xy } from "../../site/lib/scene.ts";
import { screenDeltaToWorld } from "../../site/world/terrain/projection.ts";
import { sampleGameData } from "../testing/sample-game.ts";
import { type Ground, reachOf, roomCorner, roomKey, roomsAround } from "./ground.ts";
import { findPath, isClear, nearestSpot, standingAt, subtileOf } from "./pathfinding.ts";
import { approach, face, setOut, walkOn } from "./walking.ts";

/** A level drawn as text: # can't be walked on. */
function drawnGround(plan: string): Ground {
  const rows = plan.trim().split("\n");
  return {
    levels: new Map(),
    levelAt: () => undefined,
    isBlocked: (x, y) => (rows[y]?.[x] ?? "#") === "#",
    tileHeads: () => [],
  };
}

const HOUSE = drawnGround(`
..........
.######...
.#....#...
.#....#...
.#....#...
.###.##...
..........
`);

test("a path leads around walls and keeps to open ground", () => {
  const from = { x: 3.9, y: 3.2 };
  const to = { x: 9, y: 0 };
  const corners = findPath(HOUSE, from, to);
  assert.deepEqual(corners.at(-1), standingAt(to));
  let here: Xy = from;
  for (const corner of corners) {
    assert.ok(isClear(HOUSE, here, corner), `${JSON.stringify(here)} to ${JSON.stringify(corner)}`);
    here = corner;
  }
});

test("an unreachable goal is walked up to, and someone who can't come nearer stays", () => {
  const closed = drawnGround("....#..\n....#..\n....#..");
  assert.deepEqual(findPath(closed, { x: 0, y: 1 }, { x: 6, y: 1 }).at(-1), standingAt({ x: 3, y: 1 }));
  assert.deepEqual(findPath(closed, { x: 3, y: 1 }, { x: 6, y: 1 }), []);
});

test("nobody goes around a wall to come one step nearer, unless he must get there", () => {
  const wall = drawnGround("..........\n#########.\n#########.\n..........");
  const [from, inside] = [standingAt({ x: 0, y: 0 }), { x: 0, y: 2 }];
  assert.deepEqual(findPath(wall, from, inside), []);
  assert.deepEqual(approach(wall, from, inside, 1, 10)?.corners.at(-1), standingAt({ x: 1, y: 3 }));
});

test("a walk to the next hall ends there, though its door is at the far end of a large one", () => {
  const hall = Array.from({ length: 50 }, () => ".".repeat(80));
  const halls = drawnGround([...hall, `${"#".repeat(79)}.`, ...hall].join("\n"));
  const beyond = { x: 25, y: 51 };
  assert.deepEqual(findPath(halls, standingAt({ x: 25, y: 49 }), beyond).at(-1), standingAt(beyond));
});

test("the search for a way to a chest ends once it comes beside the chest, and doesn't look around the whole yard", () => {
  const yard = Array.from({ length: 80 }, () => ".".repeat(80));
  yard[40] = `${".".repeat(40)}#${".".repeat(39)}`;
  const ground = drawnGround(yard.join("\n"));
  const seen = new Set<string>();
  const watched = { ...ground, isBlocked: (x: number, y: number) => !!seen.add(`${x},${y}`) && ground.isBlocked(x, y) };
  assert.deepEqual(approach(watched, standingAt({ x: 30, y: 40 }), { x: 40, y: 40 }, 1, 10)?.corners, [
    standingAt({ x: 39, y: 40 }),
  ]);
  assert.ok(seen.size < 400, `${seen.size} subtiles`);
});

test("a walk to open ground ends where one to an item on it does, as a client knows only the ground", () => {
  const yard = drawnGround("..........\n#########.\n#########.\n#.#######.\n#########.\n..........");
  const [from, item] = [standingAt({ x: 0, y: 0 }), { x: 1, y: 3 }];
  assert.deepEqual(setOut(yard, from, item, 10), approach(yard, from, item, 0, 10));
});

test("an item dropped beside a wall doesn't end up behind it", () => {
  const beside = standingAt({ x: 2, y: 3 });
  for (const apart of [1, 2, 3]) {
    const spot = nearestSpot(HOUSE, beside, apart);
    assert.ok(isClear(HOUSE, beside, spot), `${apart}: ${JSON.stringify(spot)}`);
  }
  assert.deepEqual(nearestSpot(HOUSE, beside, 9), beside, "a house has only so much room");
});

test("a walk covers its pace each tick and ends in the middle of its goal", () => {
  const goal = { x: 9, y: 6 };
  let at = standingAt({ x: 0, y: 0 });
  let walk = setOut(HOUSE, at, goal, 10);
  let ticks = 0;
  while (walk !== null) {
    const next = walkOn(at, walk);
    assert.ok(Math.hypot(next.at.x - at.x, next.at.y - at.y) <= 0.4 + 1e-9);
    assert.ok(!HOUSE.isBlocked(subtileOf(next.at).x, subtileOf(next.at).y));
    ({ at, walk } = next);
    ticks++;
  }
  assert.deepEqual(at, standingAt(goal));
  assert.ok(ticks > 30 && ticks < 60, `${ticks} ticks`);
});

test("room keys agree on both sides of a level's edge", () => {
  const here = roomKey(4159, 4010);
  assert.deepEqual(roomCorner(here), { x: 824, y: 800 });
  assert.ok(roomsAround(here, 1).includes(roomKey(4160, 4010)));
  assert.equal(new Set(roomsAround(here, 1)).size, 9);
});

test("the rooms around a hero reach past his view's corners, wherever in his room he stands", () => {
  const views = [
    [1920, 1080],
    [1440, 2560],
    [3840, 1080],
  ] as const;
  const room = roomCorner(roomKey(4000, 4000));
  for (const [width, height] of views) {
    const rooms = roomsAround(roomKey(4000, 4000), reachOf(width, height));
    const corners = [width, -width].flatMap((w) => [height, -height].map((h) => screenDeltaToWorld(w / 2, h / 2)));
    for (const { x, y } of corners) {
      const seen = [0, 39].flatMap((dx) => [0, 39].map((dy) => roomKey(room.x * 5 + dx + x, room.y * 5 + dy + y)));
      assert.ok(
        seen.every((key) => rooms.includes(key)),
        `${width} × ${height}`,
      );
    }
  }
});

test("everybody in the sample world stands on open ground, and every place can be walked to", async () => {
  const { ground } = await sampleGameData();
  const town = ground.levels.get(1)!.layout();
  const start = town.objects.find((object) => object.type === 0);
  assert.ok(start, "the town has a start");
  for (const level of ground.levels.values()) {
    const { objects } = level.layout();
    const reached = flood(ground, level.id === 1 || level.id === 2 ? start : standingPlace(ground, objects));
    for (const { type, id, x, y } of objects) {
      const beside = [-3, -2, -1, 0, 1, 2, 3].some((dx) =>
        [-3, -2, -1, 0, 1, 2, 3].some((dy) => reached.has(`${x + dx},${y + dy}`)),
      );
      assert.ok(beside, `level ${level.id}: unit type ${type}, class ${id} at ${x}, ${y}`);
      if (type === 1) assert.ok(reached.has(`${x},${y}`), `level ${level.id}: class ${id} stands at ${x}, ${y}`);
    }
  }
});

const standingPlace = (ground: Ground, objects: readonly Xy[]): Xy => {
  const open = objects.find(({ x, y }) => !ground.isBlocked(x, y));
  assert.ok(open);
  return open;
};

function flood(ground: Ground, from: Xy): ReadonlySet<string> {
  const reached = new Set([`${from.x},${from.y}`]);
  const waiting = [from];
  for (let here = waiting.pop(); here; here = waiting.pop()) {
    for (const [dx, dy] of [
      [1, 0],
      [-1, 0],
      [0, 1],
      [0, -1],
    ] as const) {
      const next = { x: here.x + dx, y: here.y + dy };
      const name = `${next.x},${next.y}`;
      if (ground.isBlocked(next.x, next.y) || reached.has(name)) continue;
      reached.add(name);
      waiting.push(next);
    }
  }
  return reached;
}

test("a unit turns toward the point itself, and not toward its subtile", () => {
  const unit = { at: { x: 1.9, y: 1.5 }, direction: 0 };
  face(unit, { x: 2.1, y: 3.5 });
  assert.equal(unit.direction, facingOf(0.2, 2));
});
