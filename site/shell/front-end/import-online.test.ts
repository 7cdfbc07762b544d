import assert from "node:assert/strict";
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { pathToFileURL } from "node:url";
import { scratchFolder } from "../../../play/scratch-folder.ts";
import { importOnline } from "./import-online.ts";

test("after a lost download the code is asked for at another address, and then kept", async () => {
  const host = scratchFolder();
  const neighbour = pathToFileURL(join(host, "gameplay-shell.js")).href;
  await assert.rejects(importOnline(neighbour));
  writeFileSync(join(host, "package.json"), '{"type":"module"}');
  writeFileSync(join(host, "online.js"), "export const address = import.meta.url;");
  const online = (await importOnline(neighbour)) as unknown as { address: string };
  assert.match(online.address, /online\.js\?1$/);
  assert.equal(await importOnline(neighbour), online);
});
