import assert from "node:assert/strict";
import { test } from "node:test";
import { settled } from "../lib/testing/until.ts";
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

test("a missing file turns the service off, and a lost request only until the next one", async (t) => {
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const answers = (...responses: readonly (Response | Error)[]) =>
    t.mock.fn(async () => {
      const response = responses[asked.mock.callCount()]!;
      if (response instanceof Error) throw response;
      return response;
    });
  let asked = answers(new Response("", { status: 404 }));
  assert.equal((await loadSkarServers(asked)).error, "config HTTP 404");

  asked = answers(new Error("no route"), new Error("no route"), new Response('[{"region":"Local","host":"h"}]'));
  const list = loadSkarServers(asked);
  for (const requests of [1, 2]) {
    await settled();
    assert.equal(asked.mock.callCount(), requests);
    t.mock.timers.tick(5000);
  }
  assert.equal((await list).enabled, true);
});
