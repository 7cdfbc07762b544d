/** Finds the packets about other players in a delivery (chat, events, roster, trade) and hands each to its handler. */
import { MAX_NAME_LENGTH } from "../engine/names.ts";
import { MAX_CHAT_TEXT } from "../engine/packets/packet.ts";
import { cutPackets, type PacketSizer } from "../engine/packets/packet-run.ts";
import { SERVER_PACKETS } from "../engine/packets/server-packets.ts";
import type { GameChat } from "../online/skar-game-chat.ts";
import { ROSTER_OPCODES } from "./skar-roster.ts";

const { chat: CHAT, eventLine, window, tradePartner, tradeGold } = SERVER_PACKETS;
const TRADE_OPCODES = [window.opcode, tradePartner.opcode, tradeGold.opcode];

/** Returns null for bytes that are no well-formed chat packet. */
export function parseGameChat(packet: Uint8Array): (GameChat & { readonly color: number }) | null {
  const nameEnd = packet.indexOf(0, CHAT.headSize);
  const messageEnd = nameEnd < 0 ? -1 : packet.indexOf(0, nameEnd + 1);
  if (packet[0] !== CHAT.opcode || messageEnd < 0) return null;
  const [name, message] = [packet.slice(CHAT.headSize, nameEnd), packet.slice(nameEnd + 1, messageEnd)];
  if (name.length > MAX_NAME_LENGTH || message.length > MAX_CHAT_TEXT) return null;
  const { kind, unitType, guid, colour } = CHAT.read(packet);
  return { messageType: kind, subType: unitType, unitGuid: guid, color: colour, name, message };
}

export interface SocialHandlers {
  chat?(chat: GameChat): void;
  event?(packet: Uint8Array): void;
  roster?(packet: Uint8Array): void;
  trade?(packet: Uint8Array): void;
}

function route(packet: Uint8Array, { chat, event, roster, trade }: SocialHandlers): boolean {
  const opcode = packet[0]!;
  const hand = <T>(handler: ((value: T) => void) | undefined, value: T | null) => {
    if (value) handler?.(value);
    return Boolean(handler && value);
  };
  if (opcode === CHAT.opcode) return hand(chat, parseGameChat(packet));
  if (opcode === eventLine.opcode) return hand(event, packet);
  if (ROSTER_OPCODES.includes(opcode)) return hand(roster, packet);
  return TRADE_OPCODES.includes(opcode) && hand(trade, packet);
}

/** Returns how many packets reached a handler. It stops at the first one that is cut short or unknown. */
export function routeSocialPackets(bytes: Uint8Array, sizeOf: PacketSizer, handlers: SocialHandlers): number {
  let count = 0;
  for (const packet of cutPackets(bytes, sizeOf).packets) if (route(packet.bytes, handlers)) count++;
  return count;
}
