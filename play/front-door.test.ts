import assert from "node:assert/strict";
import { join } from "node:path";
import { test } from "node:test";
import { writeFolder } from "../sample/write-folder.ts";
import { readFolder } from "./build.ts";
import { buildFrontDoorSite } from "./front-door.ts";
import { scratchFolder } from "./scratch-folder.ts";

test("the public site has no game archives, and keeps the owner's settings", () => {
  const folder = scratchFolder();
  const [own, site, output] = [join(folder, "own"), join(folder, "site"), join(folder, "output")];
  writeFolder(own, new Map(Object.entries({ "Retail/Q9DATA.MPQ": "", "site-config.json": '{"invite":"here"}' })));
  writeFolder(site, new Map(Object.entries({ "index.html": "page", "site-config.json": "{}" })));

  buildFrontDoorSite([own, site], output);
  assert.deepEqual(
    Object.fromEntries(readFolder(output).map(([path, bytes]) => [path, Buffer.from(bytes).toString()])),
    {
      "index.html": "page",
      "site-config.json": '{"invite":"here","assets":"byo"}',
    },
  );
});
