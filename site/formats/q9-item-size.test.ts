import assert from "node:assert/strict";
import { test } from "node:test";
import { type BitField, packBits } from "../lib/testing/bits.ts";
import { assertWithstands } from "../lib/testing/mutate.ts";
import { itemSizer, itemTables } from "./q9-item-size.ts";

/** Stats 0 to 60 of 8 bits each, but for these. */
const SPECIAL_STATS: Readonly<Record<number, string>> = {
  1: "\t\t",
  2: "5\t2\t",
  3: "5\t3\t",
  4: "5\t4\t",
  5: "5\t1\t3",
  48: "8\t0\t8",
};
const statCost = ["Save Bits\tEncode\tSave Param Bits"];
for (let id = 0; id <= 60; id++) statCost.push(SPECIAL_STATS[id] ?? "8\t0\t0", "");
const itemSize = itemSizer(
  itemTables(
    // Empty lines count for nothing, also before the header.
    ["", ...statCost].join("\r\n"),
    "name\tcode\nCap\tcap\n",
    "code\tstackable\nhax\t0\njav\t1\n",
    "code\tstackable\ntbk\t0\nkey\t1\n",
  ),
);

const SIMPLE = 0x200000;
const SET = 5;
const END: BitField = [511, 9];

const head = (flags: number, code: string, socketed = 0): BitField[] => [
  [0x4d4a, 16],
  [flags, 32],
  [0, 28],
  ...[...code.padEnd(4)].map((letter): BitField => [letter.charCodeAt(0), 8]),
  [socketed, 3],
];
/** What every full item has from its seed to its quality, without the two optional parts. */
const body = (quality: number): BitField[] => [
  [0, 32],
  [0, 7],
  [quality, 4],
  [0, 2],
];
const bitsOf = (fields: readonly BitField[]) => fields.reduce((sum, [, bits]) => sum + bits, 0);

/** A misc item of normal quality with these properties: its head and body, one bit, the list. */
const plain = (...properties: BitField[]) => [...head(0, "gem"), ...body(2), [0, 1] as const, ...properties, END];

const ITEMS: Readonly<Record<string, readonly BitField[]>> = {
  "a simple item": head(SIMPLE, "key", 3),
  "an ear": [...head(SIMPLE | 0x10000, "").slice(0, 3), [0, 10], ...[75, 0].map((c): BitField => [c, 7])],
  "an item without properties": plain(),
  "a property of encoding 2": plain([2, 9], [0, 16], [0, 5]),
  "a property of encoding 3": plain([3, 9], [0, 32]),
  "a property with a parameter": plain([5, 9], [0, 8]),
  "a property that two others follow": plain([54, 9], [0, 8], [0, 16]),
  "a property with a parameter that another follows": plain([48, 9], [0, 8], [0, 8], [0, 8]),
  "armour with durability": [...head(0, "cap"), ...body(2), [0, 1], [0, 11], [20, 8], [0, 9], END],
  "a stack of unbreakable weapons": [...head(0, "jav"), ...body(2), [0, 1], [0, 8], [0, 9], END],
  "a book": [...head(0, "tbk"), ...body(2), [0, 5], [0, 1], END],
  "a set item with two lists of its own": [...head(0, "gem"), ...body(SET), [0, 12], [0, 1], [0b101, 5], END, END, END],
  "a rare item with one affix": [...head(0, "gem"), ...body(6), [0, 16], [1, 1], [0, 11], [0, 5], [0, 1], END],
  "a tempered item": [...head(0, "gem"), ...body(9), [0, 16], [0, 6], [0, 1], END],
  "a runeword": [...head(0x4000800, "gem"), ...body(2), [0, 16], [0, 1], [0, 4], END, END],
  "a personal item": [...head(0x1000000, "gem"), ...body(2), ...new Array<BitField>(16).fill([65, 7]), [0, 1], END],
};

test("an item ends with its last field", () => {
  for (const [name, fields] of Object.entries(ITEMS)) {
    const bytes = packBits([...fields, [0, 64]]);
    assert.equal(itemSize(bytes, 0), Math.ceil(bitsOf(fields) / 8), name);
  }
});

test("items in sockets count, but not what is in theirs", () => {
  const parent = packBits([...head(0x800, "gem", 2), ...body(2), [0, 1], [0, 4], END]);
  const child = packBits([...head(0x800, "gem", 1), ...body(2), [0, 1], [0, 4], END]);
  const bytes = Uint8Array.of(0, ...parent, ...child, ...child, ...child);
  assert.equal(itemSize(bytes, 1), parent.length + 2 * child.length);
});

test("what can't be sized is refused", () => {
  const cases: readonly (readonly [string, readonly BitField[]])[] = [
    ["item without JM tag at 0", [[0x4a4d, 200]]],
    ["item past end", plain().slice(0, -1)],
    ["bad stat 1 in gem q2", plain([1, 9])],
    ["bad stat 4 in gem q2", plain([4, 9])],
    ["bad stat 61 in gem q2", plain([61, 9])],
  ];
  for (const [message, fields] of cases) assert.throws(() => itemSize(packBits(fields), 0), new Error(message));
  const item = packBits(ITEMS["a set item with two lists of its own"]!);
  assertWithstands((bytes) => itemSize(bytes, 0), item, /^Error: (item|bad stat) /);
});
