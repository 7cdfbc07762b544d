import assert from "node:assert/strict";
import { test } from "node:test";
import { waypointMenuAt, waypointMenuTargets } from "./waypoint-menu-input.ts";

const rows = [true, false, true].map((active, i) => ({ waypointNo: i, levelId: i + 1, active, name: "" }));
const view = { rows, hereLevelId: 1 };
const at = (x: number, y: number, done: boolean[] | null = [true, true, false, true]) =>
  waypointMenuAt([x, y], 800, 600, view, done);

test("a tab shows no act beyond the first unfinished one", () => {
  assert.deepEqual(
    [at(10, 70), at(144, 70), at(400, 50)],
    [1, 2, 3].map((act) => ({ action: "tab", act })),
  );
  assert.deepEqual(at(400, 50, [true, true, true, true]), { action: "tab", act: 5 });
  assert.equal(at(144, 70, null), null);
});

test("only a known waypoint of another level can be chosen, and a press outside the panel is told apart", () => {
  assert.deepEqual(
    [at(200, 130), at(200, 170), at(60, 300), at(401, 200), at(200, 552), at(353, 447)].map((hit) => hit?.action),
    ["closed", "closed", undefined, "outside", "outside", "close"],
  );
  const { row0, row1 } = waypointMenuTargets(640, 480, view, [1]);
  assert.deepEqual([waypointMenuAt(row0!, 640, 480, view, null), row1], [{ action: "row", row: rows[2] }, undefined]);
});
