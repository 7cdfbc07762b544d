/** Townspeople, hirelings and pets of the joined game, and the hero's quests. */

import { callWithBuffer } from "../../engine/engine.ts";
import { recordAt, recordsAt } from "../../engine/engine-records.ts";
import type { LeadingArgumentsOf, WritingExport } from "../../engine/exports/exports.ts";
import {
  HIRE_STATS,
  type HireStats,
  MERC_RESURRECT_OFFER,
  type MercResurrectOffer,
  QUEST_PART,
  QUEST_RECORD,
  REALM_PET_ENTRY,
  REALM_QUEST_STATE,
  type RealmPetEntry,
  type RealmQuestState,
} from "../../engine/records/items-people-quests.ts";
import { NPC_ALERT_GUID, UNIT_MARK, type UnitMark } from "../../engine/records/joined-units.ts";
import { MOST_RECORDS } from "../../engine/records/limits.ts";
import { NO_STAT } from "../../engine/values.ts";
import type { Fields, RecordLayout, RecordOf } from "../../lib/record.ts";
import type { ProtocolMemory } from "./memory.ts";

/** What the server has not sent is null. */
export interface JoinedQuests extends Omit<RealmQuestState, "parts" | "player" | "game" | "states"> {
  readonly player: readonly number[] | null;
  readonly game: readonly number[] | null;
  readonly states: Uint8Array | null;
}

export function peopleMembers({ engine, scratch, input, output, pass, writtenCount }: ProtocolMemory) {
  type Listed = "q9_realm_client_npc_alerts" | "q9_realm_client_unit_marks" | "q9_realm_client_pets";

  function list<F extends Fields>(name: Listed, layout: RecordLayout<F>): RecordOf<RecordLayout<F>>[] {
    if (!engine.has(name)) return [];
    const most = MOST_RECORDS[name];
    const count = writtenCount(Math.max(0, engine.call(name, input, most)), most, name);
    return recordsAt(engine, layout, Number(input), count);
  }

  /** Reads the one record that an export writes; it returns 0 when there is none. */
  function written<F extends Fields, Name extends WritingExport>(
    layout: RecordLayout<F>,
    name: Name,
    ...args: LeadingArgumentsOf<Name>
  ) {
    return callWithBuffer(engine, name, args, input) === 0 ? null : recordAt(engine, layout, Number(input));
  }

  return {
    /** The people who have something to say. */
    q9gsClientNpcAlerts: (): number[] => list("q9_realm_client_npc_alerts", NPC_ALERT_GUID).map(({ guid }) => guid),
    /** The units of other kinds that carry the same mark. */
    q9gsClientUnitMarks: (): UnitMark[] => list("q9_realm_client_unit_marks", UNIT_MARK),
    /** Whose menu is open: the client puts no mark on that person. */
    q9gsClientSetActiveNpc(guid?: number | null): void {
      if (!engine.has("q9_realm_client_set_active_npc")) return;
      engine.call("q9_realm_client_set_active_npc", guid == null ? 0 : 1, guid ?? 0);
    },
    q9gsClientHireStats: (name: number, seed: number, expansion: boolean): HireStats | null =>
      written(HIRE_STATS, "q9_realm_client_hire_stats", name, seed, expansion ? 1 : 0),
    q9gsClientMercResurrect: (): MercResurrectOffer | null =>
      engine.has("q9_realm_client_merc_resurrect")
        ? written(MERC_RESURRECT_OFFER, "q9_realm_client_merc_resurrect")
        : null,
    /** The newest first. */
    q9gsClientPets: (): RealmPetEntry[] => list("q9_realm_client_pets", REALM_PET_ENTRY),
    q9gsClientPetStat(guid: number, stat: number): number | null {
      if (!engine.has("q9_realm_client_pet_stat")) return null;
      const value = engine.call("q9_realm_client_pet_stat", guid, stat);
      return value === NO_STAT ? null : value;
    },
    q9gsClientQuests(logOpen = false): JoinedQuests | null {
      const length = engine.call("q9_realm_client_quests", output, scratch, logOpen ? 1 : 0);
      const quests = length === REALM_QUEST_STATE.size ? recordAt(engine, REALM_QUEST_STATE, Number(output)) : null;
      if (!quests || quests.parts === 0) return null;
      const { parts, ...state } = quests;
      return {
        ...state,
        player: parts & QUEST_PART.player ? state.player : null,
        game: parts & QUEST_PART.game ? state.game : null,
        states: parts & QUEST_PART.states ? state.states : null,
      };
    },
    /** Puts the hero's quest record where the rule for prices looks for it. */
    q9gsClientSetQuestFlags(flags: Uint8Array): number {
      if (!(flags instanceof Uint8Array) || flags.length !== QUEST_RECORD.size) {
        throw new RangeError("quest flags are 96 bytes");
      }
      return engine.call("q9_realm_client_set_quest_flags", ...pass(flags));
    },
  };
}
