import assert from "node:assert/strict";
import { test } from "node:test";
import {
  type ItemBits,
  type ItemBitTables,
  type ItemForm,
  measureItem,
  PLAIN_ITEM,
  readItem,
  type StatWidth,
  writeItem,
} from "./item-bits.ts";
import { readItemSection, writeItemSection } from "./item-section.ts";
import { ITEM_FLAG, ITEM_MODE, ITEM_PAGE, ITEM_QUALITY } from "./values.ts";

const WIDTHS: Readonly<Record<number, Partial<StatWidth>>> = {
  0: { saveBits: 8, saveAdd: 32 },
  7: { saveBits: 10, saveAdd: 32, valShift: 8 },
  31: { saveBits: 11, saveAdd: 10 },
  54: { saveBits: 10 },
  55: { saveBits: 10 },
  56: { saveBits: 10 },
  72: { saveBits: 9 },
  73: { saveBits: 8 },
  107: { saveBits: 3, paramBits: 9 },
  194: { saveBits: 4 },
};
const kind = (table: "weapons" | "armor" | "misc", type: string, stackable = false) => ({
  table,
  stackable,
  types: new Set([type]),
});
const TABLES: ItemBitTables = {
  kinds: new Map([
    ["cap", kind("armor", "head")],
    ["hax", kind("weapons", "axes")],
    ["tbk", kind("misc", "book", true)],
    ["gld", kind("misc", "coin")],
    ["hp1", kind("misc", "heal")],
    ["gmr", kind("misc", "gemr")],
  ]),
  stats: Array.from({ length: 200 }, (_, id) => ({
    saveBits: 0,
    saveAdd: 0,
    paramBits: 0,
    valShift: 0,
    ...WIDTHS[id],
  })),
};

const item = (given: Partial<ItemBits>): ItemBits => ({ ...PLAIN_ITEM, page: ITEM_PAGE.inventory, ...given });

const MAGIC_CAP = item({
  code: "cap",
  level: 20,
  quality: ITEM_QUALITY.magic,
  prefix: 2,
  suffix: 1,
  defence: 4,
  durabilityMax: 12,
  durability: 12,
  properties: [{ stat: 0, parameter: 0, values: [5] }],
});

test("a magic helm is these fields, lowest bit first", () => {
  const fields: readonly (readonly [width: number, value: number])[] = [
    [32, 0x10],
    [10, 101],
    [3, 0],
    ...([
      [4, 0],
      [4, 0],
      [4, 0],
      [3, 1],
    ] as const), // body location, x, y, page + 1
    ...[..."cap "].map((character) => [8, character.charCodeAt(0)] as const),
    ...([
      [3, 0],
      [7, 20],
      [4, 4],
      [1, 0],
      [1, 0],
    ] as const), // in sockets, level, quality, picture, automatic affix
    ...([
      [11, 2],
      [11, 1],
    ] as const),
    ...([
      [11, 14],
      [8, 12],
      [9, 12],
    ] as const), // defence, most durability, durability
    ...([
      [9, 0],
      [8, 37],
      [9, 511],
    ] as const),
  ];
  const bits = fields.map(([width, value]) => value.toString(2).padStart(width, "0").split("").reverse().join(""));
  const bytes = bits
    .join("")
    .match(/.{1,8}/g)!
    .map((byte) => Number.parseInt([...byte].reverse().join(""), 2));
  assert.deepEqual([...writeItem(MAGIC_CAP, "wire", TABLES)], bytes);
  assert.deepEqual(readItem(Uint8Array.from(bytes), "wire", TABLES)?.item, MAGIC_CAP);
});

test("both forms round-trip", () => {
  const axe = { code: "hax", durabilityMax: 28, durability: 20 };
  const cases: Readonly<Record<string, ItemBits>> = {
    "magic helm": MAGIC_CAP,
    "belt draught": item({ code: "hp1", mode: ITEM_MODE.belt, x: 7, page: ITEM_PAGE.none }),
    "worn rare axe": item({
      ...axe,
      mode: ITEM_MODE.worn,
      bodyLoc: 4,
      page: ITEM_PAGE.none,
      quality: ITEM_QUALITY.rare,
      names: [3, 200],
      affixes: [7, 0, 0, 2047, 1, 0],
      properties: [
        { stat: 7, parameter: 0, values: [20 << 8] },
        { stat: 54, parameter: 0, values: [3, 9, 50] },
        { stat: 107, parameter: 300, values: [2] },
      ],
    }),
    "tempered helm": item({ code: "cap", quality: ITEM_QUALITY.tempered, names: [4, 250] }),
    "set helm with two lists": item({
      code: "cap",
      quality: ITEM_QUALITY.set,
      fileIndex: 4000,
      durabilityMax: 9,
      durability: 9,
      setProperties: [[{ stat: 0, parameter: 0, values: [-3] }], null, [], null, null],
    }),
    "named runeword axe": item({
      ...axe,
      flags: ITEM_FLAG.identified | ITEM_FLAG.runeword | ITEM_FLAG.personalized | ITEM_FLAG.socketed,
      runeword: 33,
      owner: "Sixteen letters!",
      sockets: 3,
      filled: 2,
      runewordProperties: [{ stat: 0, parameter: 0, values: [9] }],
    }),
  };
  for (const [what, given] of Object.entries(cases)) {
    for (const form of ["wire", "saved"] as const) {
      const bytes = writeItem(given, form, TABLES);
      const read = readItem(bytes, form, TABLES);
      assert.deepEqual(read, { item: given, end: bytes.length }, `${what}, ${form}`);
      assert.equal(readItem(bytes.subarray(0, -1), form, TABLES), null, `${what}, ${form}, cut short`);
      if (form === "saved") assert.equal(measureItem(bytes, 0, TABLES).end, bytes.length, what);
    }
  }
});

test("the wire form hides an unidentified item's properties, the saved form keeps them", () => {
  const unknown = { ...MAGIC_CAP, flags: 0, seed: 0xfedcba98 };
  assert.deepEqual(readItem(writeItem(unknown, "saved", TABLES), "saved", TABLES)?.item, unknown);
  const seen = readItem(writeItem(unknown, "wire", TABLES), "wire", TABLES)?.item;
  assert.deepEqual(seen, { ...unknown, seed: 0, prefix: 0, suffix: 0, properties: [] });
});

test("compact items end early", () => {
  const compact = ITEM_FLAG.identified | ITEM_FLAG.compact;
  assert.equal(writeItem(item({ code: "hp1", flags: compact }), "saved", TABLES).length, 14);
  for (const gold of [5, 0xfff, 0x1000, 4_000_000_000]) {
    const pile = item({ code: "gld", flags: compact, mode: ITEM_MODE.ground, x: 4200, y: 4100, page: 255, gold });
    assert.deepEqual(readItem(writeItem(pile, "wire", TABLES), "wire", TABLES)?.item, pile);
  }
});

test("a section holds items and what sits in their sockets, to its last byte", () => {
  assert.deepEqual([...writeItemSection([], TABLES)], [0x4a, 0x4d, 0, 0]);
  const socketed = item({ code: "hax", flags: 0x810, sockets: 2, filled: 1, durabilityMax: 28, durability: 1 });
  const gem = item({ code: "gmr", mode: ITEM_MODE.socketed });
  const items = [
    { item: socketed, fillings: [gem] },
    { item: MAGIC_CAP, fillings: [] },
  ];
  const section = writeItemSection(items, TABLES);
  assert.deepEqual(readItemSection(section, TABLES), items);
  assert.equal(readItemSection(Uint8Array.of(...section, 0), TABLES), null, "a byte too many");
  assert.equal(readItemSection(section.subarray(0, section.length - 3), TABLES), null, "cut short");
});

test("a personal name of 16 characters ends with a zero on the wire, and without one when saved", () => {
  const named = (owner: string) => ({ ...MAGIC_CAP, flags: ITEM_FLAG.identified | ITEM_FLAG.personalized, owner });
  const bitsOf = (owner: string, form: ItemForm) =>
    Array.from(writeItem(named(owner), form, TABLES), (byte) =>
      [...byte.toString(2).padStart(8, "0")].reverse().join(""),
    ).join("");
  // A name of DEL characters is a run of ones; the defence, stored as 14, follows it.
  const name = "\x7f".repeat(16);
  assert.match(bitsOf(name, "wire"), /1{112}0{7}01110000000/);
  assert.match(bitsOf(name, "saved"), /1{112}001110000000/);
  assert.deepEqual(readItem(writeItem(named(name), "wire", TABLES), "wire", TABLES)?.item, named(name));
});
