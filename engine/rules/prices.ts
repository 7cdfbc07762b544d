/** Prices for buying, selling, gambling and repairing. The shop window shows them and the server charges them. */
import type { ItemBits } from "../../site/engine/item-bits.ts";
import { ITEM_FLAG } from "../../site/engine/values.ts";
import { PRICE } from "./house-rules.ts";
import type { GameTables } from "./tables.ts";

export function buyPrice(item: ItemBits, tables: GameTables): number {
  const row = tables.items.get(item.code);
  if (row === undefined) return 0;
  const worth = item.flags & ITEM_FLAG.identified ? (PRICE.worth[item.quality] ?? 1) : 1;
  return Math.ceil(row.cost * worth * (row.stackable ? item.quantity / PRICE.fullStack : 1));
}

/** The price of an item whose quality is decided only after it is bought. */
export const gamblePrice = (item: ItemBits, tables: GameTables): number =>
  (tables.items.get(item.code)?.cost ?? 0) * PRICE.gamble;

export const sellValue = (item: ItemBits, tables: GameTables): number =>
  Math.floor(buyPrice(item, tables) * PRICE.resale);

export const needsRepair = (item: ItemBits): boolean => item.durability < item.durabilityMax;

export const repairPrice = (item: ItemBits, tables: GameTables): number =>
  needsRepair(item)
    ? Math.max(1, Math.ceil(buyPrice(item, tables) * (1 - item.durability / item.durabilityMax) * PRICE.resale))
    : 0;
