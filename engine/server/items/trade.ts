/**
 * Trade between two heroes. Offered items stay with their owner, on a separate page, until both have accepted; then
 * they are exchanged atomically.
 */

import { CUBE_CODE } from "../../../site/engine/item-code.ts";
import { WINDOW_BUTTON } from "../../../site/engine/packets/client-packets.ts";
import {
  EVENT_LINE,
  ITEM_ACTION,
  SERVER_PACKETS,
  STAT,
  WINDOW_CODE,
} from "../../../site/engine/packets/server-packets.ts";
import { ITEM_PAGE, UNIT_TYPE } from "../../../site/engine/values.ts";
import { COOLDOWN } from "../../rules/house-rules.ts";
import { type Game, type Hero, type Item, later, stat, type Trade } from "../game.ts";
import { isAlive } from "../heroes.ts";
import type { Outcome } from "../packet-handlers.ts";
import { inTown } from "../populate.ts";
import { eventLine } from "../social/event-packets.ts";
import { refuse, refuseEnemy, refuseForRoom } from "../social/refusals.ts";
import { isHostile } from "../social/relations.ts";
import { itemPacket } from "../unit-descriptions.ts";
import { send } from "../visibility.ts";
import { pay, refuseGold, roomForGold } from "./gold.ts";
import {
  cursorItem,
  detachItem,
  freePlace,
  type ItemPlace,
  moveItem,
  ON_CURSOR,
  receiveItem,
  roomForAll,
  storedOn,
} from "./inventory.ts";

const say = (hero: Hero, code: number) => send(hero.client, SERVER_PACKETS.window.compose({ code }));

/** Tells the hero of an event that keeps him from trading. */
function tell(hero: Hero, kind: number, name: string): Outcome {
  send(hero.client, eventLine(kind, name));
  return "told";
}

const newTrade = (partner: Hero, asked: boolean): Trade => ({
  partner,
  asked,
  open: false,
  accepted: false,
  gold: 0,
  unseen: 0,
  heldUntil: 0,
});

export function askForTrade(game: Game, hero: Hero, partner: Hero): Outcome {
  if (hero.social.trade) return "invalid";
  if (!isAlive(partner)) return "obvious";
  if (!inTown(hero) || !inTown(partner)) return refuse(hero, "You can only trade in a town.");
  if (isHostile(hero, partner)) return refuseEnemy(hero, partner);
  if (partner.social.trade || partner.talk || partner.client === null) {
    return tell(hero, EVENT_LINE.busy, partner.name);
  }
  if (game.tick < hero.social.tradeAfter) return tell(hero, EVENT_LINE.waitBeforeTrading, partner.name);
  hero.social.tradeAfter = game.tick + COOLDOWN.trade;
  hero.social.trade = newTrade(partner, false);
  partner.social.trade = newTrade(hero, true);
  send(hero.client, SERVER_PACKETS.tradePartner.compose({ name: partner.name, guid: partner.guid }));
  send(partner.client, SERVER_PACKETS.tradePartner.compose({ name: hero.name, guid: hero.guid }));
  say(hero, WINDOW_CODE.tradeRequested);
  say(partner, WINDOW_CODE.tradeAsked);
  return "done";
}

/** Resets both sides' acceptance after an offer has changed. */
function lookAgain(hero: Hero, trade: Trade): void {
  for (const side of [hero, trade.partner]) {
    if (side.social.trade) {
      side.social.trade.accepted = false;
      side.social.trade.unseen++;
    }
    say(side, WINDOW_CODE.tradeChanged);
  }
}

/** An item came onto the hero's offer or was taken back from it. */
export function offerChanged(game: Game, hero: Hero, item: Item): void {
  const { trade } = hero.social;
  if (!trade) return;
  const { partner } = trade;
  if (item.bits.page === ITEM_PAGE.ownOffer) {
    const shown = { ...item, bits: { ...item.bits, page: ITEM_PAGE.partnerOffer } };
    send(partner.client, itemPacket(game, ITEM_ACTION.store, shown));
  } else {
    send(partner.client, SERVER_PACKETS.removeUnit.compose({ type: UNIT_TYPE.item, guid: item.guid }));
    hold(game, partner);
  }
  lookAgain(hero, trade);
}

/** Blocks accepting for a moment, so that nobody accepts an offer that was just reduced. */
function hold(game: Game, hero: Hero): void {
  const { trade } = hero.social;
  if (!trade) return;
  trade.heldUntil = game.tick + COOLDOWN.tradeHold;
  say(hero, WINDOW_CODE.tradeHeld);
  later(game, COOLDOWN.tradeHold, () => {
    if (hero.social.trade === trade && trade.heldUntil <= game.tick) say(hero, WINDOW_CODE.tradeReleased);
  });
}

function offerGold(game: Game, hero: Hero, trade: Trade, amount: number): Outcome {
  // The page answers every change with its unchanged amount, and sends no other amount twice.
  if (amount === trade.gold) {
    trade.unseen = Math.max(0, trade.unseen - 1);
    return "done";
  }
  if (amount > stat(hero, STAT.gold)) return "invalid";
  if (amount < trade.gold) hold(game, trade.partner);
  trade.gold = amount;
  send(hero.client, SERVER_PACKETS.tradeGold.compose({ own: 1, amount }));
  send(trade.partner.client, SERVER_PACKETS.tradeGold.compose({ own: 0, amount }));
  lookAgain(hero, trade);
  return "done";
}

function accept(game: Game, hero: Hero, trade: Trade, amount: number): Outcome {
  const theirs = trade.partner.social.trade;
  // An accept that has crossed a change on the line is meant for what stood there before.
  const isMeant = trade.unseen === 0 && game.tick >= trade.heldUntil && amount === trade.gold;
  if (!theirs || !isMeant || amount > stat(hero, STAT.gold)) {
    // The page shows its accept as standing until it hears otherwise.
    lookAgain(hero, trade);
    return "told";
  }
  trade.accepted = true;
  say(trade.partner, WINDOW_CODE.partnerAccepts);
  if (theirs.accepted) exchange(game, hero, trade, theirs);
  return "done";
}

function exchange(game: Game, hero: Hero, own: Trade, theirs: Trade): void {
  const { partner } = own;
  const sides = [
    { giver: hero, taker: partner, items: storedOn(hero, ITEM_PAGE.ownOffer), gold: own.gold, back: theirs.gold },
    { giver: partner, taker: hero, items: storedOn(partner, ITEM_PAGE.ownOffer), gold: theirs.gold, back: own.gold },
  ].map((side) => ({ ...side, places: roomForAll(game, side.taker, side.items, ITEM_PAGE.inventory) }));

  // Gold may have been spent since it was offered.
  if (sides.some(({ giver, gold }) => gold > stat(giver, STAT.gold))) {
    lookAgain(hero, own);
    return;
  }
  // Without his cube the giver could never reach what is in it.
  const filled = sides.find(
    ({ giver, items }) =>
      items.some(({ bits }) => bits.code === CUBE_CODE) && storedOn(giver, ITEM_PAGE.cube).length > 0,
  );
  if (filled) {
    tell(filled.giver, EVENT_LINE.itemsInBox, "");
    tell(filled.taker, EVENT_LINE.itemsInBox, filled.giver.name);
    lookAgain(hero, own);
    return;
  }
  const lacking = sides.find(({ taker, places, gold, back }) => places === null || gold - back > roomForGold(taker));
  if (lacking) {
    const { giver, taker, places } = lacking;
    say(taker, WINDOW_CODE.ownHeroLacksRoom);
    say(giver, WINDOW_CODE.partnerLacksRoom);
    (places ? refuseGold : refuseForRoom)(taker);
    refuse(giver, `${taker.name} ${places ? "can carry no more gold" : "has no room for that"}.`);
    lookAgain(hero, own);
    return;
  }
  for (const { giver, taker, items, gold, places } of sides) {
    pay(giver, gold);
    taker.stats.set(STAT.gold, stat(taker, STAT.gold) + gold);
    items.forEach((item, i) => {
      detachItem(giver, item);
      send(giver.client, SERVER_PACKETS.removeUnit.compose({ type: UNIT_TYPE.item, guid: item.guid }));
      receiveItem(game, taker, item, places?.[i] as ItemPlace);
    });
  }
  for (const side of [hero, partner]) {
    side.social.trade = null;
    say(side, WINDOW_CODE.tradeDone);
  }
}

/** Ends a trade and returns the offered items to their owners. */
export function endTrade(game: Game, hero: Hero): void {
  const { trade } = hero.social;
  if (!trade) return;
  for (const side of [hero, trade.partner]) {
    side.social.trade = null;
    for (const item of storedOn(side, ITEM_PAGE.ownOffer)) {
      const other = side === hero ? trade.partner : hero;
      send(other.client, SERVER_PACKETS.removeUnit.compose({ type: UNIT_TYPE.item, guid: item.guid }));
      takeBack(game, side, item);
    }
    say(side, WINDOW_CODE.tradeClosed);
  }
}

/** An item without room anywhere stays on the offer's page until the hero's next game. */
export function takeBack(game: Game, hero: Hero, item: Item): void {
  const at =
    freePlace(game, hero, item, ITEM_PAGE.inventory) ??
    (cursorItem(hero) ? freePlace(game, hero, item, ITEM_PAGE.stash) : ON_CURSOR);
  if (at) moveItem(game, hero, item, at);
  if (at?.page === ITEM_PAGE.stash) refuse(hero, "Your pack is full: what you offered lies in your stash.");
}

type Press = (game: Game, hero: Hero, amount: number) => Outcome;

/** A button that needs a trade, open or only asked for. */
const within =
  (isOpen: boolean, press: (game: Game, hero: Hero, trade: Trade, amount: number) => Outcome): Press =>
  (game, hero, amount) => {
    const { trade } = hero.social;
    return trade?.open === isOpen ? press(game, hero, trade, amount) : "invalid";
  };

export const TRADE_BUTTONS: Readonly<Record<number, Press>> = {
  [WINDOW_BUTTON.acceptRequest]: within(false, (_game, hero, trade) => {
    const theirs = trade.partner.social.trade;
    if (!trade.asked || !theirs) return "invalid";
    trade.open = true;
    theirs.open = true;
    lookAgain(hero, trade);
    return "done";
  }),
  [WINDOW_BUTTON.offerGold]: within(true, offerGold),
  [WINDOW_BUTTON.acceptOffer]: within(true, accept),
  [WINDOW_BUTTON.withdrawAccept]: within(true, (_game, hero, trade) => {
    lookAgain(hero, trade);
    return "done";
  }),
  /** Always replied to, however often it is pressed, because the page waits for the reply. */
  [WINDOW_BUTTON.cancelTrade](game, hero) {
    const { trade } = hero.social;
    // A page refuses by itself while its player holds an item or types: the one who asked must hear of it.
    if (trade?.asked && !trade.open) tell(trade.partner, EVENT_LINE.busy, hero.name);
    // The partner's window closes in the same way after an exchange.
    if (trade?.open) refuse(trade.partner, `${hero.name} has ended the trade.`);
    if (trade) endTrade(game, hero);
    else say(hero, WINDOW_CODE.tradeClosed);
    return "done";
  },
};
