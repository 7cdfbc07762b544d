/**
 * A hero's inventory: grids, belt, equipment and cursor. An item belongs to exactly one hero or lies on the ground,
 * and its bits say where. Every move goes through this module, so that clients are always informed.
 */

import type { ItemBits } from "../../../site/engine/item-bits.ts";
import { GOLD_CODE } from "../../../site/engine/item-code.ts";
import { ITEM_ACTION, SERVER_PACKETS } from "../../../site/engine/packets/server-packets.ts";
import {
  BELT_COLUMNS,
  BODY_LOC,
  ITEM_FLAG,
  ITEM_MODE,
  ITEM_PAGE,
  NO_BELT,
  OTHER_ARM,
  OTHER_SET,
  UNIT_TYPE,
} from "../../../site/engine/values.ts";
import type { Xy } from "../../../site/lib/scene.ts";
import { nearestSpot, subtileOf } from "../../map/pathfinding.ts";
import { weaponOf } from "../../rules/derived-stats.ts";
import { LOOT } from "../../rules/house-rules.ts";
import type { ItemRow } from "../../rules/item-tables.ts";
import { itemsInUse, unmetRequirement } from "../../rules/requirements.ts";
import type { GridSize } from "../../rules/tables.ts";
import { distance, type Game, type GroundItem, type Hero, type Item } from "../game.ts";
import { gearOf, updateDerivedStats, wornBits } from "../heroes.ts";
import { itemPacket, ownedItemPacket } from "../unit-descriptions.ts";
import { place as putIntoWorld, remove, send, sendToWatchers } from "../visibility.ts";

export type ItemPlace = Pick<ItemBits, "mode" | "x" | "y" | "page" | "bodyLoc">;

const nowhere: ItemPlace = { mode: 0, x: 0, y: 0, page: ITEM_PAGE.none, bodyLoc: BODY_LOC.none };
export const inGrid = (page: number, x: number, y: number): ItemPlace => ({ ...nowhere, page, x, y });
export const inBelt = (slot: number): ItemPlace => ({ ...nowhere, mode: ITEM_MODE.belt, x: slot });
export const wornAt = (bodyLoc: number): ItemPlace => ({ ...nowhere, mode: ITEM_MODE.worn, bodyLoc });
export const ON_CURSOR: ItemPlace = { ...nowhere, mode: ITEM_MODE.cursor };

export const rowOf = (game: Game, item: Item): ItemRow => game.tables.items.get(item.bits.code) as ItemRow;

const carried = (hero: Hero) => [...hero.items.values()];
export const cursorItem = (hero: Hero): Item | undefined =>
  carried(hero).find(({ bits }) => bits.mode === ITEM_MODE.cursor);
export const wornItem = (hero: Hero, bodyLoc: number): Item | undefined =>
  carried(hero).find(({ bits }) => bits.mode === ITEM_MODE.worn && bits.bodyLoc === bodyLoc);
/** The equipped weapon, if he has the strength for it. */
export function weaponInHand({ tables }: Game, hero: Hero): Item | undefined {
  const weapon = weaponOf(gearOf(hero, tables), tables);
  return carried(hero).find(({ bits }) => bits === weapon);
}
export const beltItem = (hero: Hero, slot: number): Item | undefined =>
  carried(hero).find(({ bits }) => bits.mode === ITEM_MODE.belt && bits.x === slot);
export const storedOn = (hero: Hero, page: number): readonly Item[] =>
  carried(hero).filter(({ bits }) => bits.mode === ITEM_MODE.stored && bits.page === page);

/** The size of a storage page's grid. The trade offer is as large as the pack. */
export function gridOf(game: Game, page: number): GridSize | undefined {
  switch (page) {
    case ITEM_PAGE.inventory:
    case ITEM_PAGE.ownOffer:
      return game.tables.grids.inventory;
    case ITEM_PAGE.cube:
      return game.tables.grids.cube;
    case ITEM_PAGE.stash:
      return game.stashGrid;
    default:
      return undefined;
  }
}

/** The items that this one would overlap; undefined when it would stick out of the grid. */
function overlapping(game: Game, grid: GridSize, lying: readonly Item[], item: Item, { x, y }: Xy) {
  const { width, height } = rowOf(game, item);
  if (x + width > grid.columns || y + height > grid.rows) return undefined;
  return lying.filter((other) => {
    const row = rowOf(game, other);
    const apart =
      other.bits.x >= x + width ||
      other.bits.y >= y + height ||
      x >= other.bits.x + row.width ||
      y >= other.bits.y + row.height;
    return other !== item && !apart;
  });
}

/** The first free cell for an item beside those that lie in the grid, column by column. */
export function freeCell(game: Game, grid: GridSize, lying: readonly Item[], item: Item) {
  for (let x = 0; x < grid.columns; x++) {
    for (let y = 0; y < grid.rows; y++)
      if (overlapping(game, grid, lying, item, { x, y })?.length === 0) return { x, y };
  }
  return null;
}

/** What the item would cover there; undefined when it would stick out of the page's grid. */
export function underneath(game: Game, hero: Hero, item: Item, at: ItemPlace) {
  const grid = gridOf(game, at.page);
  return grid && overlapping(game, grid, storedOn(hero, at.page), item, at);
}

export function freePlace(game: Game, hero: Hero, item: Item, page: number): ItemPlace | null {
  const grid = gridOf(game, page);
  const cell = grid && freeCell(game, grid, storedOn(hero, page), item);
  return cell ? inGrid(page, cell.x, cell.y) : null;
}

/**
 * Finds places on a page for all these items, keeping their old positions where possible; null if they don't all fit.
 */
export function roomForAll(game: Game, hero: Hero, items: readonly Item[], page: number): readonly ItemPlace[] | null {
  const places: ItemPlace[] = [];
  // A copy of the hero, in which each item takes its place before the next one is placed.
  const trial = { ...hero, items: new Map(hero.items) };
  for (const item of items) {
    const old = inGrid(page, item.bits.x, item.bits.y);
    const isFree = item.bits.page === page && underneath(game, trial, item, old)?.length === 0;
    const at = isFree ? old : freePlace(game, trial, item, page);
    if (at === null) return null;
    places.push(at);
    trial.items.set(item.guid, { ...item, bits: { ...item.bits, ...at } });
  }
  return places;
}

const boxesOf = (game: Game, belt: Item | undefined): number =>
  game.tables.beltBoxes[belt ? rowOf(game, belt).belt : NO_BELT] ?? 0;

export const beltSize = (game: Game, hero: Hero): number => boxesOf(game, wornItem(hero, BODY_LOC.belt));

/** What the hero has in boxes that another belt, or none, doesn't have. */
export function beyondBelt(game: Game, hero: Hero, other?: Item): readonly Item[] {
  const size = boxesOf(game, other);
  return carried(hero).filter(({ bits }) => bits.mode === ITEM_MODE.belt && bits.x >= size);
}

/** Moves a belt column's potions down into the freed slot. */
export function moveBeltDown(game: Game, hero: Hero, slot: number): void {
  for (let above = slot + BELT_COLUMNS; above < beltSize(game, hero); above += BELT_COLUMNS) {
    const item = beltItem(hero, above);
    if (item) moveItem(game, hero, item, inBelt(above - BELT_COLUMNS));
  }
}

export const fitsBelt = (game: Game, item: Item): boolean => {
  const { types } = rowOf(game, item);
  return types.has("drnk") || types.has("scrl");
};

/** Potions go above others of their kind if there is room, so that each key keeps its kind of potion. */
export function freeBeltSlot(game: Game, hero: Hero, item?: Item): number | undefined {
  const free = Array.from({ length: beltSize(game, hero) }, (_, slot) => slot).filter((slot) => !beltItem(hero, slot));
  const kindOf = (potion?: Item) => potion && rowOf(game, potion).use;
  return free.find((slot) => kindOf(beltItem(hero, slot % BELT_COLUMNS)) === kindOf(item)) ?? free[0];
}

/** Where on the body a type is worn. */
const WORN_AT: Readonly<Record<string, readonly number[]>> = {
  arms: [BODY_LOC.rightArm, BODY_LOC.leftArm],
  ward: [BODY_LOC.rightArm, BODY_LOC.leftArm],
  head: [BODY_LOC.head],
  neck: [BODY_LOC.neck],
  coat: [BODY_LOC.torso],
  ring: [BODY_LOC.rightRing, BODY_LOC.leftRing],
  sash: [BODY_LOC.belt],
  feet: [BODY_LOC.feet],
  hand: [BODY_LOC.gloves],
};
export const isWearable = ({ types }: ItemRow): boolean => Object.keys(WORN_AT).some((type) => types.has(type));

/** Whether items of its kind are worn there. */
export function belongsAt(game: Game, item: Item, bodyLoc: number): boolean {
  const { types } = rowOf(game, item);
  const place = bodyLoc > BODY_LOC.gloves ? OTHER_SET[bodyLoc] : bodyLoc;
  return Object.entries(WORN_AT).some(([type, places]) => types.has(type) && places.some((at) => at === place));
}

/** The item in the other hand that must come off first, because it or the new one needs both hands. */
export function rivalOf(game: Game, hero: Hero, item: Item, bodyLoc: number): Item | undefined {
  const other = wornItem(hero, OTHER_ARM[bodyLoc] ?? BODY_LOC.none);
  return other && (rowOf(game, item).twoHanded || rowOf(game, other).twoHanded) ? other : undefined;
}

/** Returns "" when the item can be worn there, given that `worn` comes off. */
type WhyNot = (game: Game, hero: Hero, item: Item, bodyLoc: number, worn?: Item) => string;

/** Leaves out the item's requirements, such as strength. */
export const misfit: WhyNot = (game, hero, item, bodyLoc, worn = wornItem(hero, bodyLoc)) => {
  if (!belongsAt(game, item, bodyLoc)) return "That can't be worn there.";
  if (!(item.bits.flags & ITEM_FLAG.identified)) return "That must be identified before you can wear it.";
  const rival = rivalOf(game, hero, item, bodyLoc);
  return rival && rival !== worn ? "You need a free hand for that." : "";
};

export const whyNotWorn: WhyNot = (game, hero, item, bodyLoc, worn = wornItem(hero, bodyLoc)) => {
  const others = wornBits(hero).filter((bits) => bits !== worn?.bits);
  const gear = itemsInUse(others, hero.stats, game.tables);
  const lacking = unmetRequirement(item.bits, hero.stats, gear, game.tables);
  return misfit(game, hero, item, bodyLoc, worn) || (lacking ? `Your ${lacking} is too low for that.` : "");
};

/** Moves one of the hero's items and informs the clients concerned. */
export function moveItem(game: Game, hero: Hero, item: Item, to: ItemPlace): void {
  const from = item.bits.mode;
  item.bits = { ...item.bits, ...to };
  if (to.mode === ITEM_MODE.cursor && from !== ITEM_MODE.cursor) send(hero.client, liftPacket(game, hero, item, from));
  else sendItem(game, hero, item);
  if (from === ITEM_MODE.worn) {
    sendToWatchers(hero, ownedItemPacket(game, ITEM_ACTION.fromBody, hero, item), hero.client);
  }
  if (to.mode === ITEM_MODE.worn) {
    sendToWatchers(hero, ownedItemPacket(game, ITEM_ACTION.wornByOther, hero, item), hero.client);
  }
  if (from === ITEM_MODE.worn || to.mode === ITEM_MODE.worn) updateDerivedStats(game, hero);
}

function liftPacket(game: Game, hero: Hero, item: Item, from: number): Uint8Array {
  if (from === ITEM_MODE.belt) return itemPacket(game, ITEM_ACTION.fromBelt, item);
  const action = from === ITEM_MODE.worn ? ITEM_ACTION.fromBody : ITEM_ACTION.fromGrid;
  return ownedItemPacket(game, action, hero, item);
}

/** Sends an item's current state to the hero's client. */
export function sendItem(game: Game, hero: Hero, item: Item): void {
  const action = item.bits.mode === ITEM_MODE.worn ? ITEM_ACTION.wear : ITEM_ACTION.store;
  send(hero.client, itemPacket(game, action, item));
}

/** Gives the hero an item that had no owner. */
export function receiveItem(game: Game, hero: Hero, item: Item, at: ItemPlace): void {
  item.bits = { ...item.bits, ...at };
  hero.items.set(item.guid, item);
  sendItem(game, hero, item);
}

/** A free place for a picked-up item: potions go to the belt, everything else into the pack. */
export function roomFor(game: Game, hero: Hero, item: Item): ItemPlace | null {
  const slot = rowOf(game, item).types.has("drnk") ? freeBeltSlot(game, hero, item) : undefined;
  return slot === undefined ? freePlace(game, hero, item, ITEM_PAGE.inventory) : inBelt(slot);
}

/** Puts what the hero holds on his cursor back into his pack, if there is room. */
export function emptyHand(game: Game, hero: Hero): void {
  const item = cursorItem(hero);
  const at = item && roomFor(game, hero, item);
  if (at) moveItem(game, hero, item, at);
}

/** Removes an item from the hero without sending a packet. */
export function detachItem(hero: Hero, item: Item): void {
  hero.items.delete(item.guid);
}

/** Destroys an item. */
export function consumeItem(game: Game, hero: Hero, item: Item): void {
  const { mode, x } = item.bits;
  detachItem(hero, item);
  if (mode === ITEM_MODE.cursor) {
    send(hero.client, SERVER_PACKETS.clearCursor.compose({ type: UNIT_TYPE.player, guid: hero.guid }));
  } else send(hero.client, SERVER_PACKETS.removeUnit.compose({ type: UNIT_TYPE.item, guid: item.guid }));
  if (mode === ITEM_MODE.belt) moveBeltDown(game, hero, x);
  if (mode !== ITEM_MODE.worn) return;
  sendToWatchers(hero, ownedItemPacket(game, ITEM_ACTION.fromBody, hero, item), hero.client);
  updateDerivedStats(game, hero);
}

/** Changes the number of a stack's pieces, or of a book's pages. */
export function setQuantity(game: Game, hero: Hero, item: Item, quantity: number): void {
  item.bits = { ...item.bits, quantity };
  sendItem(game, hero, item);
}

/** Uses up one piece of a stack. */
export function usePiece(game: Game, hero: Hero, item: Item): void {
  if (item.bits.quantity <= 1) consumeItem(game, hero, item);
  else setQuantity(game, hero, item, item.bits.quantity - 1);
}

/** Nearer than this, a figure hides what lies beside it. */
const IN_SIGHT = 2;

/**
 * Drops an item on the ground. If too many lie there, the oldest gold is removed, or else the oldest item. What heroes have
 * laid down stays, unless it is so much that it would leave no room for loot.
 */
export function dropItem(game: Game, item: Item, near: Xy, isLoot = false): void {
  const lying = [...game.units.values()].filter((unit) => unit.kind === "item");
  const taken = new Set(lying.map(({ at }) => `${at.x},${at.y}`));
  const isHidden = (at: Xy) => [...game.heroes].some((hero) => distance(hero, { at }) < IN_SIGHT);
  const at = nearestSpot(game.ground, near, IN_SIGHT, (spot) => !taken.has(`${spot.x},${spot.y}`) && !isHidden(spot));
  const { x, y } = subtileOf(at);
  item.bits = { ...item.bits, mode: ITEM_MODE.ground, x, y, page: ITEM_PAGE.none, bodyLoc: BODY_LOC.none };
  putIntoWorld(game, { kind: "item", guid: item.guid, item, isLoot, at, room: null }, at);
  if (lying.length < LOOT.mostOnGround) return;
  const loot = lying.filter((unit) => unit.isLoot);
  const spare = loot.length > LOOT.mostOnGround / 2 ? loot : lying;
  remove(game, spare.find((unit) => unit.item.bits.code === GOLD_CODE) ?? (spare[0] as GroundItem));
}

/**
 * Moves the potions for which the next belt has no boxes into the pack. Returns false, and moves none, unless all of
 * them have room there.
 */
export function clearForBelt(game: Game, hero: Hero, next?: Item): boolean {
  const potions = beyondBelt(game, hero, next);
  const places = roomForAll(game, hero, potions, ITEM_PAGE.inventory);
  places?.forEach((at, i) => {
    moveItem(game, hero, potions[i] as Item, at);
  });
  return places !== null;
}
