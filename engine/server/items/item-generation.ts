/** Generates items: plain ones, and random ones with magic properties. */

import { type ItemBits, type ItemProperty, PLAIN_ITEM } from "../../../site/engine/item-bits.ts";
import { GOLD_CODE } from "../../../site/engine/item-code.ts";
import { ITEM_FLAG, ITEM_QUALITY } from "../../../site/engine/values.ts";
import { clamp } from "../../../site/lib/numbers.ts";
import { ETHEREAL } from "../../rules/derived-stats.ts";
import { LOOT, PRICE } from "../../rules/house-rules.ts";
import type { ItemRow } from "../../rules/item-tables.ts";
import type { AffixRow, GameTables } from "../../rules/tables.ts";
import { type Game, type Item, newGuid } from "../game.ts";
import type { Random } from "../random.ts";

/** Limited by the width of the packet's quantity field. */
export const MOST_STACKED = 80;
/** Item types without individual properties, which use the compact encoding. */
const COMPACT_TYPES = ["drnk", "scrl"];

export function makeItem(game: Game, bits: ItemBits): Item {
  return { guid: newGuid(game), bits, fillings: [] };
}

/** An item of normal quality. */
export function plainItem(code: string, tables: GameTables, random: Random): ItemBits {
  const row = tables.items.get(code);
  if (row === undefined) throw new Error(`no item has the code "${code}"`);
  const compact = isUsedUp(row);
  return {
    ...PLAIN_ITEM,
    code,
    flags: ITEM_FLAG.identified | (compact ? ITEM_FLAG.compact : 0),
    ...(compact
      ? {}
      : {
          seed: random.word(),
          defence: random.between(...row.defence),
          durabilityMax: row.durability,
          durability: row.durability,
          quantity: row.stackable ? PRICE.fullStack : 0,
        }),
  };
}

export const goldPile = (amount: number): ItemBits => ({
  ...PLAIN_ITEM,
  code: GOLD_CODE,
  flags: ITEM_FLAG.identified | ITEM_FLAG.compact,
  gold: amount,
});

/** A random drop for a monster of this level. */
export function randomItem(level: number, tables: GameTables, random: Random): ItemBits {
  if (random.chance(LOOT.potion)) {
    const potions = kindsOf(tables, (kind) => isUsedUp(kind) && kind.levelNeeded <= level);
    return plainItem(random.pick(potions), tables, random);
  }
  const row = random.pick(kindsOf(tables, isGear));
  return enchanted(plainItem(row, tables, random), level, tables, random);
}

const isUsedUp = (row: ItemRow) => COMPACT_TYPES.some((type) => row.types.has(type));
/** What a monster may drop enchanted. */
export const isGear = (row: ItemRow) => row.use === "" && row.code !== GOLD_CODE && !row.isQuestItem;
const kindsOf = (tables: GameTables, wanted: (row: ItemRow) => boolean) =>
  [...tables.items.values()].filter(wanted).map((row) => row.code);

/** Adds magic properties to a dropped or gambled item; the roll decides its quality. */
export function enchanted(item: ItemBits, level: number, tables: GameTables, random: Random): ItemBits {
  const row = tables.items.get(item.code) as ItemRow;
  if (row.types.has("gemr")) return item;
  const made = { ...item, level: clamp(level, 1, 99) };
  const unknown = { ...made, flags: made.flags & ~ITEM_FLAG.identified };
  const luck = random.next();
  const unique = tables.uniques.findIndex(({ code }) => code === item.code);
  const set = tables.sets.findIndex(({ code }) => code === item.code);

  if (luck < LOOT.unique && unique >= 0) {
    const properties = [...affix(row, tables.prefixes, random), ...affix(row, tables.suffixes, random)];
    return { ...unknown, quality: ITEM_QUALITY.unique, fileIndex: unique, properties: merged(properties) };
  }
  if (luck < LOOT.unique + LOOT.set && set >= 0) {
    const properties = merged(affix(row, tables.suffixes, random));
    return { ...unknown, quality: ITEM_QUALITY.set, fileIndex: set, properties };
  }
  if (luck < LOOT.unique + LOOT.set + LOOT.rare) return rare(unknown, row, tables, random);
  // A plain ring or amulet would do nothing.
  if (row.table === "misc" || luck < LOOT.unique + LOOT.set + LOOT.rare + LOOT.magic)
    return magic(unknown, row, tables, random);
  if (row.sockets > 0 && random.chance(LOOT.socketChance)) {
    return { ...made, flags: made.flags | ITEM_FLAG.socketed, sockets: random.between(1, row.sockets) };
  }
  if (luck < 1 - LOOT.ethereal) return made;
  return { ...made, flags: made.flags | ITEM_FLAG.ethereal, defence: Math.trunc(made.defence * ETHEREAL) };
}

function magic(item: ItemBits, row: ItemRow, { prefixes, suffixes }: GameTables, random: Random): ItemBits {
  const which = random.pick(["prefix", "suffix", "both"] as const);
  const prefix = which === "suffix" ? 0 : affixFor(row, prefixes, random);
  const suffix = which === "prefix" && prefix > 0 ? 0 : affixFor(row, suffixes, random);
  const properties = [...affixProperty(prefixes, prefix, random), ...affixProperty(suffixes, suffix, random)];
  return { ...item, quality: ITEM_QUALITY.magic, prefix, suffix, properties: merged(properties) };
}

function rare(item: ItemBits, row: ItemRow, tables: GameTables, random: Random): ItemBits {
  const { endings, beginnings } = tables.rareNames;
  const inTurn = [tables.prefixes, tables.suffixes];
  const affixes = [1, 2].flatMap((count) =>
    random.chance(1 / count) ? inTurn.map((rows) => affixFor(row, rows, random)) : [0, 0],
  );
  const properties = affixes.flatMap((id, i) => affixProperty(inTurn[i % 2]!, id, random));
  return {
    ...item,
    quality: ITEM_QUALITY.rare,
    names: [endings.length + random.between(1, beginnings.length), random.between(1, endings.length)],
    affixes: [...affixes, 0, 0],
    properties: merged(properties),
  };
}

/** The number of an affix that this kind of item may have; 0 when there is none. */
function affixFor({ types }: ItemRow, rows: readonly AffixRow[], random: Random): number {
  const fitting = rows.flatMap(({ itemType }, i) => (itemType === "" || types.has(itemType) ? [i + 1] : []));
  return fitting.length > 0 ? random.pick(fitting) : 0;
}

const affix = (row: ItemRow, rows: readonly AffixRow[], random: Random) =>
  affixProperty(rows, affixFor(row, rows, random), random);

function affixProperty(rows: readonly AffixRow[], id: number, random: Random): readonly ItemProperty[] {
  const row = rows[id - 1];
  return row === undefined ? [] : [{ stat: row.stat, parameter: 0, values: [random.between(row.min, row.max)] }];
}

/** Merges properties of the same stat, because a list with duplicates is displayed differently from their sum. */
function merged(properties: readonly ItemProperty[]): readonly ItemProperty[] {
  const sums = new Map<number, number>();
  for (const { stat, values } of properties) sums.set(stat, (sums.get(stat) ?? 0) + (values[0] ?? 0));
  return [...sums].sort(([a], [b]) => a - b).map(([stat, value]) => ({ stat, parameter: 0, values: [value] }));
}
