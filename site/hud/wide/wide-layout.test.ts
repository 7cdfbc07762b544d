/** Where the ornaments of a wide view go. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { barParts, halfParts, type Side, stoneTiles } from "./wide-layout.ts";

test("the strips reach from the skill buttons to the console", () => {
  const columns = (w: number) => barParts(w, 720).map(({ x }) => x);
  assert.deepEqual(columns(800), []);
  assert.deepEqual(columns(1280), [165, 403, 877, 623]);
  assert.deepEqual(columns(1920), [165, 403, 657, 1517, 1263, 1009]);
  assert.ok(columns(2560).includes(2158));
  assert.deepEqual(
    barParts(1280, 720).map(({ clip }) => clip?.join()),
    ["165,405", "165,405", "875,1115", "875,1115"],
  );
});

test("bars tie a panel's frame to the edges of the view", () => {
  const rows = halfParts(1920, 1080, "right").filter(({ name, x }) => name === "Q9MRFancyVerticalBar" && x === 960);
  assert.deepEqual(
    rows.map(({ frame, y }) => `${frame}@${y}`),
    ["2@204", "1@-52", "0@793", "1@1049"],
  );
  const run = (w: number, side: Side) =>
    halfParts(w, 1080, side)
      .filter(({ name, y }) => name === "Q9MRFancyHorizontalBar" && y === 239)
      .map(({ frame, x }) => `${frame}@${x}`);
  assert.deepEqual(run(1920, "right"), ["0@1360", "1@1616", "2@1872", "0@1907"]);
  assert.deepEqual(run(2560, "right").slice(2, 4), ["2@2192", "0@2228"]);
  assert.deepEqual(run(1920, "left"), ["2@525", "1@269", "0@13", "2@-22"]);
});

test("the stone pattern runs on through the centre", () => {
  const topRow = (side: Side) => stoneTiles(1280, 256, side).map(({ frame, x }) => `${frame}@${x}`);
  assert.deepEqual([...topRow("left"), ...topRow("right")], ["1@-128", "0@128", "1@384", "0@640", "1@896", "0@1152"]);
});
