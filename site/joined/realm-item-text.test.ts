/*
 * Checks tooltip text against small tables built in memory. Items are written as wire bits by
 * `bitsOf`, read back by `text.describe`, and compared with the expected title, lines and colours,
 * so each case covers the encoder, the decoder and the text builder together. The last test puts a
 * fake engine before that path and checks which source supplies a tip. The expected numbers depend
 * on the table rows, the word lists and the hero's level set up here, so a change to one of these
 * can move results in several tests.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { type ItemBits, type ItemBitTables, PLAIN_ITEM, writeItem } from "../engine/item-bits.ts";
import { fakeEngine } from "../engine/testing/fake-engine.ts";
import { ITEM_FLAG, ITEM_QUALITY } from "../engine/values.ts";
import { createItemTips } from "./item-tips.ts";
import type { RealmItemView } from "./item-view.ts";
import { createItemText } from "./realm-item-text.ts";
import { createRealmTables } from "./realm-tables.ts";
import { tableFiles } from "./testing/table-files.ts";

/**
 * Rows are matched to these headings by position, so a heading inserted in the middle shifts the
 * values of each item row below. A row may stop early, as the potion's does after its level.
 */
const itemColumns = [
  ...["code", "name", "type", "level", "levelreq", "reqstr", "reqdex", "maxac", "durability"],
  ...["mindam", "maxdam", "stackable", "invwidth", "invheight"],
];
/**
 * The order must match the rows of `STATS`, which hold values without names. An empty string in a
 * row keeps the place of a column that the stat doesn't use.
 */
const statColumns = [
  ...["Stat", "*ID", "Save Bits", "Save Add", "Save Param Bits", "ValShift", "descpriority", "descfunc", "descval"],
  ...["descstrpos", "descstrneg", "dgrp", "dgrpfunc", "dgrpval", "dgrpstrpos", "op", "op param", "op base"],
];
/** Stats by id: bits, add, parameter bits, shift, priority, func, val, texts, group, growth. */
const STATS: readonly (readonly (string | number)[])[] = [
  ["strength", 0, 8, 32, 0, 0, 67, 1, 1, "ModStr", "ModStrNeg"],
  ["energy", 1, 8, 32, 0, 0, 61, 1, 1, "ModEnergy", "", 1, 1, 1, "ModAll"],
  ["dexterity", 2, 8, 32, 0, 0, 65, 1, 1, "ModDex", "", 1, 1, 1, "ModAll"],
  ["level", 12, 7, 0],
  ["mindamage", 21, 6, 0, 0, 0, 127, 1, 1, "ModMin"],
  ["maxdamage", 22, 7, 0, 0, 0, 126, 1, 1, "ModMax"],
  ["defence", 31, 11, 10, 0, 0, 71, 1, 1, "ModAc"],
  ["firemin", 48, 8, 0, 0, 0, 102, 1, 1, "x"],
  ["firemax", 49, 9, 0],
  ["poisonmin", 57, 10, 0, 0, 0, 92, 1, 1, "x"],
  ["poisonmax", 58, 10, 0],
  ["poisonlength", 59, 9, 0],
  ["durability", 72, 9, 0],
  ["maxdurability", 73, 8, 0],
  ["skilltab", 188, 3, 0, 16, 0, 150, 14, "", "unused"],
  ["sockets", 194, 4, 0],
  ["charged", 204, 16, 0, 16, 0, 1, 24, "", "Charges"],
  ["strperlevel", 220, 6, 0, 0, 0, 67, 1, 1, "ModStr", "", "", "", "", "", 2, 3, 12],
];
/**
 * Row positions matter here. Magic affixes are numbered from 1, so prefix 2 is "Sharp", while
 * unique items are numbered from 0, so 0 is "Gull". Rare names share one numbering with the
 * suffixes first: 1 is "Bite" and 2 is "Dire".
 */
const tables = createRealmTables(
  tableFiles({
    weapons: [itemColumns, ["axe", "Axe", "axe", 3, 2, 10, 0, 0, 20, 4, 7, "", 2, 3]],
    armor: [itemColumns, ["cap", "Cap", "head", 1, 0, 0, 0, 5, 12, "", "", "", 1, 1]],
    misc: [itemColumns, ["hp1", "Potion", "heal", 1]],
    itemtypes: [["code", "equiv1"]],
    itemstatcost: [statColumns, ...STATS],
    magicprefix: [
      ["name", "levelreq"],
      ["Rusty", 1],
      ["Sharp", 5],
    ],
    magicsuffix: [
      ["name", "levelreq"],
      ["of Haste", 9],
    ],
    rareprefix: [["name"], ["Dire"]],
    raresuffix: [["name"], ["Bite"]],
    uniqueitems: [
      ["index", "lvl req"],
      ["Gull", 4],
    ],
    charstats: [
      ["class", "StrSkillTab2", "StrClassOnly"],
      ["Amazon", "a"],
      ["Sorceress", "TabFire", "SorOnly"],
    ],
    skills: [
      ["skill", "*Id", "skilldesc"],
      ["Bolt", 36, "bolt"],
    ],
    skilldesc: [
      ["skilldesc", "str name"],
      ["bolt", "BoltName"],
    ],
  }),
);

/**
 * Words looked up by key. The formats differ from one another on purpose, so that an expected line
 * shows which key was used, for example the single fire value against the range.
 */
const WORDS: Readonly<Record<string, string>> = {
  axe: "Axe",
  cap: "Cap",
  hp1: "Potion",
  ModStr: "to Strength",
  ModStrNeg: "Strength",
  ModEnergy: "to Energy",
  ModDex: "to Dexterity",
  ModAll: "to all",
  strModFireDamage: "+%d fire",
  strModFireDamageRange: "%d-%d fire",
  strModPoisonDamageRange: "%d-%d poison over %d s",
  TabFire: "+%d to Fire",
  SorOnly: "(Sorceress)",
  BoltName: "Bolt",
  Charges: "(%d/%d)",
  Hiquality: "Superior",
  gone: "",
};
const INDEXED: Readonly<Record<number, string>> = {
  3457: "Durability:",
  3458: "Strength:",
  3461: "Defence:",
  3463: "of",
  3464: "to",
  3465: "Damage:",
  3453: "Socketed",
  3469: "Level:",
  21249: "Level",
  22745: "Ethereal",
};
/**
 * A key or index that is unknown gives an empty string, and the text builder takes that as having
 * no word.
 */
const lang = {
  // Affix and special names translate to themselves, which saves listing them in `WORDS`.
  key: (name: string) => WORDS[name] ?? (/^(Rusty|Sharp|of Haste|Dire|Bite|Gull)$/.test(name) ? name : ""),
  index: (index: number) => INDEXED[index] ?? "",
};
/**
 * Only stat 12, the hero's level, has a value. The growing strength property needs it: 5 for each
 * level, times 16, divided by 2 to the power of 3, makes 10.
 */
const text = createItemText({ tables, lang, heroStat: (stat) => (stat === 12 ? 16 : undefined) });

const KINDS: Readonly<Record<string, "weapons" | "armor" | "misc">> = { axe: "weapons", cap: "armor", hp1: "misc" };
/**
 * The writer gets its stat layouts from the same tables that the decoder reads, so both agree on
 * the width of each field. Ids without a row stay undefined.
 */
const BITS: ItemBitTables = {
  kinds: { get: (code) => ({ table: KINDS[code] ?? "misc", stackable: false, types: new Set() }) },
  stats: Array.from({ length: 300 }, (_, id) => tables.stats.get(id) ?? undefined),
};
/**
 * Durability defaults to 12 of 12, which is why most expected lists hold a durability line.
 * Whatever a case passes in overrides these defaults.
 */
const bitsOf = (item: Partial<ItemBits>) =>
  writeItem({ ...PLAIN_ITEM, durabilityMax: 12, durability: 12, ...item }, "wire", BITS);
const property = (stat: number, values: number[], parameter = 0) => ({ stat, parameter, values });
const propsOf = (item: Partial<ItemBits>) => text.describe(bitsOf(item))?.props;

// The level line shows the higher of the two affix requirements, 5 for "Sharp" and 9 for "of
// Haste"; the item's own level of 20 doesn't appear. Defence is the item's 4, not the 5 in the
// table.
test("a magic helm has its name, its defence and its property", () => {
  const helm = text.describe(
    bitsOf({
      code: "cap",
      level: 20,
      quality: ITEM_QUALITY.magic,
      prefix: 2,
      suffix: 1,
      defence: 4,
      properties: [property(0, [5])],
    }),
  );
  assert.deepEqual(helm, {
    name: "Sharp Cap of Haste",
    baseName: "",
    quality: 4,
    flags: 0x10,
    props: ["Defence: 4", "Durability: 12 of 12", "Level: 9", "+5 to Strength"],
    propColours: [0, 0, 0, 3],
  });
});

test("titles follow the quality", () => {
  // Each case is an item, its name and, where the name hides the kind of item, its base name. A
  // prefix alone leaves a blank at the end, and clearing the flags makes the magic item
  // unidentified, so its prefix is dropped. Unique number 7 has no row and falls back to the plain
  // name.
  const cases: readonly (readonly [Partial<ItemBits>, string, string?])[] = [
    [{ quality: ITEM_QUALITY.magic, prefix: 1 }, "Rusty Cap "],
    [{ quality: ITEM_QUALITY.magic }, "Cap"],
    [{ quality: ITEM_QUALITY.magic, prefix: 1, flags: 0 }, "Cap"],
    [{ quality: ITEM_QUALITY.superior }, "Superior Cap"],
    [{ quality: ITEM_QUALITY.rare, names: [2, 1] }, "Dire Bite", "Cap"],
    [{ quality: ITEM_QUALITY.unique, fileIndex: 0 }, "Gull", "Cap"],
    [{ quality: ITEM_QUALITY.unique, fileIndex: 7 }, "Cap"],
    [{ code: "hp1", flags: ITEM_FLAG.compact }, "Potion"],
  ];
  for (const [item, name, baseName = ""] of cases) {
    const described = text.describe(bitsOf({ code: "cap", ...item }));
    assert.deepEqual([described?.name, described?.baseName], [name, baseName]);
  }
  assert.deepEqual(propsOf({ code: "hp1", flags: ITEM_FLAG.compact }), []);
  // A code that is in no item table makes the whole description null, not an item without a name.
  assert.equal(text.describe(bitsOf({ code: "zzz" })), null);
});

test("a weapon's damage includes its base values and its properties", () => {
  const first = (item: Partial<ItemBits>) => {
    const axe = text.describe(bitsOf({ code: "axe", ...item }));
    return [axe?.props[0], axe?.propColours[0]];
  };
  assert.deepEqual(first({}), ["Damage: 4 to 7", 0]);
  // Ethereal adds half and cuts the fraction: 4 becomes 6, and 7 becomes 10.5, shown as 10.
  assert.deepEqual(first({ flags: ITEM_FLAG.identified | ITEM_FLAG.ethereal }), ["Damage: 6 to 10", "v"]);
  // Inferior keeps three quarters: 4 becomes 3, and 7 becomes 5.25, shown as 5.
  assert.deepEqual(first({ quality: ITEM_QUALITY.inferior }), ["Damage: 3 to 5", "v"]);
  // Stats 21 and 22 go into the damage line, 4 + 1 and 7 + 3, and must not appear again as
  // property lines.
  const sharper = { properties: [property(21, [1]), property(22, [3])] };
  assert.deepEqual(propsOf({ code: "axe", ...sharper }), [
    "Damage: 5 to 10",
    "Durability: 12 of 12",
    "Strength: 10",
    "Level: 2",
  ]);
  // Nine sockets are written but six are shown. The ethereal flag takes 10 off the strength
  // requirement of 10, and the line stays even at 0.
  const open = { flags: ITEM_FLAG.identified | ITEM_FLAG.ethereal | ITEM_FLAG.socketed, sockets: 9 };
  assert.deepEqual(propsOf({ code: "axe", ...open })?.slice(2), ["Strength: 0", "Level: 2", "Ethereal, Socketed (6)"]);
});

test("property lines are formatted by their tables", () => {
  // Several values are packed. Parameter `(1 << 3) | 1` is class 1 with its second skill tab; the
  // charges hold 9 at most above 4 left, with skill 36 above level 3. The poison case fits 100 ×
  // 128 / 256 = 50 and 128 / 25, cut to 5 seconds. Energy and dexterity merge into one line only
  // when both are present and equal; otherwise the higher priority, 65 for dexterity, comes first.
  const cases: readonly (readonly [ReturnType<typeof property>[], string[]])[] = [
    [[property(0, [-2])], ["-2 Strength"]],
    [[property(48, [5, 5])], ["+5 fire"]],
    [[property(48, [5, 9])], ["5-9 fire"]],
    [[property(57, [100, 200, 128])], ["50-100 poison over 5 s"]],
    [[property(188, [2], (1 << 3) | 1)], ["+2 to Fire (Sorceress)"]],
    [[property(204, [(9 << 8) | 4], (36 << 6) | 3)], ["Level 3 Bolt (4/9)"]],
    [[property(220, [5])], ["+10 to Strength"]],
    [[property(1, [3]), property(2, [3])], ["+3 to all"]],
    [
      [property(1, [3]), property(2, [4])],
      ["+4 to Dexterity", "+3 to Energy"],
    ],
    [[property(1, [3])], ["+3 to Energy"]],
  ];
  for (const [properties, lines] of cases) {
    // A maximum durability of 0 removes the durability line, leaving the property lines alone to
    // compare.
    assert.deepEqual(propsOf({ code: "cap", durabilityMax: 0, properties }), lines, JSON.stringify(properties));
  }
  // The item's own 3 strength and the runeword's 4 must be summed into one line of 7, not listed
  // twice.
  const runeword = { flags: ITEM_FLAG.identified | ITEM_FLAG.runeword, runewordProperties: [property(0, [4])] };
  assert.deepEqual(propsOf({ code: "cap", durabilityMax: 0, properties: [property(0, [3])], ...runeword }), [
    "+7 to Strength",
  ]);
});

test("a tooltip uses the engine's text, then the fall-back, then just the name", () => {
  // The code is "cap" padded with a blank, its first letter in the lowest byte.
  const view = { id: 9, classId: 1, code: 0x20706163, quality: 4, itemFlags: 0x10 } as RealmItemView;
  let linesAsked = 0;
  // The first line is the name and the second the base name; the zero byte ends the text.
  const titles: Readonly<Record<number, string>> = { 9: "Gull\nAxe\0" };
  const fake = fakeEngine({
    q9_realm_client_item_title(guid: number, out: bigint) {
      if (!titles[guid]) return 0;
      fake.write(out, new TextEncoder().encode(titles[guid]));
      return 1;
    },
    // Ids up to 10 get lines, though only 9 has a title. The byte 1 starts a colour mark and the
    // character after it is the colour, so "3" gives 3 and "v" stays a letter. The empty line is
    // dropped, and a line without a mark gets colour 0.
    q9_realm_client_item_lines(guid: number, out: bigint) {
      linesAsked++;
      if (guid > 10) return 0;
      fake.write(out, new TextEncoder().encode("\u00013blue\n\u0001vmixed\n\nplain\0"));
      return 1;
    },
  });
  const bits = bitsOf({ code: "cap", quality: ITEM_QUALITY.magic, prefix: 1 });
  const { realmItemTip, realmItemName } = createItemTips({
    engine: fake.engine,
    lang,
    items: tables.items,
    describe: text.describe,
    // Only item 11 has bits to fall back on, so 10 and 12 must end with just the name.
    rawItem: (id) => (id === 11 ? bits : null),
  });
  assert.deepEqual(realmItemTip(view), {
    name: "Gull",
    baseName: "Axe",
    quality: 4,
    flags: 0x10,
    props: ["blue", "mixed", "plain"],
    propColours: [3, "v", 0],
  });
  assert.equal(realmItemTip({ ...view, id: 10 }).name, "Cap");
  assert.equal(realmItemTip({ ...view, id: 11 }).name, "Rusty Cap ");
  // Four tips have been built by now, and the fake engine still holds a single block, so the text
  // buffer has to be reused from call to call.
  assert.deepEqual([realmItemTip({ ...view, id: 12 }).name, fake.blocks.size], ["Cap", 1]);

  // Laying the short label's fields over the full tip must change nothing, whichever of the
  // sources the item gets its text from.
  for (const id of [9, 10, 11, 12]) {
    const item = { ...view, id };
    assert.deepEqual({ ...realmItemTip(item), ...realmItemName(item) }, realmItemTip(item));
  }
  // The tips above have already asked for lines, so the count starts again before the label is
  // checked alone.
  linesAsked = 0;
  realmItemName(view);
  assert.equal(linesAsked, 0, "a label needs no lines");
});
