import assert from "node:assert/strict";
import { test } from "node:test";
import { type FakeEngine, fakeEngine } from "../testing/fake-engine.ts";
import { readSessionActCompletion, readSessionWaypoints } from "./read-journey.ts";

test("the waypoints' capacity is given in words, and their count comes back in rows", () => {
  const fake: FakeEngine = fakeEngine({
    q9_session_waypoints(out, capacity) {
      assert.equal(capacity, 256);
      fake.write(out, new Uint8Array(Int32Array.of(0, 1, 0, 1, 9, 40, 1, 0).buffer));
      return 2;
    },
  });
  assert.deepEqual(readSessionWaypoints(fake.engine), [
    { waypointNo: 0, levelId: 1, act0: 0, active: 1 },
    { waypointNo: 9, levelId: 40, act0: 1, active: 0 },
  ]);
});

test("which acts are done is unknown as soon as one flag is", () => {
  const completion = (flags: Record<number, number>) =>
    readSessionActCompletion(fakeEngine({ q9_session_quest_flag: (word) => flags[word] ?? 0 }).engine);
  assert.deepEqual(completion({ 7: 1, 28: 1 }), [true, false, false, true]);
  assert.equal(completion({ 7: 1, 15: -1 }), null);
});
