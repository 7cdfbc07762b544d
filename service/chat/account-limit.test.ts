import assert from "node:assert/strict";
import { test } from "node:test";
import { createAccountLimit } from "./account-limit.ts";

test("a network makes a household's accounts in an hour, and no more, while others still can", () => {
  let now = Date.UTC(2026, 0, 1);
  const mayMakeAccount = createAccountLimit(() => now);
  const made = () => Array.from({ length: 1000 }, (_, i) => mayMakeAccount(`2001:db8::${i}`)).filter(Boolean).length;
  const inFirstHour = made();
  assert.ok(inFirstHour >= 20 && inFirstHour <= 100, `${inFirstHour} accounts`);
  assert.ok(mayMakeAccount("192.0.2.1"));
  now += 60 * 60_000;
  assert.equal(made(), inFirstHour);
});
