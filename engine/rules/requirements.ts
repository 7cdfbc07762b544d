/** Item requirements, and whether a hero meets them. */
import type { ItemBits } from "../../site/engine/item-bits.ts";
import { STAT } from "../../site/engine/packets/server-packets.ts";
import { ITEM_FLAG, ITEM_QUALITY } from "../../site/engine/values.ts";
import { itemStat, type Stats } from "./derived-stats.ts";
import type { GameTables } from "./tables.ts";

const REQUIREMENTS_PERCENT = 91;
const LEVEL_ADDED = 92;
const ETHEREAL_RELIEF = 10;

export interface Requirements {
  readonly strength: number;
  readonly dexterity: number;
  readonly level: number;
}

export function requirementsOf(item: ItemBits, tables: GameTables): Requirements {
  const row = tables.items.get(item.code);
  // Anyone may drink and read: the level of a potion says only who drops it.
  if (row === undefined || item.flags & ITEM_FLAG.compact) return { strength: 0, dexterity: 0, level: 0 };
  const percent = itemStat(item, REQUIREMENTS_PERCENT);
  const relief = item.flags & ITEM_FLAG.ethereal ? ETHEREAL_RELIEF : 0;
  const points = (needed: number) =>
    needed === 0 ? 0 : Math.max(0, needed + Math.trunc((needed * percent) / 100) - relief);
  const made = item.flags & ITEM_FLAG.identified ? levelOfMaking(item, tables) : 0;
  return {
    strength: points(row.strengthNeeded),
    dexterity: points(row.dexterityNeeded),
    level: Math.max(0, Math.max(row.levelNeeded, made) + itemStat(item, LEVEL_ADDED)),
  };
}

/** The stats that an item's requirements go by: the hero's own, with what all else that he uses adds. */
export function statsFor(item: ItemBits, own: Stats, gear: readonly ItemBits[]): Stats {
  const others = gear.filter((other) => other !== item);
  const added = (stat: number) => others.reduce((sum, other) => sum + itemStat(other, stat), own.get(stat) ?? 0);
  return new Map([...own, ...[STAT.strength, STAT.dexterity].map((stat) => [stat, added(stat)] as const)]);
}

/** The first requirement that a hero doesn't meet. */
export function unmetRequirement(item: ItemBits, own: Stats, gear: readonly ItemBits[], tables: GameTables) {
  const needed = requirementsOf(item, tables);
  const stats = statsFor(item, own, gear);
  return (["strength", "dexterity", "level"] as const).find((name) => (stats.get(STAT[name]) ?? 0) < needed[name]);
}

export const meetsRequirements = (...question: Parameters<typeof unmetRequirement>): boolean =>
  unmetRequirement(...question) === undefined;

/** What is worn without the strength for it does nothing, and then can't lend any to another item either. */
export function itemsInUse(worn: readonly ItemBits[], own: Stats, tables: GameTables): readonly ItemBits[] {
  const usable = worn.filter((item) => meetsRequirements(item, own, worn, tables));
  return usable.length === worn.length ? worn : itemsInUse(usable, own, tables);
}

/** The level that an item's magic properties require. */
function levelOfMaking(item: ItemBits, { prefixes, suffixes, sets, uniques }: GameTables): number {
  /** Prefixes and suffixes in turn, each counted from 1. */
  const highest = (affixes: readonly number[]) =>
    Math.max(...affixes.map((id, i) => (i % 2 === 0 ? prefixes : suffixes)[id - 1]?.levelNeeded ?? 0));
  switch (item.quality) {
    case ITEM_QUALITY.magic:
      return highest([item.prefix, item.suffix]);
    case ITEM_QUALITY.rare:
    case ITEM_QUALITY.crafted:
      return highest(item.affixes);
    case ITEM_QUALITY.set:
      return sets[item.fileIndex]?.levelNeeded ?? 0;
    case ITEM_QUALITY.unique:
      return uniques[item.fileIndex]?.levelNeeded ?? 0;
    default:
      return 0;
  }
}
