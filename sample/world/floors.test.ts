import assert from "node:assert/strict";
import { test } from "node:test";
import { cornerGrounds, floorsOf } from "./floors.ts";
import { HAVEN } from "./haven.ts";
import { COMMON_SIGNS, eachTile, readPlan, type WorldMap } from "./plan.ts";

const shore = (wall: WorldMap["wall"]) =>
  readPlan({
    ...{ path: "", library: "", littered: 0, soft: ["water", "path", "wild"], wall },
    plan: `
,,~~
,.:~
.:::
`,
    signs: { ...COMMON_SIGNS, ":": { ground: "path" }, "~": { ground: "water" } },
  });

test("neighbours agree on the ground at their common corners, so that none ends in a cut", () => {
  const plan = shore(() => undefined);
  const corners = new Map<string, Set<string>>();
  floorsOf(plan).forEach((floor, i) => {
    const [x, y] = [i % plan.width, Math.floor(i / plan.width)];
    [
      [x, y],
      [x + 1, y],
      [x + 1, y + 1],
      [x, y + 1],
    ].forEach((place, n) => {
      const grounds = corners.get(place.join()) ?? new Set();
      corners.set(place.join(), grounds.add(floor.corners[n]!));
    });
  });
  assert.deepEqual(
    [...corners].filter(([, grounds]) => grounds.size > 1),
    [],
  );
});

test("a ground ends at a wall", () => {
  const quay = shore((here, beside) => (here === "path" && beside === "water" ? "around" : undefined));
  assert.deepEqual(cornerGrounds(quay, 2, 1), ["path", "path", "path", "path"]);
});

test("the harbour's paving ends where nobody can walk on", () => {
  const plan = readPlan(HAVEN);
  const paved = eachTile(plan, (x, y) => {
    const isShut = ["earth", "wild"].includes(plan.groundAt(x, y));
    return isShut && cornerGrounds(plan, x, y).includes("path") ? `${x},${y}` : [];
  });
  assert.deepEqual(paved.flat(), []);
});
