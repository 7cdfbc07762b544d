import assert from "node:assert/strict";
import { test } from "node:test";
import { OBJECTS_TABLE_ROW } from "../../site/engine/records/engine-files.ts";
import { engineWithArchives } from "../testing/engine.ts";

const LNG = "data\\local\\lng\\eng\\";
const XL = "data\\global\\excel\\";

const { engine } = engineWithArchives(
  {
    [`${LNG}patchstring.tbl`]: "10005\tgreeting\tpatched\n",
    [`${XL}Levels.txt`]: "Id\tLevelName\tEntryFile\r\n0\tlvlNull\t\r\n40\tlvlHaven\tport\r\n",
    [`${XL}monstats.txt`]: "Id\tnamestr\tpixheight\r\nnone0\t\t\r\nhusk\tnmHusk\t70\r\n",
    [`${XL}objects.txt`]: "Id\tnamestr\toperate\tnameoffset\r\n0\t\t\t\r\n1\tobjFire\twaypoint\t-40\r\n",
  },
  {
    [`${LNG}string.tbl`]:
      "12\tgreeting\told\n13\t\ttwo\\nlines\\\\n\\tÿc4gold\n\tnmHusk\tHusk\n\tobjFire\tGlühe\n5382\t\t\n",
    [`${LNG}expansionstring.tbl`]: "20003\tgreeting\texpansion\n",
  },
);

test("texts come by index, and by key from the latest table", () => {
  assert.equal(engine.text("q9_lang_string", "greeting"), "patched");
  assert.equal(engine.call("q9_lang_index", "greeting"), 10005);
  assert.equal(engine.text("q9_lang_string_by_index", 12), "old");
  assert.equal(engine.text("q9_lang_string_by_index", 20003), "expansion");
  assert.equal(engine.text("q9_lang_string_by_index", 13), "two\nlines\\n\tÿc4gold");
  assert.equal(engine.text("q9_lang_string_by_index", 14), "");
  assert.deepEqual([engine.text("q9_lang_string", "none"), engine.call("q9_lang_index", "none")], ["", 5382]);
});

test("data tables name levels and monsters", () => {
  assert.equal(engine.text("q9_level_name", 40), "lvlHaven");
  assert.equal(engine.text("q9_level_entry_file", 40), "port");
  assert.equal(engine.text("q9_level_name", 1), "");
  assert.equal(engine.text("q9_lang_string_by_index", engine.call("q9_monster_name_str", 1)), "Husk");
  assert.equal(engine.call("q9_monster_name_str", 0), -1);
  assert.equal(engine.call("q9_monster_name_str", 900), -1);
  assert.deepEqual(
    [0, 1].map((id) => engine.call("q9_monstats2_pixheight", id)),
    [-1, 70],
  );
});

test("the objects lie in engine memory, one row each", () => {
  const [base = 0, count] = engine.text("q9_datatbl", "objects").split(":").map(Number);
  assert.equal(count, 2);
  const row = OBJECTS_TABLE_ROW.read(engine.view(base + OBJECTS_TABLE_ROW.size, OBJECTS_TABLE_ROW.size));
  assert.deepEqual([row.name, row.subclass, row.nameOffset], ["Glühe", 0x40, -40]);
  assert.equal(engine.text("q9_datatbl", "monstats"), "");
});
