import assert from "node:assert/strict";
import { mock, test } from "node:test";
import { setImmediate } from "node:timers/promises";
import { followDownloads } from "./downloads.ts";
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
    getElementById() {},
    createElement: () => new EventTarget(),
  };
  const window: { __q9?: { ready: boolean; error?: string }; Module?: object; fetch?: typeof fetch } = {
    __q9: { ready: false },
  };
  Object.assign(globalThis, { document, window });
  return { body, window };
}

test("two minutes in which nothing arrives are reported, and the game begins when the rest comes after all", async () => {
  mock.timers.enable({ apis: ["setInterval"] });
  const { body, window } = fakePage();
  // The engine's download, whose pieces the test lets through.
  let send = (_bytes: Uint8Array) => {};
  const start = (out: ReadableStreamDefaultController) => {
    send = (bytes) => out.enqueue(bytes);
  };
  Object.assign(window, { fetch: async () => new Response(new ReadableStream({ start })) });
  const downloads = followDownloads();
  const pass = async (seconds: number) => {
    mock.timers.tick(seconds * 1000);
    await setImmediate();
  };
  limitStart(downloads, () => {});
  body.add("door");
  await pass(600);
  body.delete("door");
  Object.assign(window, { Module: {} });
  await window.fetch?.("q9.wasm");
  const follower = window.fetch!;
  const later: typeof fetch = (...asked) => follower(...asked);
  window.fetch = later;
  for (let minute = 0; minute < 20; minute++) {
    send(new Uint8Array(9));
    await setImmediate();
    await pass(60);
  }
  assert.ok(!body.has("unsupported"), "a large engine on a slow line");

  await pass(60);
  assert.ok(!body.has("unsupported"));
  await pass(1);
  assert.ok(body.has("unsupported"), "a download that stands still");
  Object.assign(window, { __q9: { ready: true }, __q9Shell: {} });
  await pass(1);
  assert.ok(!body.has("unsupported"), "the engine has come");
  assert.equal(window.fetch, later, "what has replaced it meanwhile stays");

  Object.assign(window, { __q9: { ready: false } });
  limitStart(downloads, () => {});
  await pass(121);
  assert.ok(body.has("unsupported"), "an engine that has come and never starts");
  failBoot("it broke", () => {});
  Object.assign(window, { __q9: { ready: true, error: "it broke" } });
  await pass(1);
  assert.ok(body.has("unsupported"), "a failure stays");
});
