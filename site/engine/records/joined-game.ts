/** The joined game itself: act, flags, events, chat and open panels. */

import { fixed, flag, i32, list, type RecordOf, raw, record, terminatedByteText, u32 } from "../../lib/record.ts";

/** Used by `q9_realm_client_world_state`. */
export const REALM_WORLD_STATE = record(72, {
  version: fixed(u32(0), 2),
  size: fixed(u32(4), 72),
  hasLoadAct: flag(u32(8)), // after server packet 0x03
  act: u32(12), // act from 0
  mapSeed: u32(16), // map seed
  area: u32(20), // level id
  rawLoadActTail: u32(24), // carried
  loadCompleteEvent: flag(u32(28)), // after server packet 0x04
  loadActCount: u32(32), // server packet 0x03 so far
  unloadCompleteEvent: flag(u32(36)), // after server packet 0x05
  hasMapReveal: flag(u32(40)), // after server packet 0x07
  mapLevel: u32(44), // level of the last server packet 0x07
  mapX: u32(48), // its x
  mapY: u32(52), // its y
  mapRevealCount: u32(56), // server packet 0x07 so far
  difficulty: u32(60), // 0, 1, 2
  mapHideCount: u32(64), // rooms hidden so far
  mapRevision: u32(68), // raised by each reveal or hide
});
export type RealmWorldState = RecordOf<typeof REALM_WORLD_STATE>;

/** Used by `q9_realm_client_resources`. */
export const REALM_RESOURCES = record(32, {
  version: fixed(i32(0), 1),
  size: fixed(i32(4), 32),
  hp: i32(8), // 8.8
  hpMax: i32(12), // 8.8
  mana: i32(16), // 8.8
  manaMax: i32(20), // 8.8
  stamina: i32(24), // 8.8
  staminaMax: i32(28), // 8.8
});
export type RealmResources = RecordOf<typeof REALM_RESOURCES>;

/** Used by `q9_realm_client_game_session`. */
export const REALM_GAME_SESSION = record(84, {
  gameFlagsSeen: u32(0), // non-zero: server packet 0x01 came
  difficulty: u32(4), // 0, 1, 2
  gameFlags: u32(8), // flag word of the game
  expansion: u32(12), // non-zero
  ladder: u32(16), // non-zero
  useItemSeen: u32(20), // non-zero: server packet 0x3F came
  useItemGuid: u32(24), // item the cursor is using, 0 none
  useItemKind: u32(28), // its kind
  useCursorMode: u32(32),
  useCursorPhase: u32(36),
  useItemWord: u32(40),
  cursorClears: u32(44),
  cursorCleared: u32(48),
  heroDwordSeen: u32(52), // non-zero: the next word holds
  heroDword: u32(56), // value kept on the hero's data
  usedItemSeen: u32(60), // non-zero: the next three hold
  usedItemType: u32(64), // `UNIT_TYPE` of the user
  usedItemGuid: u32(68), // item whose use ended last
  usedItemEnded: u32(72), // non-zero
  actDataSeen: u32(76), // non-zero: the next word holds
  actDataAct: u32(80), // act whose animation data is current
});
export type RealmGameSession = RecordOf<typeof REALM_GAME_SESSION>;

/** What a session event says, and what its words `a` to `d` hold. */
export const SESSION_EVENT = Object.freeze({
  /** a difficulty, b flags, c expansion, d ladder. */
  gameFlags: 0x01,
  /** a type, b guid, c `SOUND_EVENT`. */
  unitSound: 0x2c,
  /** d non-zero: the inventory opens. */
  itemTakenUp: 0x3f,
  /** a type, b guid: worn items are to be read again. */
  wornItems: 0x47,
  wornItemsToo: 0x48,
  /** b text colour; the text goes by the event's index. */
  messageLine: 0x5a,
  /** a type, b guid. */
  overheadTextEnds: 0x76,
  /** a: 16 stash, 21 cube, 17 close. */
  panel: 0x77,
  /** a type, b guid, c overlay row. */
  speechMark: 0x8a,
  /** a sound row. */
  interfaceSound: 0x88a70,
});

/** Used by `q9_realm_client_session_events`. */
export const REALM_SESSION_EVENT = record(52, {
  op: u32(0), // `SESSION_EVENT`
  a: u32(4),
  b: u32(8),
  c: u32(12),
  d: u32(16),
  name1: terminatedByteText(20, 16), // not used
  name2: terminatedByteText(36, 16), // not used
});
export type RealmSessionEvent = RecordOf<typeof REALM_SESSION_EVENT>;

/** A length above its most reads as none. Used by `q9_realm_client_game_chat`. */
export const REALM_GAME_CHAT = record(312, {
  version: fixed(u32(0), 1),
  size: fixed(u32(4), 312),
  messageType: u32(8),
  unknown2: u32(12), // carried
  subType: u32(16),
  unitGuid: u32(20), // speaker
  unknown8: u32(24), // carried
  color: u32(28),
  nameLength: u32(32), // at most 15
  messageLength: u32(36), // at most 255
  name: raw(40, 16), // that many bytes
  message: raw(56, 256), // that many bytes
});
export type RealmGameChat = RecordOf<typeof REALM_GAME_CHAT>;

/** Used by `q9_realm_client_game_info`. */
export const JOINED_GAME_INFO = record(20, {
  difficulty: u32(0), // 0, 1, 2
  gameFlags: u32(4), // the word of server packet 0x01
  expansion: flag(u32(8)),
  ladder: flag(u32(12)),
  flags: u32(16), // `CHARACTER_FLAG`
});
export type JoinedGameInfo = RecordOf<typeof JOINED_GAME_INFO>;

/** Panel numbers of `RealmGameUi`. */
export const GAME_PANEL = Object.freeze({
  inventory: 0x01,
  character: 0x02,
  skillTree: 0x04,
  chat: 0x05,
  gameMenu: 0x09,
  automap: 0x0a,
  quests: 0x0f,
  waypoint: 0x14,
  party: 0x16,
  messageLog: 0x18,
  stash: 0x19,
  cube: 0x1a,
  help: 0x21,
  hireling: 0x24,
});

/** Joining a game clears all panels and sets 0x00, 0x15 and 0x22. Used by `q9_realm_client_game_ui`. */
export const REALM_GAME_UI = record(156, {
  panels: list(4, 38, u32), // non-zero: open; by `GAME_PANEL`
});
export type RealmGameUi = RecordOf<typeof REALM_GAME_UI>;
