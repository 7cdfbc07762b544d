import assert from "node:assert/strict";
import { test } from "node:test";
import { createExperienceTable, createSkillTable, createWaypointTable } from "./hero-progress-tables.ts";
import { createRealmTables } from "./realm-tables.ts";
import { tableFiles } from "./testing/table-files.ts";

test("the divider between the editions is no row", () => {
  const names = Array.from({ length: 32 }, (_, i) => `Row${i}`);
  const lines = [["class", "InvLeft"], ...names.map((name, i) => [name, i])];
  lines.splice(13, 0, [" EXPANSION ", ""]);
  const { inventory, belt } = createRealmTables(
    tableFiles({
      inventory: lines,
      belts: [["name", "NumBoxes", "box1left"], ...Array.from({ length: 14 }, (_, i) => [`b${i}`, 1, i])],
    }),
  );
  assert.deepEqual(
    [inventory.gridAt(12)?.[0], inventory.gridAt(12, 0)?.[0], inventory.gridAt(40), inventory.grid("ROW5")?.[0]],
    [28, 12, null, 5],
  );
  assert.deepEqual([belt.boxes(2)?.[0]?.left, belt.boxes(2, 0)?.[0]?.left, belt.boxes(7)], [9, 2, null]);
  assert.deepEqual([inventory.playerRow(0), inventory.playerRow(7)], ["amazon", null]);
});

test("items are numbered through their three files, and a type knows its ancestors", () => {
  const header = ["code", "invwidth", "belt", "name"];
  const { items, types } = createRealmTables(
    tableFiles({
      weapons: [header, ["hax", 0, 5, "Hand Axe"], ["", 1, 1, "no item"]],
      armor: [header, ["cap", "", "", "Cap"], ["lbl", 2, 0, "Sash"]],
      misc: [header, ["gld", 1, 3, "Gold"]],
      itemtypes: [
        ["code", "equiv1", "equiv2"],
        ["axe", "mele", "loop"],
        ["loop", "axe", ""],
        ["mele", "weap", ""],
      ],
    }),
  );
  assert.deepEqual(
    [0, 1, 2, 3, 4].map((classId) => items.byClass(classId)?.code),
    ["hax", "cap", "lbl", "gld", undefined],
  );
  assert.deepEqual([items.byCode(0x20706163)?.classId, items.byClass(0)?.invWidth], [1, 1]);
  assert.deepEqual(
    [0, 1, 2, 3].map((classId) => items.byClass(classId)?.belt),
    [-1, -1, 0, -1],
  );
  assert.deepEqual([types.is("axe", "weap"), types.is("axe", "armo"), types.is("", "weap")], [true, false, false]);
});

test("levels, creatures, affixes and skills have defaults for what the files lack", () => {
  const { levels, monsters, affixes, skills } = createRealmTables(
    tableFiles({
      levels: [
        ["Id", "Rain"],
        [0, 0],
        [2, 1],
      ],
      monstats: [
        ["Id", "npc", "interact"],
        ["fallen", "", ""],
        ["smith", 1, 1],
      ],
      raresuffix: [["name"], ["Bite"], ["Expansion"], ["Edge"]],
      rareprefix: [["name"], ["Dire"]],
      magicprefix: [
        ["Name", "levelreq"],
        ["Sharp", 5],
      ],
      skills: [
        ["skill", "*Id", "skilldesc", "mana", "lvlmana", "manashift", "minmana"],
        ["Bolt", 36, "bolt", 2, 1, 8, 1],
        ["Spark", 38, "spark", 1, 0, 6, 1],
      ],
      skilldesc: [
        ["skilldesc", "str name"],
        ["bolt", "skillname36"],
      ],
    }),
  );
  assert.deepEqual([2, 0, 99].map(levels.rain), [1, 0, -1]);
  assert.equal(levels.levelType(2), -1);
  assert.deepEqual([0, 1, 9].map(monsters.isNpc), [false, true, false]);
  assert.deepEqual(
    [1, 2, 3, 4, 0].map((id) => affixes.rare(id)?.key),
    ["Bite", "Edge", "Dire", undefined, undefined],
  );
  assert.deepEqual([affixes.magicPrefix(1), affixes.magicPrefix(0)], [{ key: "Sharp", levelReq: 5 }, null]);
  assert.deepEqual([skills.nameKey(36), skills.nameKey(38), skills.nameKey(1)], ["skillname36", "", ""]);
  assert.deepEqual(
    [skills.manaCost(36, 1), skills.manaCost(36, 5), skills.manaCost(38, 3), skills.manaCost(36, 0)],
    [512, 1536, 256, 0],
  );
});

test("a file that could not be read is read again after a few seconds", (t) => {
  let isThere = false;
  let now = 0;
  t.mock.method(performance, "now", () => now);
  const files = tableFiles({ monstats: [["npc"], [1]] });
  const { monsters } = createRealmTables((path) => {
    if (!isThere) throw new Error("not mounted");
    return files(path);
  });
  assert.throws(() => monsters.isNpc(0), /not mounted/);
  isThere = true;
  now = 5000;
  assert.equal(monsters.isNpc(0), true);
});

test("experience, waypoints and skill trees", () => {
  const files = tableFiles({
    experience: [
      ["Level", "Amazon"],
      ["MaxLvl", 99],
      [0, 0],
      [1, 500],
      [2, 1500],
    ],
    levels: [
      ["Id", "Act", "Waypoint", "LevelName"],
      [40, 1, 9, "c"],
      [1, 0, 0, "a"],
      [2, 0, 255, "b"],
      ["", 0, 3, "x"],
    ],
    skills: [
      ["skill", "Id", "charclass", "skilldesc", "maxlvl", "reqskill1", "reqskill2", "skpoints", "ingame"],
      ["Attack", 0, "", "attack", 0, "", "", "", 1],
      ["Alpha", 6, "ama", "alpha", 0, "", "", "", 1],
      ["Beta", 7, "ama", "beta", 3, "ALPHA", "nobody", "f", 0],
      ["Spark", 36, "sor", "beta", 0, "", "", "", 1],
    ],
    skilldesc: [
      ["skilldesc", "skillpage", "str name", "dsc2line4"],
      ["attack", 0],
      ["alpha", 1, "a", 5],
      ["beta", 2],
    ],
  });
  const experience = createExperienceTable(files);
  assert.deepEqual([experience.start(1, 0), experience.start(2, 0), experience.next(2, 0)], [0, 500, 1500]);
  assert.deepEqual([experience.next(3, 0), experience.next(2, 1)], [null, null]);
  assert.deepEqual(
    createWaypointTable(files)
      .all()
      .map(({ levelId }) => levelId),
    [1, 40],
  );

  const { classSkills } = createSkillTable(files, (key) => (key === "a" ? 0x10005 : 0));
  const [alpha, beta, none] = classSkills(0);
  assert.deepEqual([alpha?.id, alpha?.nameStr, alpha?.manaLine, alpha?.maxLevel], [6, 5, true, 20]);
  assert.deepEqual([beta?.reqSkills, beta?.maxLevel, beta?.costFormula, beta?.inGame], [[6], 3, true, false]);
  assert.deepEqual([none, classSkills(1)[0]?.id, classSkills(7)], [undefined, 36, []]);
  assert.equal(classSkills(0), classSkills(0));
});

test("an empty prerequisite cell does not match a skill without a name", () => {
  const files = tableFiles({
    skilldesc: [
      ["skilldesc", "skillpage"],
      ["alpha", 1],
    ],
    skills: [
      ["skill", "id", "charclass", "skilldesc", "reqskill1"],
      ["", 5],
      ["Alpha", 6, "ama", "alpha", ""],
    ],
  });
  assert.deepEqual(createSkillTable(files, () => 0).classSkills(0)[0]?.reqSkills, []);
});
