/*
 * Feeds errorStack traces with the message, without it and missing altogether, and a thrown value
 * that is no Error.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { errorStack } from "./errors.ts";

test("a stack trace always begins with the reason", () => {
  const traced = (stack: string | undefined) => errorStack(Object.assign(new TypeError("no such level"), { stack }));
  assert.equal(
    traced("TypeError: no such level\n    at load (a.js:1:2)"),
    "TypeError: no such level\n    at load (a.js:1:2)",
  );
  // The text is put in front, and the trace's last line break is trimmed.
  assert.equal(traced("load@a.js:1:2\n"), "TypeError: no such level\nload@a.js:1:2");
  assert.equal(traced(undefined), "TypeError: no such level");
  assert.equal(errorStack("out of memory"), "out of memory");
});
