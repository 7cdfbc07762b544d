import assert from "node:assert/strict";
import { test } from "node:test";
import { loadSkarServers, parseSkarServers } from "./skar-servers.ts";

test("only a list with a complete entry turns the service on", () => {
  const list = parseSkarServers('[{"name":" Local ","address":7,"ws":"ws://x"},{"region":"","name":"B","host":"h"},3]');
  assert.deepEqual(list, { enabled: true, servers: [{ region: "Local", host: "7", ws: "ws://x" }], error: "" });
  for (const [text, error] of [
    ['{"servers":[]}', /^$/],
    ["{}", /no "servers" array/],
    ["null", /no "servers" array/],
    ["<html>", /not JSON/],
  ] as const) {
    const { enabled, error: why } = parseSkarServers(text);
    assert.equal(enabled, false);
    assert.match(why, error);
  }
});

test("a missing file turns the service off and never rejects", async () => {
  const answer = (response: Promise<Response>) => loadSkarServers(() => response);
  assert.equal((await answer(Promise.resolve(new Response("", { status: 404 })))).error, "config HTTP 404");
  assert.equal((await answer(Promise.reject(new Error("no route")))).enabled, false);
});
