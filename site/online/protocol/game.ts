/** Reads the joined game's overall state: its act, flags, players and messages for the player. */

import { recordAt, recordsAt } from "../../engine/engine-records.ts";
import type { ExportLike } from "../../engine/exports/exports.ts";
import { MAX_NAME_LENGTH } from "../../engine/names.ts";
import { MAX_CHAT_TEXT } from "../../engine/packets/packet.ts";
import {
  JOINED_GAME_INFO,
  type JoinedGameInfo,
  REALM_GAME_CHAT,
  REALM_GAME_SESSION,
  REALM_GAME_UI,
  REALM_RESOURCES,
  REALM_SESSION_EVENT,
  REALM_WORLD_STATE,
  type RealmGameChat,
  type RealmGameSession,
  type RealmResources,
  type RealmSessionEvent,
  type RealmWorldState,
  SESSION_EVENT,
} from "../../engine/records/joined-game.ts";
import {
  REALM_PORTAL_ENTRY,
  REALM_ROSTER_ENTRY,
  type RealmPortalEntry,
  type RealmRosterEntry,
} from "../../engine/records/joined-units.ts";
import type { Fields, RecordLayout, RecordOf } from "../../lib/record.ts";
import type { ProtocolMemory } from "./memory.ts";

export type SessionEvent = RealmSessionEvent & {
  /** The finished line of a message. */
  readonly text?: string;
};

export function gameMembers({ engine, input }: ProtocolMemory) {
  /** A list whose count and address the engine returns separately. */
  function listOf<F extends Fields>(
    layout: RecordLayout<F>,
    countName: ExportLike<[], number>,
    name: ExportLike<[], bigint>,
    what: string,
  ) {
    const none: RecordOf<RecordLayout<F>>[] = [];
    if (!engine.has(name)) return none;
    const count = engine.call(countName);
    if (count === 0) return none;
    const address = engine.address(name);
    if (count < 0 || address === 0) throw new Error(`invalid ${what} count ${count}`);
    return recordsAt(engine, layout, address, count);
  }

  return {
    q9gsClientWorldState: (): RealmWorldState | null =>
      recordAt(engine, REALM_WORLD_STATE, engine.address("q9_realm_client_world_state")),
    /** The hero's life, mana and stamina in 1/256 points. */
    q9gsClientResources: (): RealmResources | null =>
      recordAt(engine, REALM_RESOURCES, engine.address("q9_realm_client_resources")),
    q9gsClientGameSession: (): RealmGameSession | null =>
      engine.has("q9_realm_client_game_session")
        ? recordAt(engine, REALM_GAME_SESSION, engine.address("q9_realm_client_game_session"))
        : null,
    q9gsClientRoster: (): RealmRosterEntry[] =>
      listOf(REALM_ROSTER_ENTRY, "q9_realm_client_roster_count", "q9_realm_client_roster", "client roster"),
    q9gsClientPortals: (): RealmPortalEntry[] =>
      listOf(REALM_PORTAL_ENTRY, "q9_realm_client_portal_count", "q9_realm_client_portals", "client portal"),
    /** Each event is returned once, the oldest first. */
    q9gsClientTakeSessionEvents(): SessionEvent[] {
      const name = "q9_realm_client_session_event";
      const events = listOf(REALM_SESSION_EVENT, `${name}_count`, `${name}s`, "session event");
      if (events.length === 0) return [];
      const withText = engine.has(`${name}_text`);
      const worded = events.map((event, index) =>
        withText && event.op === SESSION_EVENT.messageLine
          ? { ...event, text: engine.text(`${name}_text`, index) }
          : event,
      );
      engine.call(`${name}s_clear`);
      return worded;
    },
    q9gsClientGameChat(): RealmGameChat | null {
      const line = recordAt(engine, REALM_GAME_CHAT, engine.address("q9_realm_client_game_chat"));
      if (!line || line.nameLength > MAX_NAME_LENGTH || line.messageLength > MAX_CHAT_TEXT) return null;
      const { name, nameLength, message, messageLength } = line;
      return { ...line, name: name.subarray(0, nameLength), message: message.subarray(0, messageLength) };
    },
    q9gsClientGameChatCount: (): number => engine.call("q9_realm_client_game_chat_count"),
    q9gsClientGameInfo(): JoinedGameInfo | null {
      const name = "q9_realm_client_game_info";
      return engine.has(name) && engine.call(name, input) !== 0
        ? recordAt(engine, JOINED_GAME_INFO, Number(input))
        : null;
    },
    /** How many times a game began, and which panels the server left open, by `GAME_PANEL`. */
    q9gsClientGameUi(): { starts: number; panels: readonly number[] } | null {
      const name = "q9_realm_client_game_ui";
      const starts = engine.has(name) ? engine.call(name, input) : 0;
      if (starts === 0) return null;
      return { starts, panels: recordAt(engine, REALM_GAME_UI, Number(input))?.panels ?? [] };
    },
    /** The next film that is due, or −1. */
    q9gsClientTakeMovie: (): number =>
      engine.has("q9_realm_client_take_movie") ? engine.call("q9_realm_client_take_movie") : -1,
  };
}
