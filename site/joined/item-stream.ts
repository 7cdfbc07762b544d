/** Decodes an item from the bits that the server sent for it, with its properties added up. */
import { type ItemBits, type ItemKind, type ItemProperty, readItem } from "../engine/item-bits.ts";
import { codeNumber } from "../engine/item-code.ts";
import { ITEM_FLAG } from "../engine/values.ts";
import type { RealmTables } from "./realm-tables.ts";
import type { ItemEntry } from "./tables/items.ts";

/** A stat of an item; the layer says which skill or class it is about. */
export interface StatValue {
  readonly id: number;
  readonly layer: number;
  readonly value: number;
}

export interface DecodedItem extends ItemBits {
  readonly entry: ItemEntry;
  readonly compact: boolean;
  /** Its own and its runeword's; a set's bonuses belong to the set. */
  readonly stats: readonly StatValue[];
  /** It is identified, and all of it is known. */
  readonly statsRead: boolean;
}

export type StreamTables = Pick<RealmTables, "items" | "types" | "stats">;

const MOST_SOCKETS = 6;

function kindOf({ items, types }: StreamTables, code: string): ItemKind | undefined {
  const entry = items.byCode(codeNumber(code));
  return entry ? { table: entry.kind, stackable: entry.stackable, types: types.lineage(entry.type) } : undefined;
}

/** Null for an ear, for a code that no table has, and for bits that are cut short. */
export function decodeItemStream(bytes: Uint8Array, tables: StreamTables): DecodedItem | null {
  const kinds = { get: (code: string) => kindOf(tables, code) };
  const item = readItem(bytes, "wire", { kinds, stats: tables.stats.all })?.item;
  const entry = item && tables.items.byCode(codeNumber(item.code));
  if (!entry) return null;
  const compact = (item.flags & ITEM_FLAG.compact) !== 0;
  return {
    ...item,
    entry,
    compact,
    level: Math.max(1, item.level),
    sockets:
      item.flags & ITEM_FLAG.socketed
        ? Math.min(Math.max(1, item.sockets), MOST_SOCKETS, entry.invWidth * entry.invHeight)
        : 0,
    stats: addUp([...item.properties, ...item.runewordProperties]),
    statsRead: !compact && (item.flags & ITEM_FLAG.identified) !== 0,
  };
}

function addUp(properties: readonly ItemProperty[]): readonly StatValue[] {
  const sums = new Map<string, StatValue>();
  for (const { stat, parameter, values } of properties) {
    values.forEach((value, follower) => {
      const id = stat + follower;
      const key = `${id}:${parameter}`;
      sums.set(key, { id, layer: parameter, value: (sums.get(key)?.value ?? 0) + value });
    });
  }
  return [...sums.values()];
}
