/** What the game server sends, packet by packet. Points are world subtiles, a unit's `type` is a `UNIT_TYPE`. */

import { i8, list, nested, raw, record, text, u8, u16, u32, viewOf } from "../../lib/record.ts";
import { bitsTail, entriesTail, nameAndTextTail, packet, packetTable, packetWithTail, titleTail } from "./packet.ts";

const unit = { type: u8(1), guid: u32(2) };
const room = { x: u16(1), y: u16(3), level: u8(5) }; // the room's corner, in tiles

/** A line that a person or an object speaks. */
const SPEECH_LINE = record(4, {
  menu: u8(0), // `LINE_MENU`
  stringId: u16(2),
});

const SKILL_LEVEL = record(4, { skill: u16(0), level: u8(2), bonus: i8(3) });

export const SERVER_PACKETS = Object.freeze({
  // The game, its act, and where the hero stands.
  loading: packet(0x00, 1, {}),
  /** flags: among others `HARDCORE_GAME`. */
  gameFlags: packet(0x01, 8, { difficulty: u8(1), flags: u32(2), expansion: u8(6), ladder: u8(7) }),
  /** Once a join: the client answers each one with `enterGame`. */
  logonAccepted: packet(0x02, 1, {}),
  /** gameTick: how old the game is, so that day and night come to all its players at once. */
  loadAct: packet(0x03, 12, { act: u8(1), mapSeed: u32(2), townLevel: u16(6), gameTick: u32(8) }),
  loadComplete: packet(0x04, 1, {}),
  unloadComplete: packet(0x05, 1, {}),
  revealRoom: packet(0x07, 6, room),
  hideRoom: packet(0xc0, 6, room),
  assignPlayer: packet(0x59, 26, { guid: u32(1), classId: u8(5), name: text(6, 16), x: u16(22), y: u16(24) }),
  selectHero: packet(0x0b, 6, unit),
  /** `value` is not 0 when the own hero's screen is to fade. */
  reassignUnit: packet(0x15, 11, { ...unit, x: u16(6), y: u16(8), value: u8(10) }),
  /** tick: that of the ping. */
  pong: packet(0x8f, 33, { tick: u32(1), gameTick: u32(5) }),
  refuse: packet(0xb4, 5, { code: u32(1) }),
  film: packet(0x61, 2, { film: u8(1) }),

  // Units in sight.
  removeUnit: packet(0x0a, 6, unit),
  /** selector: `FALLEN`. */
  playerDown: packet(0x0d, 11, { ...unit, selector: u8(6), x: u16(7), y: u16(9) }),
  /** direction: 0 to 63, or `AS_IT_IS`. */
  unitMode: packet(0x11, 8, { ...unit, mode: u8(6), direction: u8(7) }),
  /** detail: a portal's destination level, a shrine's kind, `LOCKED` for a chest. */
  assignObject: packet(0x51, 13, {
    guid: u32(1),
    classId: u16(5),
    x: u16(7),
    y: u16(9),
    mode: u8(11),
    detail: u8(12),
  }),
  /** user: 0 when nobody activated it. */
  objectMode: packet(0x0e, 13, { ...unit, mode: u8(6), user: u32(7), soundRow: u16(11) }),
  assignMonster: packet(0xc1, 25, {
    guid: u32(1),
    classId: u16(5),
    x: u16(7),
    y: u16(9),
    mode: u8(11),
    direction: u8(12),
    life: u8(13), // 0 to 128
    typeFlags: u8(14), // `MONSTER_TYPE_FLAG`
    superUnique: u8(15), // 0xFF none
    nameSeed: u16(16),
    owner: u32(18), // `NOBODY` for a monster of its own
    modifiers: raw(22, 3),
  }),
  /** kind: `MOVE_KIND`. */
  moveUnit: packet(0xc2, 15, { ...unit, kind: u8(6), fromX: u16(7), fromY: u16(9), toX: u16(11), toY: u16(13) }),
  assignExit: packet(0xc3, 12, {
    guid: u32(1),
    level: u8(5),
    destination: u8(6),
    warpId: u8(7),
    x: u16(8),
    y: u16(10),
  }),
  /** mode: what the hit does to the unit, or `AS_IT_IS`. */
  hitUnit: packet(0xc4, 9, { ...unit, hitClass: u8(6), life: u8(7), mode: u8(8) }),
  /** targetType 0xFF: `target` is a point, `packPoint`. */
  useSkill: packet(0xc5, 14, { ...unit, skill: u16(6), level: u8(8), targetType: u8(9), target: u32(10) }),
  unitState: packet(0xc7, 8, { ...unit, state: u8(6), on: u8(7) }),
  /** kind: 1 a sound row, 2 an overlay row. */
  unitEffect: packet(0xc8, 10, { ...unit, kind: u8(6), row: u16(7), delay: u8(9) }),
  unitSound: packet(0x2c, 7, { ...unit, event: u8(6) }),
  overheadTextEnds: packet(0x76, 6, unit),
  speechMark: packet(0x8a, 6, unit),

  // The hero's stats.
  addGold: packet(0x19, 2, { amount: u8(1) }),
  addExperienceByte: packet(0x1a, 2, { amount: u8(1) }),
  addExperienceWord: packet(0x1b, 3, { amount: u16(1) }),
  experience: packet(0x1c, 5, { value: u32(1) }),
  statByte: packet(0x1d, 3, { stat: u8(1), value: u8(2) }),
  statWord: packet(0x1e, 4, { stat: u8(1), value: u16(2) }),
  stat: packet(0x1f, 6, { stat: u8(1), value: u32(2) }),
  statOfPlayer: packet(0x20, 10, { guid: u32(1), stat: u8(5), value: u32(6) }),
  /** In 1/256 points. */
  resources: packet(0x95, 13, { life: u32(1), mana: u32(5), stamina: u32(9) }),
  /** skill: `LEFT_HAND` is added for the left hand. */
  selectSkill: packet(0x23, 9, { skill: u32(1), owner: u32(5) }),
  skills: packetWithTail(0xc6, 6, { guid: u32(2) }, entriesTail(u8(1), SKILL_LEVEL)),
  /** binding: see `readHotkey`. */
  hotkey: packet(0x7b, 8, { slot: u8(1), binding: u16(2), owner: u32(4) }),
  swapWeapons: packet(0x97, 1, {}),
  /** kind: the unit's type for a talk, or `RECORD_ALONE`. */
  quests: packet(0x28, 103, { kind: u8(1), guid: u32(2), extra: u8(6), words: list(7, 48, u16) }),
  gameQuests: packet(0x29, 97, { words: list(1, 48, u16) }),
  questStates: packet(0x52, 42, { states: raw(1, 41) }),
  questState: packet(0x5d, 3, { index: u8(1), state: u8(2) }),
  questNotice: packet(0x50, 15, {}),
  /** Opens the menu. Bit n of the flags: waypoint n is known. */
  waypoints: packet(0x63, 21, { guid: u32(1), flags: raw(7, 5) }),

  // Items; `action` is an `ITEM_ACTION`, the bits are an item in its wire form.
  item: packetWithTail(0x9c, 8, { action: u8(1), guid: u32(4) }, bitsTail(u8(2))),
  ownedItem: packetWithTail(
    0x9d,
    13,
    { action: u8(1), guid: u32(4), ownerType: u8(8), owner: u32(9) },
    bitsTail(u8(2)),
  ),
  /** kind: `AIM_KIND`; word: `AIM_WORD`. */
  aimItem: packet(0x3f, 8, { kind: u8(1), guid: u32(2), word: u16(6) }),
  clearCursor: packet(0x42, 6, unit),
  corpseTakesItems: packet(0x74, 10, { on: u8(1), owner: u32(2), corpse: u32(6) }),
  corpse: packet(0x8e, 10, { on: u8(1), owner: u32(2), corpse: u32(6) }),

  // People, shops and hirelings.
  speech: packet(0x27, 40, { ...unit, count: u8(6), lines: list(8, 8, (at) => nested(at, SPEECH_LINE)) }),
  /** result: `DEAL_RESULT`. */
  deal: packet(0x2a, 15, { result: u8(2), guid: u32(7), gold: u32(11) }),
  hireListBegins: packet(0x4f, 1, {}),
  hireOffer: packet(0x4e, 7, { name: u16(1), seed: u32(3) }),
  /** `NO_NAME` withdraws the offer. */
  resurrectOffer: packet(0x9b, 7, { name: u16(1), price: u32(3) }),
  assignPet: packet(0x81, 20, {
    kind: u8(1),
    classId: u16(2),
    owner: u32(4),
    guid: u32(8),
    seed: u32(12),
    name: u32(16),
  }),
  petLife: packet(0x7f, 10, { share: u16(2), guid: u32(4), level: u16(8) }),
  petStatByte: packet(0x9e, 7, { stat: u8(1), guid: u32(2), value: u8(6) }),
  petStatWord: packet(0x9f, 8, { stat: u8(1), guid: u32(2), value: u16(6) }),
  petStat: packet(0xa0, 10, { stat: u8(1), guid: u32(2), value: u32(6) }),
  addPetStatByte: packet(0xa1, 7, { stat: u8(1), guid: u32(2), amount: u8(6) }),
  addPetStatWord: packet(0xa2, 8, { stat: u8(1), guid: u32(2), amount: u16(6) }),
  removePet: packet(0xc9, 5, { guid: u32(1) }),

  // Other players.
  chat: packetWithTail(0x26, 10, { kind: u8(1), unitType: u8(3), guid: u32(4), colour: u8(9) }, nameAndTextTail),
  roster: packetWithTail(
    0x5b,
    0x22,
    { guid: u32(3), classId: u8(7), name: text(8, 16), level: u16(0x18), party: u16(0x1a), partyState: u16(0x1c) },
    titleTail(u16(1)),
  ),
  playerLeft: packet(0x5c, 5, { guid: u32(1) }),
  /** state: 0 none, 1 in my party, 2 invites me, 3 may be left, 4 invited by me. */
  partyState: packet(0x8b, 6, { guid: u32(1), state: u8(5) }),
  relation: packet(0x8c, 11, { guid: u32(1), other: u32(5), flags: u16(9) }),
  party: packet(0x8d, 7, { guid: u32(1), party: u16(5) }),
  /** kind: `EVENT_LINE`; number: a player id, or a number in the line; other: `otherName` or `otherMonster`. */
  eventLine: packet(0x5a, 40, {
    kind: u8(1),
    colour: u8(2),
    number: u32(3),
    detail: u8(7),
    name: text(8, 16),
    other: raw(24, 16),
  }),
  /** code: `WINDOW_CODE`. */
  window: packet(0x77, 2, { code: u8(1) }),
  tradePartner: packet(0x78, 21, { name: text(1, 16), guid: u32(17) }),
  tradeGold: packet(0x79, 6, { own: u8(1), amount: u32(2) }),
});

export const { byOpcode: SERVER_PACKET_BY_OPCODE, measure: measureServerPacket } = packetTable(SERVER_PACKETS);

/** Set in the flags of a hardcore game. */
export const HARDCORE_GAME = 0x800;

/** A mode or a direction that a packet leaves alone. */
export const AS_IT_IS = 0xff;

/** In place of a guid: no unit, no item. */
export const NOBODY = 0xffffffff;

/** How far a player has fallen: `selector` of `playerDown`. */
export const FALLEN = Object.freeze({ falling: 8, lying: 9 });

/** Detail of a chest that is locked. */
export const LOCKED = 0x80;

/** Kinds of pets. */
export const PET = Object.freeze({ hireling: 7 });

/** In place of a party's id: the player is in none. */
export const PARTY_NONE = 0xffff;

/** How a line is offered: spoken at once, as a topic of the Talk box, or (an object's) not at all. */
export const LINE_MENU = Object.freeze({ speech: 0, topic: 2, hidden: 3 });

/** In place of a unit's type: the hero's quest record comes alone, and nobody is talking. */
export const RECORD_ALONE = 6;

/** Whether the cursor begins or ceases to aim with an item. */
export const AIM_KIND = Object.freeze({ armed: 0, disarmed: 0xff });
export const AIM_WORD = 0xffff;

/** In place of a hireling's name: there is no hireling to resurrect. */
export const NO_NAME = 0xffff;

/** Added to a skill's id where a packet means the left hand's skill. */
export const LEFT_HAND = 0x80000000;

/** Target type of `useSkill` when the target is a point. */
export const POINT_TARGET = 0xff;
export const packPoint = (x: number, y: number): number => ((x & 0xffff) | (y << 16)) >>> 0;
export const unpackPoint = (target: number) => ({ x: target & 0xffff, y: target >>> 16 });

export const MOVE_KIND = Object.freeze({ walk: 0, run: 1, stop: 2 });

/** Where an item packet puts an item or takes it from; 5, 8 and 15 leave it on the cursor when its bits say so. */
export const ITEM_ACTION = Object.freeze({
  // `item`
  store: 1,
  drop: 3,
  wear: 4,
  stockShop: 11,
  emptyShop: 12,
  fromBelt: 15,
  // `ownedItem`
  fromGrid: 5,
  fromBody: 8,
  wornByOther: 9,
  /** The hero can't wear it any longer. */
  fallsFromBody: 17,
  intoSocket: 19,
});

/** Results of a shop transaction; the number decides which message box the page shows. */
export const DEAL_RESULT = Object.freeze({
  done: 0,
  hireWithoutGold: 2,
  hasHireling: 7,
  tooLittleGold: 9,
  /** The shop doesn't take such an item. */
  notBought: 10,
  noRoom: 12,
  offerGone: 16,
});

export const CHAT_KIND = Object.freeze({ said: 1, whisper: 2, system: 4, overhead: 5, whisperEcho: 6 });

export const EVENT_LINE = Object.freeze({
  timedOut: 0,
  dropped: 1,
  joined: 2,
  left: 3,
  notInGame: 4,
  notLoggedIn: 5,
  /** detail: `SLAIN_BY`. */
  slain: 6,
  /** About the player whose id is the number; detail: `RELATION_NOTICE`. */
  relation: 7,
  busy: 8,
  waitBeforeTrading: 9,
  itemsInBox: 10,
  notListening: 13,
  realmDown: 15,
  waitBeforeHostility: 16,
});

export const SLAIN_BY = Object.freeze({ player: 0, monster: 1, object: 2 });

const OTHER = record(16, { name: text(0, 16), monsterClass: u16(0) });
export const otherName = (name: string): Uint8Array => OTHER.bytes({ name });
export const otherMonster = (monsterClass: number): Uint8Array => OTHER.bytes({ monsterClass });
/** Reads the other party of an event line; kind and detail decide whether it is a name or a monster. */
export const readOther = (other: Uint8Array) => OTHER.read(viewOf(other));

export const RELATION_NOTICE = Object.freeze({
  lootHis: 1,
  lootHer: 2,
  hostile: 3,
  noLongerHostile: 4,
  invites: 5,
  invitationCancelled: 6,
  joinedParty: 7,
  allied: 8,
  leftParty: 9,
  lootHisWithdrawn: 10,
  lootHerWithdrawn: 11,
});

export const WINDOW_CODE = Object.freeze({
  tradeRequested: 0,
  tradeAsked: 1,
  tradeReset: 2,
  partnerAccepts: 5,
  tradeChanged: 6,
  ownHeroLacksRoom: 9,
  partnerLacksRoom: 10,
  tradeClosed: 12,
  tradeDone: 13,
  tradeHeld: 14,
  tradeReleased: 15,
  stash: 16,
  close: 17,
  cube: 21,
});

/** Relation flags of one player toward another. */
export const RELATION_FLAG = Object.freeze({ loot: 1, mute: 2, squelch: 4, hostile: 8 });

/** Ids of the stats in stat packets. */
export const STAT = Object.freeze({
  strength: 0,
  energy: 1,
  dexterity: 2,
  vitality: 3,
  statPoints: 4,
  skillPoints: 5,
  // Life, mana and stamina count 1/256 points.
  life: 6,
  lifeMax: 7,
  mana: 8,
  manaMax: 9,
  stamina: 10,
  staminaMax: 11,
  level: 12,
  experience: 13,
  gold: 14,
  stashGold: 15,
  attackRating: 19,
  damageMin: 21,
  damageMax: 22,
  nextExperience: 30,
  defence: 31,
  fireResistance: 39,
  lightningResistance: 41,
  coldResistance: 43,
  poisonResistance: 45,
  durability: 72,
  durabilityMax: 73,
  throwDamageMin: 159,
  throwDamageMax: 160,
  goldLost: 175,
});
