/** Items, hirelings and quests of a joined game. */

import { flag, i32, list, nested, type RecordOf, raw, record, u8, u16, u32 } from "../../lib/record.ts";

/** Used by `q9_realm_client_items`, `q9_realm_client_ground_items`. */
export const REALM_ITEM_RECORD = record(48, {
  guid: u32(0), // item id
  classId: u32(4), // row of the item tables
  code: u32(8), // four characters as a number; 0x20646C67 a gold pile
  mode: u32(12), // `ITEM_MODE`
  x: u32(16), // cell column, belt slot or subtile
  y: u32(20), // cell row or subtile
  page: u32(24), // `ITEM_PAGE`
  bodyLoc: u32(28), // `BODY_LOC`
  quality: u32(32), // 1 to 9
  flags: u32(36), // `ITEM_FLAG`
  holder: u32(40), // guid of the unit that holds it
  fill: u32(44), // held item: bits 0 to 7 `fillers`, and `ITEM_APPLIED`; ground item: not read
});
/** The item's bonuses apply to its owner. */
export const ITEM_APPLIED = 0x100;
export type RealmItemRecord = RecordOf<typeof REALM_ITEM_RECORD>;

/** Used by `q9_realm_client_pets`. */
export const REALM_PET_ENTRY = record(36, {
  classId: u32(0), // row of the monster table
  kind: u32(4), // 7 hireling
  guid: u32(8), // unit id
  owner: u32(12), // guid of its player
  area: u32(16), // not read
  lifePct: u32(20), // life share the server sent last
  seed: u32(24),
  nameId: u32(28), // string index
  unitPresent: flag(u32(32)), // the client holds the unit
});
export type RealmPetEntry = RecordOf<typeof REALM_PET_ENTRY>;

/** Used by `q9_realm_client_hire_stats`. */
export const HIRE_STATS = record(24, {
  level: i32(0),
  life: i32(4),
  def: i32(8),
  cost: i32(12), // gold
  id: i32(16), // hireling id
  exp: i32(20),
});
export type HireStats = RecordOf<typeof HIRE_STATS>;

/** Used by `q9_realm_client_merc_resurrect`. */
export const MERC_RESURRECT_OFFER = record(8, {
  nameId: u32(0), // string index
  cost: u32(4), // gold
});
export type MercResurrectOffer = RecordOf<typeof MERC_RESURRECT_OFFER>;

/** Used by `q9_session_quest_record`, `q9_realm_client_set_quest_flags`. */
export const QUEST_RECORD = record(96, {
  // one a quest: bit 0 or 15 done, bit 14 just completed, another value in progress, 0 locked
  words: list(0, 48, u16),
});
export type QuestRecord = RecordOf<typeof QUEST_RECORD>;

/** The page writes it. Used by `q9_client_quest_mode`, which takes an address to each part. */
export const QUEST_MODE_INPUT = record(137, {
  record: nested(0, QUEST_RECORD), // the hero's quests
  states: raw(96, 41), // bytes 1 to 41 of server packet 0x52
});

export const QUEST_PART = Object.freeze({ player: 1, game: 2, states: 4 });

/** Used by `q9_realm_client_quests`. */
export const REALM_QUEST_STATE = record(260, {
  parts: u8(0), // those that hold something, by `QUEST_PART`
  button: u8(1), // state of the quest log button
  player: list(4, 48, u16), // server packet 0x28, a `QuestRecord`
  game: list(100, 48, u16), // server packet 0x29
  states: raw(196, 41), // server packet 0x52 and server packet 0x5D
  questOneCount: i32(240),
  quest32Count: i32(244),
  selected: raw(248, 10),
});
export type RealmQuestState = RecordOf<typeof REALM_QUEST_STATE>;
