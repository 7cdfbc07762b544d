import assert from "node:assert/strict";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { get } from "node:http";
import { json } from "node:stream/consumers";
import { test } from "node:test";
import { SKAR_CONFIG_URL } from "../site/online/skar-servers.ts";
import { listLocalRegion, wantsService } from "./online-service.ts";
import { startServer } from "./server.ts";

test("the service runs unasked only for this machine and without a list of the player's own", () => {
  const cases = [
    { host: "127.0.0.1", service: false, hasOwnList: false, runs: true },
    { host: "127.0.0.1", service: false, hasOwnList: true, runs: false },
    { host: "0.0.0.0", service: false, hasOwnList: false, runs: false },
    { host: "0.0.0.0", service: true, hasOwnList: false, runs: true },
    { host: "0.0.0.0", service: true, hasOwnList: true, runs: true },
  ];
  for (const { runs, ...start } of cases) assert.equal(wantsService(start), runs, JSON.stringify(start));
});

test("the region is listed under the name by which the visitor reached the server", async (t) => {
  const { server, address, documents } = await startServer({ folders: [], host: "127.0.0.1", port: 0 });
  t.after(() => server.close());
  listLocalRegion(documents, "https://192.0.2.1:8080/");
  const host = "forge.example:8443";
  const [response] = await once(get(address + SKAR_CONFIG_URL, { headers: { host }, agent: false }), "response");
  assert.deepEqual(await json(response), { servers: [{ region: "Local", host, ws: `wss://${host}/skrn` }] });
});

test("a second Ctrl+C doesn't cut the last save short", async () => {
  const script = `
    const { readSync, writeSync } = await import("node:fs");
    const { stopAtExit } = await import(${JSON.stringify(new URL("online-service.ts", import.meta.url))});
    stopAtExit(() => {
      writeSync(1, "saving ");
      readSync(0, new Uint8Array(1));
      writeSync(1, "saved");
    });
    setInterval(() => {}, 1000);
    writeSync(1, "playing ");`;
  const child = spawn(process.execPath, ["--import", "tsx", "--input-type=module", "-e", script]);
  let said = "";
  for await (const words of child.stdout) {
    said += words;
    child.kill("SIGINT");
    if (said.endsWith("saving ")) child.stdin.end("go on");
  }
  assert.equal(said, "playing saving saved");
});
