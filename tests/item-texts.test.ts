/** The page's fall-back item texts must equal the engine's, so that the player sees no difference. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { itemLines, itemTitle } from "../engine/language/item-texts.ts";
import { randomItem } from "../engine/server/items/item-generation.ts";
import { createRandom } from "../engine/server/random.ts";
import { sampleGameData } from "../engine/testing/sample-game.ts";
import { writeItem } from "../site/engine/item-bits.ts";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { ITEM_FLAG } from "../site/engine/values.ts";
import { parseItemLines } from "../site/joined/item-lines.ts";
import { createItemText } from "../site/joined/realm-item-text.ts";
import { createRealmTables } from "../site/joined/realm-tables.ts";

test("the page's fall-back texts equal the engine's for a thousand random items", async () => {
  const { read, rows, strings, table } = await sampleGameData();
  const readFile = (path: string) => read(path) ?? assert.fail(`no file ${path}`);
  const lang = { key: strings.byKey, index: strings.byIndex };
  const page = createItemText({ tables: createRealmTables(readFile), lang });
  /** He meets every requirement, so that no line is red. */
  const hero = new Map([STAT.strength, STAT.dexterity, STAT.level].map((stat) => [stat, 1000]));
  const random = createRandom(5);
  for (let i = 0; i < 1000; i++) {
    const find = randomItem(1 + (i % 40), rows, random);
    const item = { ...find, flags: find.flags | ITEM_FLAG.identified };
    const words = { tables: rows, strings, table };
    const [name, baseName = ""] = itemTitle(item, words).split("\n");
    const { lines } = parseItemLines(itemLines(item, hero, words).split("\n").filter(Boolean));
    const described = page.describe(writeItem(item, "wire", rows.itemBits));
    assert.deepEqual([described?.name.trimEnd(), described?.baseName, described?.props], [name, baseName, lines]);
  }
});
