/** Reads how far the session's hero has come: his quests and his waypoints. */

import type { Engine } from "../engine.ts";
import { recordAt, recordsAt } from "../engine-records.ts";
import { QUEST_RECORD } from "../records/items-people-quests.ts";
import { MOST_RECORDS } from "../records/limits.ts";
import { WAYPOINT_ROW, type WaypointRow } from "../records/panels.ts";

/** The 48 words of a hero's quest record. */
export type QuestWords = readonly number[];

export const NO_QUESTS: QuestWords = Object.freeze(Array(QUEST_RECORD.size / 2).fill(0));

/** The words whose lowest bit says that an act is done, Acts I to IV. */
export const ACT_DONE_WORDS: readonly number[] = [7, 15, 23, 28];

export function readSessionQuestWords(engine: Engine): QuestWords {
  return recordAt(engine, QUEST_RECORD, engine.address("q9_session_quest_record"))?.words ?? NO_QUESTS;
}

/** Returns whether Acts I to IV are done, or null when the engine can't tell. */
export function readSessionActCompletion(engine: Engine): boolean[] | null {
  const flags = ACT_DONE_WORDS.map((word) => engine.call("q9_session_quest_flag", word, 0));
  return flags.every((flag) => flag === 0 || flag === 1) ? flags.map(Boolean) : null;
}

export function readSessionWaypoints(engine: Engine): WaypointRow[] {
  const most = MOST_RECORDS.q9_session_waypoints;
  const bytes = most * WAYPOINT_ROW.size;
  return engine.withScratch(bytes, (out) => {
    const count = engine.call("q9_session_waypoints", BigInt(out), bytes / 4);
    return recordsAt(engine, WAYPOINT_ROW, out, Math.min(most, count));
  });
}
