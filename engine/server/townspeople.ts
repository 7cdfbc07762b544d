/** Townspeople: conversation and services (trade, repair, heal, hire, identify, travel). */

import { BUY_FLAG, NPC_REQUEST, REPAIR_ALL } from "../../site/engine/packets/client-packets.ts";
import { DEAL_RESULT, ITEM_ACTION, NOBODY, SERVER_PACKETS, STAT } from "../../site/engine/packets/server-packets.ts";
import {
  hasHirelings,
  isOpenRoad,
  ROADS,
  raisesHirelings,
  type Service,
  servicesOf,
} from "../../site/engine/townsperson-services.ts";
import { BODY_LOC, ITEM_FLAG, ITEM_MODE, ITEM_PAGE, UNIT_TYPE } from "../../site/engine/values.ts";
import { face } from "../map/walking.ts";
import { OBJECT_LINE, PEOPLE, type Person, SHOP } from "../rules/house-rules.ts";
import { buyPrice, gamblePrice, needsRepair, repairPrice, sellValue } from "../rules/prices.ts";
import { type Game, type Hero, type Item, type Monster, stat, type Talk } from "./game.ts";
import { refreshAll } from "./heroes.ts";
import { hire, makeOffers, raiseHireling, sendOffers } from "./hirelings.ts";
import { pay, receiveGold } from "./items/gold.ts";
import {
  clearForBelt,
  consumeItem,
  freeCell,
  inGrid,
  receiveItem,
  roomFor,
  rowOf,
  sendItem,
} from "./items/inventory.ts";
import { enchanted, makeItem, plainItem } from "./items/item-generation.ts";
import { identifyAll } from "./items/item-handlers.ts";
import { inReach, seenUnit } from "./movement.ts";
import type { Outcome, PacketHandlers } from "./packet-handlers.ts";
import { hasNews, questBit } from "./quest-record.ts";
import { answerTalk, lineHeard, questLines } from "./quests.ts";
import { travelTo } from "./travel.ts";
import { itemPacket, modePacket, unitIdFields } from "./unit-descriptions.ts";
import { send, sendToWatchers } from "./visibility.ts";

const does = (person: Monster): Person => PEOPLE[person.row.name] ?? {};
const offers = ({ row }: Monster, service: Service): boolean => servicesOf(row.classId).includes(service);

/** A person by id who stands near enough to be spoken to. */
function nearby(game: Game, hero: Hero, guid: number): Monster | undefined {
  const unit = game.units.get(guid);
  return unit?.kind === "monster" && unit.row.isPerson && inReach(hero, unit) ? unit : undefined;
}

/** The hero's open conversation, if it is with this person and the hero has not walked away. */
const talkWith = (hero: Hero, guid: number): Talk | null =>
  hero.talk?.person.guid === guid && inReach(hero, hero.talk.person) ? hero.talk : null;

export function talkTo(game: Game, hero: Hero, person: Monster): Outcome {
  face(person, hero.at);
  sendToWatchers(person, modePacket(person, { direction: person.direction }));
  if (does(person).heals) refreshAll(hero);
  const lines = questLines(game, hero, person);
  send(hero.client, SERVER_PACKETS.speech.compose({ ...unitIdFields(person), count: lines.length, lines }));
  answerTalk(game, hero, person);
  beginTalk(hero, person);
  return "done";
}

function beginTalk(hero: Hero, person: Monster): void {
  if (hero.talk?.person !== person) hero.talk = { person, goods: new Map(), gambles: false, offers: [] };
}

/** Restocks the shop, putting each item on the first page of its kind that has room. */
function layOutGoods(game: Game, hero: Hero, talk: Talk): void {
  for (const item of talk.goods.values()) send(hero.client, itemPacket(game, ITEM_ACTION.emptyShop, item));
  talk.goods = new Map();
  for (const code of does(talk.person).sells ?? []) {
    const item = makeItem(game, plainItem(code, game.tables, game.random));
    for (const page of SHOP.pages[rowOf(game, item).table]) {
      const lying = [...talk.goods.values()].filter(({ bits }) => bits.page === page);
      const cell = freeCell(game, SHOP.grid, lying, item);
      if (cell === null) continue;
      item.bits = { ...item.bits, ...inGrid(page, cell.x, cell.y) };
      talk.goods.set(item.guid, item);
      send(hero.client, itemPacket(game, ITEM_ACTION.stockShop, item));
      break;
    }
  }
}

/** Sends the result of a deal. If there was none, the page tells the player why. */
function answerDeal(hero: Hero, result: number, guid: number): Outcome {
  send(hero.client, SERVER_PACKETS.deal.compose({ result, guid, gold: stat(hero, STAT.gold) }));
  return result === DEAL_RESULT.done ? "done" : "told";
}

/** Potions and scrolls never sell out. */
const isEndless = (game: Game, item: Item) => rowOf(game, item).use !== "";
const MOST_AT_ONCE = 20;

function buyOne(game: Game, hero: Hero, talk: Talk, ware: Item): number {
  const bits = talk.gambles
    ? enchanted(ware.bits, stat(hero, STAT.level) + SHOP.gambleLuck, game.tables, game.random)
    : ware.bits;
  const bought = makeItem(game, { ...bits, flags: bits.flags | ITEM_FLAG.identified });
  const at = roomFor(game, hero, bought);
  if (at === null) return DEAL_RESULT.noRoom;
  if (!pay(hero, (talk.gambles ? gamblePrice : buyPrice)(ware.bits, game.tables))) return DEAL_RESULT.tooLittleGold;
  receiveItem(game, hero, bought, at);
  if (!isEndless(game, ware)) {
    talk.goods.delete(ware.guid);
    send(hero.client, itemPacket(game, ITEM_ACTION.emptyShop, ware));
  }
  return DEAL_RESULT.done;
}

function buy(game: Game, hero: Hero, talk: Talk, ware: Item, many: boolean): number {
  const first = buyOne(game, hero, talk, ware);
  if (first !== DEAL_RESULT.done || !many || !isEndless(game, ware)) return first;
  for (let i = 1; i < MOST_AT_ONCE; i++) if (buyOne(game, hero, talk, ware) !== DEAL_RESULT.done) break;
  return first;
}

/** In the pack, on the body or on the cursor: the places that a shop's customer can click. */
const isOnHim = ({ bits: { mode, page } }: Item): boolean =>
  mode === ITEM_MODE.cursor || mode === ITEM_MODE.worn || (mode === ITEM_MODE.stored && page === ITEM_PAGE.inventory);

function sell(game: Game, hero: Hero, item: Item | undefined): number {
  if (!item || !isOnHim(item) || rowOf(game, item).isQuestItem) return DEAL_RESULT.notBought;
  if (item.bits.bodyLoc === BODY_LOC.belt && !clearForBelt(game, hero)) return DEAL_RESULT.noRoom;
  receiveGold(game, hero, sellValue(item.bits, game.tables));
  consumeItem(game, hero, item);
  return DEAL_RESULT.done;
}

/** Repairs items in inventory order for as long as the gold lasts. */
function repair(game: Game, hero: Hero, items: readonly Item[]): number {
  for (const item of items) {
    if (!pay(hero, repairPrice(item.bits, game.tables))) return DEAL_RESULT.tooLittleGold;
    item.bits = { ...item.bits, durability: item.bits.durabilityMax };
    sendItem(game, hero, item);
  }
  return DEAL_RESULT.done;
}

type Request = (game: Game, hero: Hero, person: Monster, third: number) => Outcome;

const openShop =
  (gambles: boolean): Request =>
  (game, hero, person) => {
    const talk = talkWith(hero, person.guid);
    if (!talk || !does(person).sells || (gambles && !offers(person, "gamble"))) return "invalid";
    talk.gambles = gambles;
    // Laying out a shop's goods costs as much as the rest of a tick, so a hero gets it only once in each.
    if (hero.servedAt === game.tick) return talk.goods.size > 0 ? "done" : "invalid";
    hero.servedAt = game.tick;
    layOutGoods(game, hero, talk);
    return "done";
  };

const REQUESTS: Readonly<Record<number, Request>> = {
  [NPC_REQUEST.trade]: openShop(false),
  [NPC_REQUEST.gamble]: openShop(true),
  [NPC_REQUEST.hireList](game, hero, person) {
    const talk = talkWith(hero, person.guid);
    if (!talk || !hasHirelings(person.row.classId)) return "invalid";
    talk.offers = makeOffers(game, hero);
    sendOffers(hero, talk.offers);
    return "done";
  },
  /** This packet arrives after the conversation has ended. */
  [NPC_REQUEST.travel](game, hero, person, level) {
    const road = ROADS[person.row.classId];
    const isOpen = road && isOpenRoad(road, (word) => questBit(game, hero, word), hero.expansion);
    if (!isOpen || road.level !== level) return "invalid";
    return travelTo(game, hero, level);
  },
};

export const PEOPLE_HANDLERS = {
  /** This packet arrives twice per conversation. */
  npcChatStart(game, hero, { type, guid }) {
    const person = type === UNIT_TYPE.monster ? nearby(game, hero, guid) : undefined;
    if (!person) return "invalid";
    beginTalk(hero, person);
    return "done";
  },

  npcChatEnd(game, hero, { guid }) {
    if (hero.talk?.person.guid === guid) hero.talk = null;
    const person = seenUnit(game, hero, { type: UNIT_TYPE.monster, guid });
    // The client cleared this person's mark when the talk began, but the hero has left before he heard the news.
    if (person?.kind === "monster" && hasNews(game, hero, person)) {
      send(hero.client, SERVER_PACKETS.speechMark.compose(unitIdFields(person)));
    }
    return "done";
  },

  messageDone(game, hero, { person, stringId }) {
    // An object's line is acknowledged without a speaker.
    if (person === NOBODY) return stringId === OBJECT_LINE ? "done" : "invalid";
    const talk = talkWith(hero, person);
    if (!talk) return "invalid";
    lineHeard(game, hero, talk.person, stringId);
    return "done";
  },

  request(game, hero, { action, person: guid, third }) {
    const person = nearby(game, hero, guid);
    return (person && REQUESTS[action]?.(game, hero, person, third)) ?? "invalid";
  },

  buy(game, hero, { person, item, deal }) {
    const talk = talkWith(hero, person);
    const ware = talk?.goods.get(item);
    if (!talk || !ware) return "invalid";
    return answerDeal(hero, buy(game, hero, talk, ware, deal >= BUY_FLAG.many), item);
  },

  sell(game, hero, { person, item }) {
    const talk = talkWith(hero, person);
    if (!talk || !does(talk.person).sells) return "invalid";
    return answerDeal(hero, sell(game, hero, hero.items.get(item)), item);
  },

  repair(game, hero, { person, item, durability }) {
    const talk = talkWith(hero, person);
    if (!talk || !offers(talk.person, "tradeAndRepair")) return "invalid";
    const all = item === 0 && durability === REPAIR_ALL;
    const items = all ? [...hero.items.values()] : [hero.items.get(item)];
    const worn = items.filter((one) => one !== undefined).filter((one) => isOnHim(one) && needsRepair(one.bits));
    return answerDeal(hero, repair(game, hero, worn), item);
  },

  hire(game, hero, { person, name }) {
    const talk = talkWith(hero, person);
    if (!talk) return "invalid";
    const offer = talk.offers.find((one) => one.name === name);
    return answerDeal(hero, hire(game, hero, offer), name);
  },

  identifyAll(game, hero, { person: guid }) {
    const person = nearby(game, hero, guid);
    if (!person || !offers(person, "identify")) return "invalid";
    identifyAll(game, hero);
    return "done";
  },

  resurrectHireling(game, hero, { person: guid }) {
    const person = nearby(game, hero, guid);
    return person && raisesHirelings(person.row.classId) ? raiseHireling(game, hero) : "invalid";
  },
} satisfies PacketHandlers;
