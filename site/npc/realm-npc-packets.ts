/** The packets of a conversation with a townsperson. */
import { BUY_FLAG, CLIENT_PACKETS as PACKET, REPAIR_ALL } from "../engine/packets/client-packets.ts";
import { NOBODY, SERVER_PACKETS } from "../engine/packets/server-packets.ts";
import { ITEM_MODE, UNIT_TYPE } from "../engine/values.ts";

export const npcPackets = Object.freeze({
  chatStart: (guid: number) => PACKET.npcChatStart.compose({ type: UNIT_TYPE.monster, guid }),
  chatEnd: (guid: number) => PACKET.npcChatEnd.compose({ type: UNIT_TYPE.monster, guid }),
  messageDone: (person: number, stringId: number) => PACKET.messageDone.compose({ person, stringId }),
  /** mode: the item's `ITEM_MODE`. The server sets the price itself; `cost` is what the player was shown. */
  buy(person: number, item: number, mode: number, cost: number, { gamble = false, multi = false } = {}) {
    const deal = ((mode << 16) | (gamble ? BUY_FLAG.gamble : 0) | (multi ? BUY_FLAG.many : 0)) >>> 0;
    return PACKET.buy.compose({ person, item, deal, cost });
  },
  sell: (person: number, item: number, mode: number = ITEM_MODE.stored, cost = 0) =>
    PACKET.sell.compose({ person, item, mode, cost }),
  identifyAll: (person: number) => PACKET.identifyAll.compose({ person }),
  identifyGambled: (item: number) => PACKET.identifyGambled.compose({ item }),
  repair: (person: number, item: number, mode = 0, durability = 0) =>
    PACKET.repair.compose({ person, item, mode, durability }),
  repairAll: (person: number) => PACKET.repair.compose({ person, item: 0, mode: 0, durability: REPAIR_ALL }),
  hire: (person: number, name: number) => PACKET.hire.compose({ person, name }),
  /** action: an `NPC_REQUEST`. `third` is the hero for the hire list, the level for travel, else 0. */
  request: (action: number, person: number, third = NOBODY) => PACKET.request.compose({ action, person, third }),
  resurrectMerc: (person: number) => PACKET.resurrectHireling.compose({ person }),
});

export interface NpcMessage {
  readonly menu: number;
  readonly stringId: number;
}

const SPEECH_HEAD_BYTES = 8;
const LINE_BYTES = 4;

/** Reads the lines of a person or an object. A packet that is cut short yields its complete lines. */
export function parseNpcInfo(packet: Uint8Array) {
  const { speech } = SERVER_PACKETS;
  if (packet[0] !== speech.opcode || packet.length < SPEECH_HEAD_BYTES) return null;
  const padded = new Uint8Array(speech.headSize);
  padded.set(packet.subarray(0, padded.length));
  const { type, guid, count, lines } = speech.read(padded);
  const complete = Math.floor((packet.length - SPEECH_HEAD_BYTES) / LINE_BYTES);
  const messages: readonly NpcMessage[] = lines.slice(0, Math.min(count, complete));
  return { unitType: type, guid, messages };
}
