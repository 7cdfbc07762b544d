/** What the server's packets do to a trade. One that doesn't fit the trade's state is answered with a cancel. */
import { WINDOW_BUTTON, windowButtonPacket } from "../../engine/packets/client-packets.ts";
import type { Packet } from "../../engine/packets/packet.ts";
import { SERVER_PACKETS, WINDOW_CODE } from "../../engine/packets/server-packets.ts";
import {
  cancel,
  cancelPacket,
  clearMouse,
  closeTrade,
  type Packets,
  TRADE_SOUND,
  TRADE_STATE,
  type TradeRecord,
} from "./trade-record.ts";

const { NONE, ASKING, ASKED, OPEN, OWN_ACCEPTED, THEY_ACCEPTED, BOTH } = TRADE_STATE;

/** The voice event of a hero who has no room for what he is to get. */
const TRADE_SPEECH_NO_ROOM = 0x17;

export interface TradeEnv {
  readonly now: number;
  /** A player who holds an item, types a line or talks to someone refuses a request unseen. */
  readonly cursorItem?: boolean;
  readonly busy?: boolean;
}

function clearAccepts(trade: TradeRecord): void {
  trade.ownAccept = trade.theirAccept = false;
  trade.waitSince = null;
  clearMouse(trade);
}

function showBox(trade: TradeRecord, box: "asking" | "asked"): Packets {
  clearAccepts(trade);
  trade.ui = true;
  trade.box = box;
  trade.state = box === "asking" ? ASKING : ASKED;
  trade.ownGold = trade.theirGold = 0;
  trade.goldOffers = [];
  return [];
}

function showPanel(trade: TradeRecord): void {
  clearAccepts(trade);
  trade.panel = true;
  trade.lastItemAt = Number.NEGATIVE_INFINITY;
}

function partnerAccepts(trade: TradeRecord, { now }: TradeEnv): Packets {
  if (!trade.ui) return [];
  showPanel(trade);
  if (trade.state === ASKING || trade.state === ASKED) return cancel(trade, now);
  if (trade.state === OPEN || trade.state === THEY_ACCEPTED) {
    trade.state = THEY_ACCEPTED;
    trade.theirAccept = true;
    trade.events.push({ sound: TRADE_SOUND.MARK });
  } else if (trade.state === OWN_ACCEPTED) {
    trade.state = BOTH;
    trade.ownAccept = trade.theirAccept = true;
    trade.events.push({ sound: TRADE_SOUND.BOTH_ACCEPTED });
  }
  return [];
}

/** The panel opens, or opens again because an offer has changed. */
function opened(trade: TradeRecord, { now }: TradeEnv): Packets {
  if (!trade.ui) return [];
  const offer = windowButtonPacket(WINDOW_BUTTON.offerGold, trade.ownGold);
  showPanel(trade);
  if (trade.state === ASKED) return [offer, ...cancel(trade, now)];
  if (trade.state === ASKING) {
    trade.theirGold = 0;
    trade.box = null;
  }
  trade.state = OPEN;
  return [offer];
}

function lacksRoom(trade: TradeRecord, who: "own" | "partner"): Packets {
  trade.noRoom = who === "own" ? "own" : "theirs";
  trade.events.push({ speech: TRADE_SPEECH_NO_ROOM, who, guid: who === "own" ? 0 : trade.partnerGuid });
  return [];
}

function ended(trade: TradeRecord, done: boolean): Packets {
  trade.state = NONE;
  trade.done = done;
  return closeTrade(trade);
}

function held(trade: TradeRecord, blocked: boolean): Packets {
  trade.blocked = blocked;
  return [];
}

const ACTIONS: Readonly<Record<number, (trade: TradeRecord, env: TradeEnv) => Packets>> = {
  [WINDOW_CODE.tradeRequested](trade, { now }) {
    if (trade.state !== NONE) return cancel(trade, now);
    trade.blocked = false;
    return showBox(trade, "asking");
  },
  [WINDOW_CODE.tradeAsked](trade, { now, cursorItem, busy }) {
    if (trade.state !== NONE) return cancel(trade, now);
    return cursorItem || busy ? [cancelPacket()] : showBox(trade, "asked");
  },
  [WINDOW_CODE.tradeReset](trade) {
    trade.ownAccept = trade.theirAccept = false;
    return closeTrade(trade);
  },
  [WINDOW_CODE.partnerAccepts]: partnerAccepts,
  [WINDOW_CODE.tradeChanged]: opened,
  [WINDOW_CODE.ownHeroLacksRoom]: (trade) => lacksRoom(trade, "own"),
  [WINDOW_CODE.partnerLacksRoom]: (trade) => lacksRoom(trade, "partner"),
  [WINDOW_CODE.tradeClosed]: (trade) => ended(trade, false),
  [WINDOW_CODE.tradeDone]: (trade) => ended(trade, true),
  [WINDOW_CODE.tradeHeld]: (trade) => held(trade, true),
  [WINDOW_CODE.tradeReleased]: (trade) => held(trade, false),
};

/** An answer to an offer that the player has corrected since changes nothing. */
function ownGoldStands(trade: TradeRecord, amount: number): void {
  trade.goldOffers = trade.goldOffers.slice(trade.goldOffers.indexOf(amount) + 1);
  if (trade.goldOffers.length === 0) trade.ownGold = amount;
}

/** Returns null for another opcode. Fields past the end of the bytes read as 0. */
function readAs<V>(packet: Packet<V>, bytes: Uint8Array): V | null {
  if (bytes[0] !== packet.opcode) return null;
  return packet.read(Uint8Array.from({ length: packet.headSize }, (_, i) => bytes[i] ?? 0));
}

export function applyTradePacket(trade: TradeRecord, bytes: Uint8Array, env: TradeEnv): Packets {
  const partner = readAs(SERVER_PACKETS.tradePartner, bytes);
  if (partner) [trade.partner, trade.partnerGuid] = [partner.name, partner.guid];
  const gold = readAs(SERVER_PACKETS.tradeGold, bytes);
  if (gold?.own) ownGoldStands(trade, gold.amount);
  else if (gold) trade.theirGold = gold.amount;
  const action = readAs(SERVER_PACKETS.window, bytes);
  return (action && ACTIONS[action.code]?.(trade, env)) ?? [];
}
