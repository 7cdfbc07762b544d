/*
 * Feeds frame times to updatesFor and calls ticksForUpdate once for each update owed, as the two
 * clocks are meant to be chained. The last test checks the limit at which animation frames count
 * as starved.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createGameClock, rafStarved, STEP } from "./game-clock.ts";

/** Updates and ticks of a run whose frames come after these many milliseconds each. */
function run(frames: readonly number[]) {
  const clock = createGameClock();
  let updates = 0;
  let ticks = 0;
  for (const elapsed of frames) {
    const owed = clock.updatesFor(elapsed);
    updates += owed;
    for (let i = 0; i < owed; i++) ticks += clock.ticksForUpdate();
  }
  return { updates, ticks };
}

test("25 ticks a second at any frame rate", () => {
  for (const rate of [30, 60, 144, 10]) {
    // Ten seconds of frames. Even at 10 a second, a frame owes 6 updates, well below the cap of
    // 15.
    const { ticks } = run(new Array(rate * 10).fill(1000 / rate));
    assert.ok(Math.abs(ticks - 250) <= 2, `${rate} frames a second gave ${ticks} ticks in 10 s`);
  }
});

test("60 updates owe exactly 25 ticks, the first on the third", () => {
  const clock = createGameClock();
  const ticks = Array.from({ length: 60 }, () => clock.ticksForUpdate());
  // Three updates make 50 ms: one tick of 40, and 10 ms are carried over. Two more make 43.3, so
  // the fifth ticks as well.
  assert.deepEqual(ticks.slice(0, 12), [0, 0, 1, 0, 1, 0, 0, 1, 0, 1, 0, 1]);
  assert.equal(
    ticks.reduce((sum, n) => sum + n, 0),
    25,
  );
});

test("a long stall is dropped", () => {
  const clock = createGameClock();
  // 3000 ms would be 180 updates. The rest is forgotten, so the next steps owe one each.
  assert.equal(clock.updatesFor(3000), 15);
  for (let i = 0; i < 10; i++) assert.equal(clock.updatesFor(STEP), 1);
});

test("only a visible page can starve", () => {
  assert.equal(rafStarved(1000, 0, false), false);
  assert.equal(rafStarved(1000, 801, true), false);
  // The limit of 200 ms itself counts as starved.
  assert.equal(rafStarved(1000, 800, true), true);
  assert.equal(rafStarved(1000, Number.NEGATIVE_INFINITY, true), true);
});
