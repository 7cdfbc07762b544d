/**
 * What the player and the passing of time do to a trade. Each operation changes the record and returns the packets to
 * send; items and gold move only when the server says so.
 */
import { WINDOW_BUTTON, windowButtonPacket } from "../../engine/packets/client-packets.ts";
import {
  cancel,
  cancelPacket,
  clearMouse,
  closeTrade,
  hideScreen,
  type Packets,
  TRADE_SOUND,
  TRADE_STATE,
  type TradeRecord,
  unaccept,
} from "./trade-record.ts";

const { NONE, OPEN, OWN_ACCEPTED, THEY_ACCEPTED, BOTH, WAIT } = TRADE_STATE;

/** A server that leaves a cancel unanswered for longer than this has failed, and the game is left. */
const TRADE_WAIT_MS = 30_000;
/** Item actions in a trade lie further apart than this. */
const TRADE_ITEM_MS = 250;

export type TradeButton = "accept" | "cancel";

/** Answers the request box that is up. The asker's box has only a cancel. */
export function tradeAnswer(trade: TradeRecord, accept: boolean, now: number): Packets {
  const { box } = trade;
  if (!box) return [];
  trade.box = null;
  trade.events.push({ sound: TRADE_SOUND.BOX_BUTTON });
  if (box === "asked" && accept) {
    trade.state = OPEN;
    return [windowButtonPacket(WINDOW_BUTTON.acceptRequest)];
  }
  trade.waitSince = now;
  return cancel(trade, now);
}

/** A left press on the panel beside the own grid, or on the inventory's coin. */
export function tradeMouseDown(trade: TradeRecord, where: TradeButton | "gold" | null, cursorItem = false): Packets {
  if (!trade.panel) return [];
  if (cursorItem) {
    clearMouse(trade);
    return unaccept(trade);
  }
  if (where) trade.events.push({ sound: TRADE_SOUND.PRESS });
  if (where === "accept") {
    trade.acceptDown = true;
    trade.latch = !trade.latch;
    if (!trade.latch) return unaccept(trade);
    trade.origin = true;
  } else if (where === "cancel") trade.cancelDown = trade.cancelPressed = trade.origin = true;
  else trade.acceptDown = trade.cancelDown = false;
  return [];
}

/** Withdraws the player's accept, if his press holds one. */
function dropLatch(trade: TradeRecord): Packets {
  if (!trade.latch) return [];
  trade.latch = false;
  return unaccept(trade);
}

/** The left button comes up anywhere; "close" stands for the closing of the inventory. */
export function tradeMouseUp(
  trade: TradeRecord,
  where: TradeButton | "close" | "ownGrid" | null,
  now: number,
): Packets {
  if (trade.panel && where === "close") return cancel(trade, now);
  const { origin, acceptDown, cancelDown } = trade;
  trade.origin = false;
  if (!trade.panel) return [];
  if (where === "accept") {
    trade.acceptDown = false;
    if (!trade.latch || !acceptDown) return [];
    trade.state = WAIT;
    trade.waitSince = null;
    return [windowButtonPacket(WINDOW_BUTTON.acceptOffer, trade.ownGold)];
  }
  if (where === "cancel") {
    trade.cancelDown = false;
    if (!trade.cancelPressed || !cancelDown) return [];
    trade.cancelPressed = false;
    return cancel(trade, now);
  }
  if (where === "ownGrid" || !origin) {
    trade.cancelPressed = false;
    return dropLatch(trade);
  }
  // The press was dragged off its button.
  trade.acceptDown = trade.cancelDown = false;
  if (acceptDown) return dropLatch(trade);
  if (cancelDown) trade.cancelPressed = false;
  return [];
}

/** Opening the dialog for the gold offer withdraws the accept. */
export function tradeGoldOpen(trade: TradeRecord, cursorItem = false): { open: boolean; send: Packets } {
  if (!trade.panel || trade.goldBox || cursorItem) return { open: false, send: [] };
  trade.goldBox = true;
  return { open: true, send: unaccept(trade) };
}

export function tradeGoldClose(trade: TradeRecord): void {
  trade.goldBox = false;
}

/** While an accept stands, the offer stays as it is and the accept is withdrawn instead. */
export function tradeSetGold(trade: TradeRecord, amount: number, carried: number): Packets {
  trade.goldBox = false;
  if (amount > 0) trade.events.push({ sound: TRADE_SOUND.GOLD });
  if (trade.state === OWN_ACCEPTED || trade.state === THEY_ACCEPTED || trade.state === BOTH) return unaccept(trade);
  const offer = Math.min(amount >>> 0, carried >>> 0);
  if (offer === trade.ownGold) return [];
  trade.ownGold = offer;
  trade.goldOffers = [...trade.goldOffers, offer];
  return [windowButtonPacket(WINDOW_BUTTON.offerGold, trade.ownGold)];
}

export interface TradeOutcome {
  readonly send: Packets;
  /** The game must end now. */
  readonly leave: boolean;
}

/** Closes a trade whose cancel has gone unanswered for too long; returns whether it did. */
function tradeExpire(trade: TradeRecord, now: number): boolean {
  if (trade.state !== WAIT || trade.waitSince === null || now - trade.waitSince <= TRADE_WAIT_MS) return false;
  trade.state = NONE;
  trade.waitSince = null;
  closeTrade(trade);
  return true;
}

/** Asked before every item action of an online game, with or without a trade. */
export function tradeItemAction(trade: TradeRecord, now: number): TradeOutcome & { readonly allowed: boolean } {
  if (trade.state === WAIT) {
    const leave = tradeExpire(trade, now);
    return { allowed: false, send: unaccept(trade), leave };
  }
  const allowed = !trade.panel || now - trade.lastItemAt > TRADE_ITEM_MS;
  if (allowed) trade.lastItemAt = now;
  return { allowed, send: [], leave: false };
}

export interface HeroCondition {
  readonly dead: boolean;
  readonly inTown: boolean;
}

/** Runs on every update. A hero who dies or leaves the town drops his trade. */
export function tradeTick(trade: TradeRecord, now: number, { dead, inTown }: HeroCondition): TradeOutcome {
  if (!dead && inTown) return { send: [], leave: tradeExpire(trade, now) };
  if (!trade.ui) return { send: [], leave: false };
  hideScreen(trade);
  const send = [cancelPacket(), ...closeTrade(trade)];
  const leave = tradeExpire(trade, now);
  trade.state = NONE;
  trade.waitSince = null;
  return { send, leave };
}
