import assert from "node:assert/strict";
import { join } from "node:path";
import { test } from "node:test";
import { writeFolder } from "../sample/write-folder.ts";
import { buildMpq } from "../site/files/mpq-build.ts";
import { damagedSettings, ownArchives, unreadableArchives } from "./own-files.ts";
import { scratchFolder } from "./scratch-folder.ts";

test("own archives are found in any spelling, and a damaged settings file is named", () => {
  const own = scratchFolder();
  assert.deepEqual([ownArchives(own).found, damagedSettings(own)], [[], []]);
  writeFolder(
    own,
    new Map(
      Object.entries({
        "Retail/Patch_Q9.mpq": "",
        "Retail/Q9DATA.MPQ": "",
        "Retail/notes.json": "not ours",
        "site-config.json": '\ufeff{"invite":"here"}',
        "assets/skar-servers.json": '{"servers": [}',
      }),
    ),
  );
  const { found, missing } = ownArchives(own);
  assert.deepEqual([found, missing.length], [["patch_q9.mpq", "q9data.mpq"], 9]);
  const [fault, ...others] = damagedSettings(own);
  assert.ok(fault?.startsWith(`${join(own, "assets/skar-servers.json")} is damaged. Unexpected token`), fault);
  assert.deepEqual(others, []);
});

test("an archive that the page would do without is named, with what is wrong", async () => {
  const own = scratchFolder();
  const archive = buildMpq([{ name: "a", data: new Uint8Array(5000) }]);
  const files = {
    "Q9DATA.mpq": archive,
    "q9sfx.mpq": archive.subarray(0, 4000),
    "q9char.mpq": "<html>",
    "notes.txt": "",
  };
  writeFolder(join(own, "retail"), new Map(Object.entries(files)));
  assert.deepEqual((await unreadableArchives(own)).sort(), [
    `${join(own, "retail/q9char.mpq")} can't be read: it is no archive of this game`,
    `${join(own, "retail/q9sfx.mpq")} can't be read: its end is missing`,
  ]);
});
