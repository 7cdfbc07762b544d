/** Handlers of item packets: picking up, dropping, equipping, drinking and combining. */

import { CUBE_CODE, GOLD_CODE } from "../../../site/engine/item-code.ts";
import { SERVER_PACKETS, STAT } from "../../../site/engine/packets/server-packets.ts";
import { BELT_COLUMNS, BODY_LOC, ITEM_FLAG, ITEM_MODE, ITEM_PAGE, OTHER_SET } from "../../../site/engine/values.ts";
import { itemStat } from "../../rules/derived-stats.ts";
import { GEM_STAT, VOICE } from "../../rules/house-rules.ts";
import type { Game, GroundItem, Hero, Item } from "../game.ts";
import { refresh, updateDerivedStats } from "../heroes.ts";
import { hirelingHurt } from "../hirelings.ts";
import { useUnit } from "../movement.ts";
import type { Outcome, PacketHandlers } from "../packet-handlers.ts";
import { refuse, refuseForRoom } from "../social/refusals.ts";
import { remove, send, sendSound } from "../visibility.ts";
import { pay, receiveGold, refuseGold, roomForGold } from "./gold.ts";
import {
  belongsAt,
  beltItem,
  beltSize,
  clearForBelt,
  consumeItem,
  cursorItem,
  detachItem,
  dropItem,
  fitsBelt,
  freeBeltSlot,
  freePlace,
  inBelt,
  inGrid,
  isWearable,
  moveBeltDown,
  moveItem,
  ON_CURSOR,
  receiveItem,
  rivalOf,
  roomFor,
  rowOf,
  sendItem,
  setQuantity,
  storedOn,
  underneath,
  whyNotWorn,
  wornAt,
  wornItem,
} from "./inventory.ts";
import { goldPile, MOST_STACKED, makeItem } from "./item-generation.ts";
import { endAim, readItem, useCharge } from "./scrolls.ts";
import { atHand, isOpen, openCube } from "./stash-and-cube.ts";
import { offerChanged } from "./trade.ts";

/** The hero's item of this id, when it is on his cursor. */
const held = (hero: Hero, guid: number): Item | undefined => {
  const item = hero.items.get(guid);
  return item?.bits.mode === ITEM_MODE.cursor ? item : undefined;
};

/** A cube in the cube could never be reached again. */
const isCubeInCube = (item: Item, page: number): boolean => page === ITEM_PAGE.cube && item.bits.code === CUBE_CODE;
const refuseCube = (hero: Hero) => refuse(hero, "The cube doesn't go into itself.");

function pickUp(game: Game, hero: Hero, pile: GroundItem): Outcome {
  if (pile.item.bits.code === GOLD_CODE) return pickUpGold(game, hero, pile);
  const at = roomFor(game, hero, pile.item);
  if (at === null) return refuseForRoom(hero);
  remove(game, pile);
  receiveItem(game, hero, pile.item, at);
  return "done";
}

function pickUpGold(game: Game, hero: Hero, pile: GroundItem): Outcome {
  if (roomForGold(hero) === 0) return refuseGold(hero);
  remove(game, pile);
  receiveGold(game, hero, pile.item.bits.gold, pile.at);
  return "done";
}

const refuseForPotions = (hero: Hero) => refuse(hero, "You have no room for the belt's potions.");

function wear(game: Game, hero: Hero, item: Item, bodyLoc: number, worn?: Item): Outcome {
  // No message: each slot shows what belongs there, and a controller tries one slot after another.
  if (!belongsAt(game, item, bodyLoc)) return "obvious";
  const objection = whyNotWorn(game, hero, item, bodyLoc, worn);
  if (objection) return refuse(hero, objection);
  if (bodyLoc === BODY_LOC.belt && !clearForBelt(game, hero, item)) return refuseForPotions(hero);
  if (worn) moveItem(game, hero, worn, ON_CURSOR);
  moveItem(game, hero, item, wornAt(bodyLoc));
  return "done";
}

type Drink = (hero: Hero, amount: number) => void;
const drink =
  (...resources: readonly number[]): Drink =>
  (hero, amount) => {
    for (const resource of resources) refresh(hero, resource, amount * 256);
  };
const DRINKS: Readonly<Record<string, Drink>> = {
  heal: drink(STAT.life),
  mana: drink(STAT.mana),
  both: drink(STAT.life, STAT.mana),
};

function use(game: Game, hero: Hero, item: Item): Outcome {
  const row = rowOf(game, item);
  const effect = DRINKS[row.use];
  if (effect) {
    effect(hero, row.amount);
    sendSound(hero, VOICE.drinks);
    consumeItem(game, hero, item);
    return "done";
  }
  if (row.use === "cube") return openCube(hero);
  if (row.use !== "") return readItem(game, hero, item);
  return refuse(hero, isWearable(row) ? "Lay that on your body to wear it." : "That can't be used.");
}

/** What may differ between two items that stack. */
const OF_ONE_PIECE = { ...ON_CURSOR, quantity: 0, seed: 0, level: 0 };

/** Whether the pieces of two stacks are the same in quality, properties and all else that a player could tell. */
const isAlike = ({ bits: a }: Item, { bits: b }: Item): boolean =>
  JSON.stringify({ ...a, ...OF_ONE_PIECE }) === JSON.stringify({ ...b, ...OF_ONE_PIECE });

const refuseForBelt = (hero: Hero) => refuse(hero, "That doesn't go into a belt.");

/** Gives a potion to the hireling. Returns false when it wouldn't help him. */
function drinkForHireling(game: Game, hero: Hero, item: Item): boolean {
  const unit = hero.hireling?.unit;
  const { use: effect, amount } = rowOf(game, item);
  if (!unit || unit.life >= unit.lifeMax || (effect !== "heal" && effect !== "both")) return false;
  unit.life = Math.min(unit.lifeMax, unit.life + amount);
  sendSound(unit, VOICE.drinks);
  hirelingHurt(unit);
  consumeItem(game, hero, item);
  return true;
}

function identify(game: Game, hero: Hero, item: Item): void {
  item.bits = { ...item.bits, flags: item.bits.flags | ITEM_FLAG.identified };
  sendItem(game, hero, item);
  updateDerivedStats(game, hero);
}

export function identifyAll(game: Game, hero: Hero): void {
  for (const item of hero.items.values()) if (!(item.bits.flags & ITEM_FLAG.identified)) identify(game, hero, item);
}

function fillSocket(game: Game, hero: Hero, gem: Item, target: Item): Outcome {
  const { sockets, properties } = target.bits;
  if (!rowOf(game, gem).types.has("gemr")) return "invalid";
  if (target.fillings.length >= sockets) return refuse(hero, "It has no empty socket.");
  const value = itemStat(target.bits, GEM_STAT.stat) + GEM_STAT.value;
  const filled = {
    ...target,
    fillings: [...target.fillings, { ...gem.bits, mode: ITEM_MODE.socketed, page: ITEM_PAGE.none }],
    bits: {
      ...target.bits,
      properties: [
        ...properties.filter((property) => property.stat !== GEM_STAT.stat),
        { stat: GEM_STAT.stat, parameter: 0, values: [value] },
      ].sort((a, b) => a.stat - b.stat),
    },
  };
  consumeItem(game, hero, gem);
  hero.items.set(target.guid, filled);
  sendItem(game, hero, filled);
  updateDerivedStats(game, hero);
  return "done";
}

export const ITEM_HANDLERS = {
  pickUp: useUnit((game, hero, unit) => (unit.kind === "item" ? pickUp(game, hero, unit) : "invalid")),

  dropCursor(game, hero, { item: guid }) {
    const item = held(hero, guid);
    if (!item) return "invalid";
    // A hero without his cube could never reach what is in it.
    if (rowOf(game, item).isQuestItem) return refuse(hero, "You can't drop that.");
    detachItem(hero, item);
    dropItem(game, item, hero.at);
    return "done";
  },

  toGrid(game, hero, { item: guid, x, y, page }) {
    const item = held(hero, guid);
    if (!item || !isOpen(hero, page)) return "invalid";
    if (isCubeInCube(item, page)) return refuseCube(hero);
    const to = inGrid(page, x, y);
    if (underneath(game, hero, item, to)?.length !== 0) return "obvious";
    moveItem(game, hero, item, to);
    if (page === ITEM_PAGE.ownOffer) offerChanged(game, hero, item);
    return "done";
  },

  fromGrid(game, hero, { item: guid }) {
    const item = hero.items.get(guid);
    if (item?.bits.mode !== ITEM_MODE.stored || !isOpen(hero, item.bits.page) || cursorItem(hero)) return "invalid";
    const { page } = item.bits;
    moveItem(game, hero, item, ON_CURSOR);
    if (page === ITEM_PAGE.ownOffer) offerChanged(game, hero, item);
    return "done";
  },

  swapCursorBuffer(game, hero, { cursor, target: guid, x, y }) {
    const item = held(hero, cursor);
    const target = hero.items.get(guid);
    if (!item || target?.bits.mode !== ITEM_MODE.stored) return "invalid";
    const { page } = target.bits;
    if (!isOpen(hero, page)) return "invalid";
    if (isCubeInCube(item, page)) return refuseCube(hero);
    const to = inGrid(page, x, y);
    const under = underneath(game, hero, item, to);
    if (under?.length !== 1 || under[0] !== target) return "obvious";
    moveItem(game, hero, target, ON_CURSOR);
    moveItem(game, hero, item, to);
    if (page === ITEM_PAGE.ownOffer) for (const moved of [target, item]) offerChanged(game, hero, moved);
    return "done";
  },

  equip(game, hero, { item: guid, bodyLoc }) {
    const item = held(hero, guid);
    if (!item || wornItem(hero, bodyLoc)) return "invalid";
    return wear(game, hero, item, bodyLoc, rivalOf(game, hero, item, bodyLoc));
  },

  unequip(game, hero, { bodyLoc }) {
    const item = wornItem(hero, bodyLoc);
    if (!item || cursorItem(hero)) return "invalid";
    if (bodyLoc === BODY_LOC.belt && !clearForBelt(game, hero)) return refuseForPotions(hero);
    moveItem(game, hero, item, ON_CURSOR);
    return "done";
  },

  swapWithBody(game, hero, { item: guid, bodyLoc }) {
    const item = held(hero, guid);
    const worn = wornItem(hero, bodyLoc);
    return item && worn ? wear(game, hero, item, bodyLoc, worn) : "invalid";
  },

  useItem(game, hero, { item: guid }) {
    const item = atHand(hero, guid);
    return item && item.bits.mode !== ITEM_MODE.cursor ? use(game, hero, item) : "invalid";
  },

  stackItems(game, hero, { cursor, target: guid }) {
    const item = held(hero, cursor);
    const target = atHand(hero, guid) ?? storedOn(hero, ITEM_PAGE.ownOffer).find((offered) => offered.guid === guid);
    if (!item || !target || item === target || !rowOf(game, item).stackable) return "invalid";
    if (!isAlike(item, target)) return refuse(hero, "Those two are not alike.");
    const moved = Math.min(item.bits.quantity, MOST_STACKED - target.bits.quantity);
    if (moved <= 0) return refuse(hero, "That stack is full.");
    setQuantity(game, hero, target, target.bits.quantity + moved);
    if (target.bits.page === ITEM_PAGE.ownOffer) offerChanged(game, hero, target);
    if (moved === item.bits.quantity) consumeItem(game, hero, item);
    else setQuantity(game, hero, item, item.bits.quantity - moved);
    return "done";
  },

  unstackItem(game, hero, { item: guid }) {
    const item = atHand(hero, guid);
    const half = (item?.bits.quantity ?? 0) >> 1;
    if (!item || half === 0 || cursorItem(hero)) return "invalid";
    setQuantity(game, hero, item, item.bits.quantity - half);
    receiveItem(game, hero, makeItem(game, { ...item.bits, quantity: half }), ON_CURSOR);
    return "done";
  },

  beltPlace(game, hero, { cursor, slot }) {
    const item = held(hero, cursor);
    if (!item || slot >= beltSize(game, hero) || beltItem(hero, slot)) return "invalid";
    if (!fitsBelt(game, item)) return refuseForBelt(hero);
    // The potion falls to the lowest free row of its column, as a key drinks only from the bottom row.
    let lowest = slot % BELT_COLUMNS;
    while (beltItem(hero, lowest)) lowest += BELT_COLUMNS;
    moveItem(game, hero, item, inBelt(lowest));
    return "done";
  },

  beltLift(game, hero, { item: guid }) {
    const item = hero.items.get(guid);
    if (item?.bits.mode !== ITEM_MODE.belt || cursorItem(hero)) return "invalid";
    const slot = item.bits.x;
    moveItem(game, hero, item, ON_CURSOR);
    moveBeltDown(game, hero, slot);
    return "done";
  },

  beltSwap(game, hero, { cursor, target: guid }) {
    const item = held(hero, cursor);
    const target = hero.items.get(guid);
    if (!item || target?.bits.mode !== ITEM_MODE.belt) return "invalid";
    if (!fitsBelt(game, item)) return refuseForBelt(hero);
    const slot = target.bits.x;
    moveItem(game, hero, target, ON_CURSOR);
    moveItem(game, hero, item, inBelt(slot));
    return "done";
  },

  useBeltItem(game, hero, { item: guid, onHireling }) {
    const item = hero.items.get(guid);
    if (item?.bits.mode !== ITEM_MODE.belt) return "invalid";
    // Shift gives the potion to the hireling. A player may also hold it to fight, so the hero drinks what the hireling
    // can't use.
    return onHireling === 1 && drinkForHireling(game, hero, item) ? "done" : use(game, hero, item);
  },

  shiftToBelt(game, hero, { item: guid }) {
    const item = atHand(hero, guid);
    if (item?.bits.mode !== ITEM_MODE.stored) return "invalid";
    if (!fitsBelt(game, item)) return refuseForBelt(hero);
    const slot = freeBeltSlot(game, hero, item);
    if (slot === undefined) return refuse(hero, "Your belt is full.");
    moveItem(game, hero, item, inBelt(slot));
    return "done";
  },

  useOnItem(game, hero, { target: guid, armed }) {
    if (hero.aims === null || hero.aims !== armed) return "invalid";
    const leaf = hero.items.get(armed);
    const target = atHand(hero, guid);
    // Clicking the scroll itself puts it away.
    const reads = leaf !== undefined && target !== undefined && leaf !== target;
    if (reads && target.bits.flags & ITEM_FLAG.identified) return refuse(hero, "That is identified already.");
    endAim(hero);
    if (reads) {
      identify(game, hero, target);
      useCharge(game, hero, leaf);
    }
    return "done";
  },

  socketItem(game, hero, { cursor, target: guid }) {
    const gem = held(hero, cursor);
    const target = atHand(hero, guid);
    return gem && target && gem !== target ? fillSocket(game, hero, gem, target) : "invalid";
  },

  scrollToBook(game, hero, { cursor, target: guid }) {
    const scroll = held(hero, cursor);
    const book = atHand(hero, guid);
    if (!scroll || !book || !rowOf(game, scroll).types.has("scrl") || !rowOf(game, book).types.has("book"))
      return "invalid";
    if (rowOf(game, scroll).use !== rowOf(game, book).use) return refuse(hero, "That scroll belongs in another book.");
    if (book.bits.quantity >= MOST_STACKED) return refuse(hero, "That book is full.");
    consumeItem(game, hero, scroll);
    setQuantity(game, hero, book, book.bits.quantity + 1);
    return "done";
  },

  itemToCube(game, hero, { cursor, target: guid }) {
    const item = held(hero, cursor);
    const cube = atHand(hero, guid);
    if (!item || item.bits.code === CUBE_CODE || cube?.bits.code !== CUBE_CODE) return "invalid";
    const at = freePlace(game, hero, item, ITEM_PAGE.cube);
    if (at === null) return refuseForRoom(hero);
    moveItem(game, hero, item, at);
    return "done";
  },

  dropGold(game, hero, { hero: guid, amount }) {
    if (guid !== hero.guid || amount === 0 || !pay(hero, amount)) return "invalid";
    dropItem(game, makeItem(game, goldPile(amount)), hero.at);
    return "done";
  },

  /** Weapons of the two sets change places; everything else stays on. */
  swapWeapons(game, hero) {
    if (!hero.expansion) return "invalid";
    const arms = [...hero.items.values()].filter(({ bits }) => bits.mode === ITEM_MODE.worn && OTHER_SET[bits.bodyLoc]);
    hero.weaponSet = hero.weaponSet === 0 ? 1 : 0;
    send(hero.client, SERVER_PACKETS.swapWeapons.compose({}));
    for (const item of arms) moveItem(game, hero, item, wornAt(OTHER_SET[item.bits.bodyLoc] as number));
    return "done";
  },
} satisfies PacketHandlers;
