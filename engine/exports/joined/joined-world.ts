/** Exports for the world of a joined game: its act, rooms and light, and the events that the page presents. */

import { CHARACTER_FLAG } from "../../../site/engine/packets/realm-messages.ts";
import { HARDCORE_GAME, STAT } from "../../../site/engine/packets/server-packets.ts";
import {
  GAME_PANEL,
  JOINED_GAME_INFO,
  REALM_GAME_SESSION,
  REALM_GAME_UI,
  REALM_SESSION_EVENT,
  REALM_WORLD_STATE,
} from "../../../site/engine/records/joined-game.ts";
import {
  Q9_SESSION_ROOM,
  Q9_SESSION_WARP,
  SESSION_SNAPSHOT_HEADER,
  WARP_TILE_GUID,
} from "../../../site/engine/records/session-world.ts";
import { LEVEL_RECT } from "../../../site/engine/records/terrain.ts";
import { ambientLight, HERO_RADIUS, lightAround } from "../../client/level-light.ts";
import { gameTick, isRevealed, levelOf } from "../../client/state.ts";
import { ROOM_SUBTILES, roomCorner, roomKey, SUBTILES } from "../../map/ground.ts";
import { subtileOf } from "../../map/pathfinding.ts";
import { keptBlock, keptRecords, writeRecords } from "../../memory.ts";
import type { EngineContext, Exports } from "../exports.ts";

const NO_FILE = -1;
/** The second town has one map here, which its automap picture knows as the first of two. */
const PICKED_FILES: Readonly<Partial<Record<number, number>>> = { 40: 1 };
export const pickedFile = (level: number): number => PICKED_FILES[level] ?? NO_FILE;
const NO_FILM = -1;

/** Panels that a game begins with; only the second is one that a player sees. */
const FIRST_PANELS = [0x00, 0x15, 0x22];
const PANELS = GAME_PANEL.hireling + 2;

/** The clickable box of an exit: a doorway above its position. */
export const WARP_BOX = { selectX: -40, selectY: -90, selectDx: 79, selectDy: 99 };

/** Units and tiles name a room by its `ordinal`, its place in the list of rooms. */
export function roomRecord(key: number, level: number, ordinal: number) {
  const corner = roomCorner(key);
  const size = { width: ROOM_SUBTILES, height: ROOM_SUBTILES };
  return { ordinal, level, x: corner.x * SUBTILES, y: corner.y * SUBTILES, ...size };
}

export const joinedWorldExports = ({ memory, joined }: EngineContext): Exports => {
  const worldState = keptRecords(memory, REALM_WORLD_STATE);
  const snapshot = keptRecords(memory, SESSION_SNAPSHOT_HEADER);
  const lightBlock = keptBlock(memory);
  const levelRect = keptRecords(memory, LEVEL_RECT);
  const sessionEvents = keptRecords(memory, REALM_SESSION_EVENT);
  const gameSession = keptRecords(memory, REALM_GAME_SESSION);
  let lit: Uint8Array = new Uint8Array();
  let litFor = "";

  return {
    q9_realm_client_world_state() {
      const { hero, world, difficulty } = joined.client;
      if (!hero) return 0n;
      return worldState({
        hasLoadAct: world.act !== null,
        act: world.act ?? 0,
        mapSeed: world.mapSeed,
        area: world.townLevel,
        loadActCount: world.actsLoaded,
        difficulty,
        loadCompleteEvent: world.loadComplete,
        unloadCompleteEvent: world.unloadComplete,
        hasMapReveal: world.lastReveal !== null,
        mapLevel: world.lastReveal?.level ?? 0,
        mapX: world.lastReveal?.x ?? 0,
        mapY: world.lastReveal?.y ?? 0,
        mapRevealCount: world.reveals,
        mapHideCount: world.hides,
        mapRevision: world.revision,
      });
    },

    q9_realm_client_snapshot() {
      const { client } = joined;
      const { hero, world, stats } = client;
      if (!hero) return 0n;
      return snapshot({
        seed: world.mapSeed,
        tick: client.tick,
        difficulty: client.difficulty,
        act0: world.act ?? 0,
        playerClass: hero.classId,
        playerId: hero.guid,
        mode: hero.mode,
        ...subtileOf(hero.at),
        level: levelOf(client, hero.at)?.id ?? 0,
        flags: client.flags?.flags ?? 0,
        hp: stats.get(STAT.life) ?? 0,
        hpMax: stats.get(STAT.lifeMax) ?? 0,
        monsterCount: client.monsters.size,
      });
    },

    q9_realm_client_rooms(out, capacity) {
      const rooms = [...joined.client.rooms].map(([key, level], ordinal) => roomRecord(key, level, ordinal));
      return writeRecords(memory, out, Q9_SESSION_ROOM, rooms.slice(0, Math.floor(capacity / Q9_SESSION_ROOM.size)));
    },

    q9_realm_client_warps(out, capacity) {
      const { client } = joined;
      const fitting = Math.floor(capacity / (Q9_SESSION_WARP.size + WARP_TILE_GUID.size));
      const exits = [...client.exits.values()].filter(({ at }) => isRevealed(client, at)).slice(0, fitting);
      const ordinals = [...client.rooms.keys()];
      const warps = exits.map(({ level, destination, warpId, at }, slot) => {
        const { x, y } = subtileOf(at);
        const room = ordinals.indexOf(roomKey(x, y));
        return { slot, room, sourceLevel: level, destinationLevel: destination, warpId, enabled: 1, x, y, ...WARP_BOX };
      });
      writeRecords(memory, out, Q9_SESSION_WARP, warps);
      return writeRecords(
        memory,
        out + warps.length * Q9_SESSION_WARP.size,
        WARP_TILE_GUID,
        exits.map(({ guid }) => ({ id: guid })),
      );
    },

    q9_realm_client_lightmap() {
      const { client } = joined;
      const { hero, staticData } = client;
      const level = hero && levelOf(client, hero.at);
      if (!hero || !level) return 0n;
      const types = staticData.table("Levels");
      const ambient = ambientLight(types.number(types.find("Id", String(level.id)), "LevelType"), gameTick(client));
      const heroes = [...client.players.values()].filter(({ guid }) => !client.corpses.has(guid));
      const lamps = [
        ...heroes.map(({ guid, at }) => ({ guid, at, radius: HERO_RADIUS })),
        ...[...client.objects.values()]
          .map(({ guid, at, classId }) => ({ guid, at, radius: staticData.table("objects").number(classId, "light") }))
          .filter(({ radius }) => radius > 0),
      ];
      const { x, y } = subtileOf(hero.at);
      const wanted = `${x},${y},${ambient},${lamps.map(({ guid, at }) => [guid, Math.floor(at.x), Math.floor(at.y)])}`;
      if (wanted !== litFor) {
        lit = lightAround(hero.at, ambient, lamps, staticData.ground);
        litFor = wanted;
      }
      return lightBlock(lit);
    },

    q9_realm_client_level_rect(id) {
      const level = joined.client.staticData.ground.levels.get(id);
      return level ? levelRect({ x: level.x, y: level.y, w: level.width, h: level.height }) : 0n;
    },
    q9_realm_client_level_picked_file: pickedFile,
    // Levels are whole maps here: none is drawn across another's edge.
    q9_realm_client_seam_edges: () => 0,
    q9_realm_client_seam_edge_data: () => 0n,

    q9_realm_client_session_event_count: () => joined.client.news.events.length,
    q9_realm_client_session_events: () => sessionEvents(...joined.client.news.events),
    q9_realm_client_session_event_text: (index) => joined.client.news.events[index]?.text ?? "",
    q9_realm_client_session_events_clear() {
      joined.client.news.events.length = 0;
    },

    q9_realm_client_game_session() {
      const { flags, aim } = joined.client;
      return gameSession({
        gameFlagsSeen: Number(flags !== null),
        difficulty: flags?.difficulty ?? 0,
        gameFlags: flags?.flags ?? 0,
        expansion: flags?.expansion ?? 0,
        ladder: flags?.ladder ?? 0,
        useItemSeen: Number(aim !== null),
        useItemGuid: aim?.guid ?? 0,
        useItemKind: aim?.kind ?? 0,
      });
    },
    q9_realm_client_game_info(out) {
      const { flags: game } = joined.client;
      if (!game) return 0;
      const { difficulty, flags: gameFlags, expansion, ladder } = game;
      const flags =
        (gameFlags & HARDCORE_GAME ? CHARACTER_FLAG.hardcore : 0) |
        (expansion ? CHARACTER_FLAG.expansion : 0) |
        (ladder ? CHARACTER_FLAG.ladder : 0);
      const info = { difficulty, gameFlags, expansion: expansion !== 0, ladder: ladder !== 0, flags };
      return writeRecords(memory, out, JOINED_GAME_INFO, [info]);
    },
    q9_realm_client_game_ui(out) {
      const panels = Array.from({ length: PANELS }, (_, panel) => Number(FIRST_PANELS.includes(panel)));
      writeRecords(memory, out, REALM_GAME_UI, [{ panels }]);
      return joined.client.starts;
    },
    q9_realm_client_take_movie: () => joined.client.news.films.shift() ?? NO_FILM,
  };
};
