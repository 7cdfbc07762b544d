/** What the client sends to the game server, packet by packet. Points are world subtiles, a `type` is a `UNIT_TYPE`. */

import { text, u8, u16, u32 } from "../../lib/record.ts";
import { packet, packetTable, packetWithTail, textAndNameTail } from "./packet.ts";

const point = { x: u16(1), y: u16(3) };
const unit = { type: u32(1), guid: u32(5) };
const item = { item: u32(1) };
const cursorAndTarget = { cursor: u32(1), target: u32(5) };
const line = { kind: u8(1), language: u8(2) };

export const CLIENT_PACKETS = Object.freeze({
  // Walking and fighting; a held button repeats its skill with an opcode of its own.
  walkTo: packet(0x01, 5, point),
  walkToUnit: packet(0x02, 9, unit),
  runTo: packet(0x03, 5, point),
  runToUnit: packet(0x04, 9, unit),
  leftSkillAt: packet(0x05, 5, point),
  leftSkillOnUnit: packet(0x06, 9, unit),
  leftSkillHeldAt: packet(0x08, 5, point),
  leftSkillHeldOnUnit: packet(0x09, 9, unit),
  rightSkillAt: packet(0x0c, 5, point),
  rightSkillOnUnit: packet(0x0d, 9, unit),
  rightSkillHeldAt: packet(0x0f, 5, point),
  rightSkillHeldOnUnit: packet(0x10, 9, unit),
  interact: packet(0x13, 9, unit),

  // Items.
  pickUp: packet(0x16, 13, unit),
  dropCursor: packet(0x17, 5, item),
  toGrid: packet(0x18, 17, { ...item, x: u32(5), y: u32(9), page: u32(13) }),
  fromGrid: packet(0x19, 5, item),
  equip: packet(0x1a, 9, { ...item, bodyLoc: u32(5) }),
  swapOneForTwoHanded: packet(0x1b, 9, { ...item, bodyLoc: u32(5) }),
  unequip: packet(0x1c, 3, { bodyLoc: u16(1) }),
  swapWithBody: packet(0x1d, 9, { ...item, bodyLoc: u32(5) }),
  swapCursorBuffer: packet(0x1f, 17, { ...cursorAndTarget, x: u32(9), y: u32(13) }),
  useItem: packet(0x20, 13, { ...item, x: u32(5), y: u32(9) }),
  stackItems: packet(0x21, 9, cursorAndTarget),
  unstackItem: packet(0x22, 5, item),
  beltPlace: packet(0x23, 9, { cursor: u32(1), slot: u32(5) }),
  beltLift: packet(0x24, 5, item),
  beltSwap: packet(0x25, 9, cursorAndTarget),
  useBeltItem: packet(0x26, 13, { ...item, onHireling: u32(5) }),
  useOnItem: packet(0x27, 9, { target: u32(1), armed: u32(5) }),
  socketItem: packet(0x28, 9, cursorAndTarget),
  scrollToBook: packet(0x29, 9, cursorAndTarget),
  itemToCube: packet(0x2a, 9, cursorAndTarget),
  shiftToBelt: packet(0x63, 5, item),
  dropGold: packet(0x50, 9, { hero: u32(1), amount: u32(5) }),
  swapWeapons: packet(0x60, 1, {}),

  // People and shops.
  npcChatStart: packet(0x2f, 9, unit),
  npcChatEnd: packet(0x30, 9, unit),
  messageDone: packet(0x31, 9, { person: u32(1), stringId: u32(5) }),
  /** deal: the item's mode << 16, `BUY_FLAG`. */
  buy: packet(0x32, 17, { person: u32(1), item: u32(5), deal: u32(9), cost: u32(13) }),
  sell: packet(0x33, 17, { person: u32(1), item: u32(5), mode: u16(9), cost: u32(13) }),
  identifyAll: packet(0x34, 5, { person: u32(1) }),
  /** Item 0 with durability `REPAIR_ALL` repairs everything. */
  repair: packet(0x35, 17, { person: u32(1), item: u32(5), mode: u32(9), durability: u32(13) }),
  hire: packet(0x36, 9, { person: u32(1), name: u32(5) }),
  identifyGambled: packet(0x37, 5, item),
  /** action: `NPC_REQUEST`. */
  request: packet(0x38, 13, { action: u32(1), person: u32(5), third: u32(9) }),
  resurrectHireling: packet(0x62, 5, { person: u32(1) }),

  // The hero.
  addStat: packet(0x3a, 3, { stat: u8(1), countLessOne: u8(2) }),
  addSkill: packet(0x3b, 3, { skill: u16(1) }),
  /** skill: `LEFT_HAND` is added for the left hand; owner: the item that gives it, or `NOBODY`. */
  selectSkill: packet(0x3c, 9, { skill: u32(1), owner: u32(5) }),
  /** binding: the slot << 16, and `hotkeyBinding`. */
  bindHotkey: packet(0x51, 9, { binding: u32(1), owner: u32(5) }),
  questLogRequest: packet(0x40, 1, {}),
  respawn: packet(0x41, 1, {}),
  enterPortal: packet(0x45, 9, { portal: u32(1), level: u32(5) }),
  filmEnd: packet(0x48, 1, {}),
  /** Level 0 closes the menu. */
  waypoint: packet(0x49, 9, { object: u32(1), level: u32(5) }),
  resync: packet(0x5f, 5, point),

  // Other players.
  overheadLine: packetWithTail(0x14, 3, line, textAndNameTail),
  chat: packetWithTail(0x15, 3, line, textAndNameTail),
  phrase: packet(0x3f, 3, { phrase: u16(1) }),
  /** button: `WINDOW_BUTTON`. */
  button: packet(0x4f, 7, { button: u16(1), amountHigh: u16(3), amountLow: u16(5) }),
  relation: packet(0x5d, 7, { relation: u8(1), on: u8(2), guid: u32(3) }),
  party: packet(0x5e, 6, { action: u8(1), guid: u32(2) }),

  // The connection.
  logon: packet(0x68, 37, {
    gameHash: u32(1),
    gameToken: u16(5),
    charClass: u8(7),
    version: u32(8),
    edition: u32(12),
    language: u8(20),
    name: text(21, 16),
  }),
  leaveGame: packet(0x69, 1, {}),
  enterGame: packet(0x6b, 1, {}),
  ping: packet(0x6d, 13, { tick: u32(1), roundTrip: u32(5), moduleWord: u32(9) }),
});

export const { byOpcode: CLIENT_PACKET_BY_OPCODE, measure: measureClientPacket } = packetTable(CLIENT_PACKETS);

export const LOGON_VERSION = 0x0d;
export const EDITION = Object.freeze({ classic: 1, expansion: 2 });

/** Most bytes that a local connection carries in one packet. */
export const MAX_CLIENT_PACKET = 1024;

export const BUY_FLAG = Object.freeze({ gamble: 2, many: 0x80000000 });
export const REPAIR_ALL = 0x80000000;
export const NPC_REQUEST = Object.freeze({ travel: 0, trade: 1, gamble: 2, hireList: 3 });

export const WINDOW_BUTTON = Object.freeze({
  cancelTrade: 2,
  acceptRequest: 3,
  acceptOffer: 4,
  withdrawAccept: 7,
  offerGold: 8,
  closeStash: 18,
  withdrawGold: 19,
  depositGold: 20,
  closeCube: 23,
  transmute: 24,
});

/** button: a `WINDOW_BUTTON`; amount: the gold that it moves. */
export const windowButtonPacket = (button: number, amount = 0): Uint8Array =>
  CLIENT_PACKETS.button.compose({ button, amountHigh: amount >>> 16, amountLow: amount & 0xffff });

export const RELATION = Object.freeze({ loot: 1, hear: 2, squelch: 3, hostile: 4 });
export const PARTY_ACTION = Object.freeze({ invite: 6, cancel: 7, accept: 8, leave: 9 });
