/** The state of a trade with another player, and the steps that the server's packets and the player's presses share. */
import { WINDOW_BUTTON, windowButtonPacket } from "../../engine/packets/client-packets.ts";

export const TRADE_STATE = Object.freeze({
  NONE: 0,
  ASKING: 1,
  ASKED: 2,
  OPEN: 3,
  OWN_ACCEPTED: 4,
  THEY_ACCEPTED: 5,
  BOTH: 6,
  /** For the server's reply to an accept or a cancel. */
  WAIT: 7,
});

/** Rows of the sound table. */
export const TRADE_SOUND = Object.freeze({ BOTH_ACCEPTED: 1, BOX_BUTTON: 2, MARK: 3, PRESS: 4, GOLD: 0xdd });

/** What is to be heard: a sound, or the voice of one of the two heroes. */
export type TradeEvent =
  { readonly sound: number } | { readonly speech: number; readonly who: "own" | "partner"; readonly guid: number };

export interface TradeRecord {
  /** A `TRADE_STATE`. */
  state: number;
  /** From the request until the trade is over, also while its box is gone and the panel isn't up yet. */
  ui: boolean;
  panel: boolean;
  box: "asking" | "asked" | null;
  partner: string | null;
  partnerGuid: number;
  ownGold: number;
  theirGold: number;
  /** The own offers of gold that the server has yet to answer, in their order. */
  goldOffers: readonly number[];
  ownAccept: boolean;
  theirAccept: boolean;
  /** The server holds the trade for a moment, because an item was taken back. */
  blocked: boolean;
  /** The player's own press holds the accept button green. */
  latch: boolean;
  /** The current press began on the cancel button, or latched the accept button. */
  origin: boolean;
  acceptDown: boolean;
  cancelDown: boolean;
  /** The cancel button is drawn pressed. */
  cancelPressed: boolean;
  /** When the cancel was sent that the server has not answered yet. */
  waitSince: number | null;
  /** Whose hero last lacked the room. */
  noRoom: "own" | "theirs" | null;
  /** The last trade ended in an exchange. */
  done: boolean;
  /** The dialog for the gold offer is up. */
  goldBox: boolean;
  /** When the last item action was let through. */
  lastItemAt: number;
  events: TradeEvent[];
}

export const newTrade = (): TradeRecord => ({
  state: TRADE_STATE.NONE,
  ui: false,
  panel: false,
  box: null,
  partner: null,
  partnerGuid: 0,
  ownGold: 0,
  theirGold: 0,
  goldOffers: [],
  ownAccept: false,
  theirAccept: false,
  blocked: false,
  latch: false,
  origin: false,
  acceptDown: false,
  cancelDown: false,
  cancelPressed: false,
  waitSince: null,
  noRoom: null,
  done: false,
  goldBox: false,
  lastItemAt: Number.NEGATIVE_INFINITY,
  events: [],
});

export const takeTradeEvents = (trade: TradeRecord): TradeEvent[] => trade.events.splice(0);

/** Packets for the server, to be sent in this order. */
export type Packets = readonly Uint8Array[];

export const cancelPacket = (): Uint8Array => windowButtonPacket(WINDOW_BUTTON.cancelTrade);

export function clearMouse(trade: TradeRecord): void {
  trade.origin = trade.latch = trade.cancelPressed = trade.acceptDown = trade.cancelDown = false;
}

export function hideScreen(trade: TradeRecord): void {
  trade.ui = trade.panel = trade.goldBox = trade.blocked = false;
  clearMouse(trade);
}

/** Tells the server only when a trade was live. While a reply is awaited, the panel stays. */
export function closeTrade(trade: TradeRecord): Packets {
  trade.box = null;
  if (trade.state === TRADE_STATE.WAIT) return [];
  if (trade.ui) hideScreen(trade);
  if (trade.state === TRADE_STATE.NONE) return [];
  trade.state = TRADE_STATE.NONE;
  return [cancelPacket()];
}

export function unaccept(trade: TradeRecord): Packets {
  trade.state = TRADE_STATE.OPEN;
  return [windowButtonPacket(WINDOW_BUTTON.withdrawAccept)];
}

/** A cancel is on its way. The wait for the reply to an accept has no clock. */
export const isCancelling = ({ state, waitSince }: TradeRecord): boolean =>
  state === TRADE_STATE.WAIT && waitSince !== null;

/** A wait that is already running keeps its clock. */
export function cancel(trade: TradeRecord, now: number): Packets {
  if (!isCancelling(trade)) trade.waitSince = now;
  trade.state = TRADE_STATE.WAIT;
  return [cancelPacket()];
}
