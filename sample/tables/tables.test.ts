import assert from "node:assert/strict";
import { test } from "node:test";
import { objectModeRow } from "../../site/audio/triggers/object-sounds.ts";
import { OBJECT_MODE } from "../../site/engine/values.ts";
import { parseTable, type Table } from "../../site/lib/tables.ts";
import makeTables from "../chapters/tables.ts";
import { STRING_TABLES } from "../texts/string-tables.ts";

const tables = new Map<string, Table>();
for (const { path, bytes } of await makeTables()) tables.set(path.replace(/^.*\\|\.txt$/g, ""), parseTable(bytes));

const table = (name: string) => tables.get(name) as Table;
const cells = (name: string, columns: readonly string[]) =>
  columns
    .flatMap((column) => {
      assert.ok(table(name).columns.includes(column), `${name} has no ${column}`);
      return table(name).lines.map((_, row) => table(name).text(row, column));
    })
    .filter((cell) => cell !== "");

test("no row is blank or has a blank first cell, since readers count lines differently", () => {
  for (const [name, { columns, lines }] of tables) {
    assert.equal(new Set(columns).size, columns.length, name);
    for (const cells of lines.map((line) => line.split("\t"))) {
      assert.equal(cells.length, columns.length, name);
      assert.notEqual(cells[0]?.trim(), "", name);
    }
  }
});

test("a row's number is its id", () => {
  const numbered = { ItemStatCost: "ID", objects: "Id", skills: "Id", Missiles: "Id", Sounds: "Index" };
  for (const [name, column] of Object.entries(numbered))
    table(name).lines.forEach((_, row) => assert.equal(table(name).text(row, column), `${row}`, name));
  const known = { monstats: [271, "hireling"], Overlay: [72, "speech"], Sounds: [5, "cursor_button_click"] } as const;
  for (const [name, [row, id]] of Object.entries(known)) assert.equal(table(name).cell(row, 0), id);
});

test("an object is heard as it begins to open, not once it is open", () => {
  const { NU, OP } = OBJECT_MODE;
  const opening = table("objects").lines.flatMap((_, row) =>
    table("objects").number(row, `frames${OP}`) > 0 ? row : [],
  );
  assert.ok(opening.length > 0);
  for (const row of opening)
    assert.notEqual(
      table("Sounds").text(objectModeRow(row, NU, OP), "FileName"),
      "",
      table("objects").text(row, "Name"),
    );
});

test("stored items keep the field widths that some readers hard-code", () => {
  const widths = [31, 72, 73, 194].map((stat) => table("ItemStatCost").number(stat, "Save Bits"));
  assert.deepEqual(widths, [11, 9, 8, 4]);
  for (const stat of [17, 48, 50, 52, 54, 57]) assert.equal(table("ItemStatCost").text(stat, "Save Param Bits"), "");
});

test("an item's code and hit class are in the columns that are read by position", () => {
  const weapons = table("weapons");
  assert.equal(weapons.cell(weapons.find("code", "hax"), 40), "1hss");
  assert.equal(weapons.column("code"), 3);
});

test("every reference between tables resolves", () => {
  const references: readonly (readonly [string, readonly string[], string, string])[] = [
    ["weapons", ["dropsound"], "Sounds", "Sound"],
    ["armor", ["dropsound"], "Sounds", "Sound"],
    ["misc", ["dropsound"], "Sounds", "Sound"],
    ["monstats", ["step", "idle", "attack", "hurt", "death"], "Sounds", "Sound"],
    ["skills", ["stsound", "prgsound", "dosound", "dosound a"], "Sounds", "Sound"],
    ["Missiles", ["TravelSound", "HitSound"], "Sounds", "Sound"],
    ["SoundEnviron", ["Song", "Day Ambience", "Night Ambience", "Event"], "Sounds", "Index"],
    ["skills", ["skilldesc"], "skilldesc", "skilldesc"],
    ["skills", ["reqskill1", "reqskill2", "reqskill3"], "skills", "skill"],
    ["skills", ["castoverlay"], "Overlay", "overlay"],
    ["skills", ["cltmissile", "cltmissilea"], "Missiles", "Missile"],
    ["states", ["overlay1", "overlay2", "castoverlay", "removerlay"], "Overlay", "overlay"],
    ["Levels", ["mon1", "mon2"], "monstats", "Id"],
    ["Levels", ["Vis0", "Vis1"], "Levels", "Id"],
    ["Levels", ["SoundEnv"], "SoundEnviron", "Index"],
    ["Levels", ["LevelType"], "LvlTypes", "Id"],
    ["charstats", ["weapon"], "weapons", "code"],
    ["magicprefix", ["stat"], "ItemStatCost", "ID"],
    ["magicsuffix", ["stat"], "ItemStatCost", "ID"],
    ...["weapons", "armor", "misc"].map((name) => [name, ["type"], "itemtypes", "code"] as const),
  ];
  for (const [from, columns, to, column] of references) {
    const known = new Set(cells(to, [column]));
    for (const name of cells(from, columns)) assert.ok(known.has(name), `${from} names ${name}, unknown to ${to}`);
  }
  const withs = new Set([...cells("Missiles", ["Missile"]), ...cells("states", ["state"])]);
  for (const name of cells("skills", ["with"])) assert.ok(withs.has(name), name);
});

test("every text that a table asks for is there, once", () => {
  const entries = Object.values(STRING_TABLES).flat();
  const keys = entries.flatMap(({ key }) => key ?? []);
  const numbers = entries.flatMap(({ index }) => index ?? []);
  assert.equal(new Set(keys).size, keys.length);
  assert.equal(new Set(numbers).size, numbers.length);
  assert.ok(
    numbers.every((number) => number < 6000 || number >= 10000),
    "6000 to 9999 are for texts without a number",
  );

  const asked = [
    ...["weapons", "armor", "misc"].flatMap((name) => cells(name, ["code"])),
    ...["magicprefix", "magicsuffix", "rareprefix", "raresuffix"].flatMap((name) => cells(name, ["name"])),
    ...["uniqueitems", "setitems"].flatMap((name) => cells(name, ["index"])),
    ...cells("ItemStatCost", ["descstrpos", "descstrneg", "dgrpstrpos"]),
    ...cells("Levels", ["LevelName"]),
    ...cells("monstats", ["namestr", "typestr"]),
    ...cells("objects", ["namestr"]),
    ...cells("skilldesc", ["str name", "str long", "str short", "str mana"]),
    ...cells("charstats", ["class", "strallskills", "strskilltab1", "strskilltab2", "strskilltab3", "strclassonly"]),
  ];
  const known = new Set(keys);
  assert.deepEqual(
    asked.filter((key) => !known.has(key)),
    [],
  );
});
