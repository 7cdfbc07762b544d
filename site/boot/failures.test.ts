import assert from "node:assert/strict";
import { mock, test } from "node:test";
import { setImmediate } from "node:timers/promises";
import { createDownloads } from "./downloads.ts";
import { failBoot, limitStart } from "./failures.ts";

/** As much of a page as the failure screen touches. */
function fakePage() {
  const body = new Set<string>();
  const classList = {
    contains: (name: string) => body.has(name),
    add: (name: string) => body.add(name),
    remove: (name: string) => body.delete(name),
  };
  const document = {
    baseURI: "http://host/",
    body: { classList },
    documentElement: { classList },
    querySelector() {},
    querySelectorAll: () => [],
  };
  const window: { __q9?: { ready: boolean; error?: string }; Module?: object } = { __q9: { ready: false } };
  Object.assign(globalThis, { document, window });
  return { body, window };
}

test("two minutes in which nothing arrives are reported, and the game begins when the rest comes after all", async (t) => {
  mock.timers.enable({ apis: ["setInterval"] });
  const { body, window } = fakePage();
  const host = { isThere: true };
  const arrived = t.mock.method(performance, "getEntriesByName", () => []);
  const downloads = createDownloads(async () => assert.ok(host.isThere));
  const pass = async (seconds: number) => {
    mock.timers.tick(seconds * 1000);
    await setImmediate();
  };
  limitStart(downloads, () => {});
  body.add("door");
  await pass(600);
  body.delete("door");
  Object.assign(window, { Module: {} });
  downloads.expect("q9.js");
  for (let minute = 0; minute < 20; minute++) await pass(60);
  assert.ok(!body.has("unsupported"), "a large engine on a slow line");

  host.isThere = false;
  await pass(119);
  assert.ok(!body.has("unsupported"));
  await pass(1);
  assert.ok(body.has("unsupported"), "a host that is gone");
  Object.assign(window, { __q9: { ready: true }, __q9Shell: {} });
  await pass(1);
  assert.ok(!body.has("unsupported"), "the engine has come");

  host.isThere = true;
  Object.assign(window, { __q9: { ready: false } });
  arrived.mock.mockImplementation(() => [{}] as never);
  limitStart(downloads, () => {});
  await pass(120);
  assert.ok(body.has("unsupported"), "an engine that has come and never starts");
  failBoot("it broke", () => {});
  Object.assign(window, { __q9: { ready: true, error: "it broke" } });
  await pass(1);
  assert.ok(body.has("unsupported"), "a failure stays");
});
