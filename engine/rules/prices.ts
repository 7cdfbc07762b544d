/** What things cost and bring. The shop window shows these figures and the game server charges them. */
import type { ItemBits } from "../../site/engine/item-bits.ts";
import { ITEM_FLAG, ITEM_QUALITY } from "../../site/engine/values.ts";
import type { GameTables } from "./tables.ts";

/** How much more a thing is worth than a plain one of its kind, once one knows what it is. */
const WORTH: Readonly<Record<number, number>> = {
  [ITEM_QUALITY.inferior]: 0.5,
  [ITEM_QUALITY.superior]: 1.5,
  [ITEM_QUALITY.magic]: 2,
  [ITEM_QUALITY.rare]: 4,
  [ITEM_QUALITY.crafted]: 4,
  [ITEM_QUALITY.set]: 5,
  [ITEM_QUALITY.unique]: 6,
};
/** A shop pays this part of what it asks. */
const RESALE = 4;
const GAMBLE = 5;

/** Pieces of a full stack, which the table's cost is for. */
export const FULL_STACK = 20;

export function buyPrice(item: ItemBits, tables: GameTables): number {
  const row = tables.items.get(item.code);
  if (row === undefined) return 0;
  const worth = item.flags & ITEM_FLAG.identified ? (WORTH[item.quality] ?? 1) : 1;
  return Math.ceil(row.cost * worth * (row.stackable ? item.quantity / FULL_STACK : 1));
}

/** One doesn't know what one gets. */
export const gamblePrice = (item: ItemBits, tables: GameTables): number =>
  (tables.items.get(item.code)?.cost ?? 0) * GAMBLE;

export const sellValue = (item: ItemBits, tables: GameTables): number => Math.floor(buyPrice(item, tables) / RESALE);

export const needsRepair = (item: ItemBits): boolean => item.durability < item.durabilityMax;

export const repairPrice = (item: ItemBits, tables: GameTables): number =>
  needsRepair(item)
    ? Math.max(1, Math.ceil((buyPrice(item, tables) * (1 - item.durability / item.durabilityMax)) / RESALE))
    : 0;
