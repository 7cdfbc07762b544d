import assert from "node:assert/strict";
import { test } from "node:test";
import { createLatest, unlessAborted } from "./latest.ts";

test("only the latest is wanted, and none after its end", () => {
  const latest = createLatest();
  const first = latest.begin();
  const second = latest.begin();
  assert.deepEqual([first.aborted, second.aborted], [true, false]);
  latest.end();
  assert.equal(second.aborted, true);
});

test("a wait ends with its signal, and settles as it is without", async () => {
  const latest = createLatest();
  const signal = latest.begin();
  assert.equal(await unlessAborted(signal, Promise.resolve(7)), 7);
  await assert.rejects(unlessAborted(signal, Promise.reject(new Error("failed"))), /failed/);
  const endless = unlessAborted(signal, new Promise(() => {}));
  latest.end();
  await assert.rejects(endless, { name: "AbortError" });
  await assert.rejects(unlessAborted(signal, Promise.reject(new Error("too late"))), { name: "AbortError" });
});
