import assert from "node:assert/strict";
import { join } from "node:path";
import { test } from "node:test";
import { writeFolder } from "../sample/write-folder.ts";
import { NEEDED, ORDER, type Role, roleFile } from "../site/files/archive-roles.ts";
import { buildMpq } from "../site/files/mpq-build.ts";
import { archiveNotes, damagedSettings, ownArchives, unreadableArchives } from "./own-files.ts";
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

test("what keeps an edition of the game from being played is said at the start", async () => {
  const SAMPLE_LEVELS = "Id\tMap\tX\tY\n";
  const edition = ({ without = "", levels = SAMPLE_LEVELS, language = "eng", engine = false } = {}) => {
    const own = scratchFolder();
    const files = {
      "data\\global\\excel\\Levels.txt": levels,
      [`data\\local\\lng\\${language}\\string.tbl`]: "1\tkey\ttext\n",
      [`data\\local\\ui\\${language}\\exit.dc6`]: "",
    };
    const whole = buildMpq(Object.entries(files).map(([name, text]) => ({ name, data: Buffer.from(text) })));
    const archives = ORDER.filter((role) => role !== without).map(
      (role) => [`retail/${roleFile(role)}`, whole] as const,
    );
    writeFolder(
      own,
      new Map<string, string | Uint8Array>([...archives, ...(engine ? [["engine/q9.js", ""] as const] : [])]),
    );
    return own;
  };
  const needsEngine = /^These are the game's own files, .* Put the game's engine into own\/engine\.$/;
  const needsEnglish = /needs those of its English edition\.$/;
  const cases: readonly (readonly [own: string, notes: readonly RegExp[]])[] = [
    [edition(), []],
    [edition({ levels: "Id\tWarp\n" }), [needsEngine]],
    [edition({ levels: "Id\tWarp\n", engine: true }), []],
    [edition({ language: "deu" }), [needsEnglish]],
    [edition({ language: "deu", levels: "Id\tWarp\n", engine: true }), [needsEnglish]],
    ...ORDER.map((role: Role) => {
      const notes = [
        new RegExp(`^Missing there: ${role}\\.mpq$`),
        new RegExp(`^The game doesn't start without ${role}`),
      ];
      return [edition({ without: role }), NEEDED.includes(role) ? notes : notes.slice(0, 1)] as const;
    }),
  ];
  for (const [own, expected] of cases) {
    const [found, ...notes] = await archiveNotes(own);
    assert.match(found ?? "", /^Archives in own\/retail: /);
    assert.equal(notes.length, expected.length, notes.join());
    for (const [i, note] of notes.entries()) assert.match(note, expected[i]!);
  }
});
