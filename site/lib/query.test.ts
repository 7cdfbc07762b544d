import assert from "node:assert/strict";
import { test } from "node:test";
import { parseQuery } from "./query.ts";

test("names and values match whole, and a malformed value does not throw", () => {
  const query = parseQuery("?replay=1&fill=10&perf=1&url=a%2Fb+c&bad=%E0%&empty=&seed=12px&level=-3");
  assert.deepEqual([query.is("play"), query.is("fill"), query.is("perf")], [false, false, true]);
  assert.deepEqual([query.text("url"), query.text("empty"), query.text("none")], ["a/b+c", undefined, undefined]);
  assert.deepEqual([query.integer("seed"), query.integer("level"), query.integer("bad")], [12, undefined, undefined]);
});
