import assert from "node:assert/strict";
import { mock, test } from "node:test";
import { limitStart } from "./failures.ts";

/** As much of a page as the failure screen touches. */
function fakePage() {
  const body = new Set<string>();
  const classList = { contains: (name: string) => body.has(name), add: (name: string) => body.add(name), remove() {} };
  const document = {
    body: { classList },
    documentElement: { classList },
    querySelector() {},
    querySelectorAll: () => [],
  };
  const window: { __q9?: { ready: boolean; error?: string }; Module?: object } = { __q9: { ready: false } };
  Object.assign(globalThis, { document, window });
  return { body, window };
}

test("an engine that never starts fails the boot after two minutes, the player's time at the front door not counted", () => {
  mock.timers.enable({ apis: ["setInterval"] });
  const { body, window } = fakePage();
  limitStart(() => {});
  body.add("door");
  mock.timers.tick(600_000);
  body.delete("door");
  window.Module = {};
  mock.timers.tick(119_000);
  assert.equal(window.__q9?.error, undefined);
  mock.timers.tick(1000);
  assert.match(window.__q9?.error ?? "", /in vain for the engine to start/);
  assert.ok(body.has("unsupported"));
});
