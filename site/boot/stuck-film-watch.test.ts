import assert from "node:assert/strict";
import { test } from "node:test";
import { createFailureWatch } from "./stuck-film-watch.ts";

const title = (filmError: string) => ({ screen: "title", filmError });

test("a film error counts once it has lasted, without a break, for four seconds", () => {
  const check = createFailureWatch();
  for (const now of [0, 500, 1000, 3500]) assert.equal(check(title("no film"), now), "pending");
  assert.equal(check(title(""), 4000), "pending");
  assert.equal(check(title("no film"), 4500), "pending");
  assert.equal(check(title("no film"), 8499), "pending");
  assert.deepEqual(check(title("still no film"), 8500), { failure: "still no film" });
});

test("the game screen ends the watch, whatever a film says", () => {
  assert.equal(createFailureWatch()({ screen: "game", filmError: "no film" }, 0), "ok");
});
