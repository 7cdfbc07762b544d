/** Getting from one level to another: stairs, portals and roads to other acts. Waypoints are in `map-objects.ts`. */

import { SERVER_PACKETS } from "../../site/engine/packets/server-packets.ts";
import { isTownLevel } from "../../site/engine/towns.ts";
import { OBJECT_MODE } from "../../site/engine/values.ts";
import type { Xy } from "../../site/lib/scene.ts";
import type { Level } from "../map/ground.ts";
import { subtileOf } from "../map/pathfinding.ts";
import { PORTAL_CLASS } from "../rules/house-rules.ts";
import { distance, type Game, type Hero, later, type MapObject, newGuid } from "./game.ts";
import { callHireling } from "./hirelings.ts";
import { endTrade } from "./items/trade.ts";
import { reassign, standingMode } from "./movement.ts";
import type { Outcome } from "./packet-handlers.ts";
import {
  arrivalPoint,
  lightWaypoint,
  openRegion,
  openSpot,
  spotBesideHeroes,
  spotInSight,
  townOf,
} from "./populate.ts";
import { refuse } from "./social/refusals.ts";
import { unitIdFields } from "./unit-descriptions.ts";
import {
  leaveRooms,
  noteGone,
  place,
  remove,
  revealRooms,
  send,
  sendToWatchers,
  updateVisibleRooms,
  watchRooms,
} from "./visibility.ts";

const FILM_BEFORE_ACT = [1, 2, 3, 4, 6];
/** A real server needs time to build an act, and its client shows the loading screen meanwhile. */
export const ACT_LOAD_TICKS = 10;

export const loadAct = (game: Game, act: number): Uint8Array =>
  SERVER_PACKETS.loadAct.compose({ act, mapSeed: game.seed, townLevel: townOf(game, act).id, gameTick: game.tick });

/** Opens a level for the hero, or tells him that he can't get there. */
export function isOpenTo(game: Game, hero: Hero, level: Level): boolean {
  try {
    openRegion(game, level, hero);
    return true;
  } catch {
    refuse(hero, "The way there is closed. Try again in a moment.");
    return false;
  }
}

/** Brings the hero to the place, or beside those who stand there. */
export function travel(game: Game, hero: Hero, level: Level, goal: Xy): void {
  const { client } = hero;
  const at = spotBesideHeroes(game, goal, 0, hero);
  const from = game.ground.levels.get(hero.room?.level ?? -1);
  const changesAct = from !== undefined && from.row.act0 !== level.row.act0;
  endTrade(game, hero);
  noteGone(game, hero);
  hero.walk = null;
  hero.next = null;
  hero.waypoint = null;
  hero.arrival = { ...subtileOf(at), until: Infinity };
  const act = level.row.act0;
  const isNewAct = act > (hero.highestActs[game.difficulty] ?? 0);
  if (isNewAct) hero.highestActs[game.difficulty] = act;
  hero.acts[game.difficulty] = act;
  if (isTownLevel(level.id)) lightWaypoint(game, hero, level.id);

  if (changesAct && client) {
    // The client drops the whole act, so everything is sent again.
    leaveRooms(client, []);
    send(client, SERVER_PACKETS.unloadComplete.compose({}), loadAct(game, act));
    place(game, hero, at);
    const rooms = revealRooms(game, client);
    reassign(hero, true);
    watchRooms(game, client, rooms);
    later(game, ACT_LOAD_TICKS, () => {
      send(client, SERVER_PACKETS.loadComplete.compose({}));
      if (isNewAct) send(client, SERVER_PACKETS.film.compose({ film: FILM_BEFORE_ACT[act] ?? 1 }));
    });
  } else {
    place(game, hero, at);
    reassign(hero, true);
    if (client) updateVisibleRooms(game, client);
  }
  hero.mode = standingMode(hero);
  if (hero.hireling?.unit) callHireling(game, hero);
}

/** Moves the hero to another level through an exit. */
export function travelTo(game: Game, hero: Hero, levelId: number): Outcome {
  const level = game.ground.levels.get(levelId);
  if (level === undefined) return "invalid";
  if (!isOpenTo(game, hero, level)) return "told";
  travel(game, hero, level, arrivalPoint(game, level, hero.room?.level ?? null));
  return "done";
}

/** Where a portal opens, and how near the hero's last one makes a new one useless, in subtiles. */
const PORTAL = { apart: 5, near: 10 };
/** How long a held button or a double click may still repeat the request that has opened a portal. */
const REPEAT_TICKS = 50;

/** Opens a portal to the act's town in place of the hero's previous one, or refuses if he stands beside that. */
export function openPortal(game: Game, hero: Hero): Outcome {
  const here = game.ground.levels.get(hero.room?.level ?? -1);
  const row = game.tables.objects[PORTAL_CLASS];
  if (here === undefined || row === undefined || isTownLevel(here.id)) return "invalid";
  const town = townOf(game, here.row.act0);
  if (hero.portal && distance(hero, hero.portal.ends[0]) <= PORTAL.near) {
    const isRepeat = game.tick - hero.portal.openedAt <= REPEAT_TICKS;
    return isRepeat ? "obvious" : refuse(hero, "Your portal is open beside you.");
  }
  if (!isOpenTo(game, hero, town)) return "told";
  closePortal(game, hero);
  const ring = (destination: number): MapObject => ({
    kind: "object",
    guid: newGuid(game),
    at: hero.at,
    room: null,
    row,
    mode: OBJECT_MODE.OP,
    detail: destination,
  });
  const ends = [ring(town.id), ring(here.id)] as const;
  hero.portal = { openedAt: game.tick, ends };
  place(game, ends[0], spotInSight(game, hero.at, PORTAL.apart));
  place(game, ends[1], spotInSight(game, arrivalPoint(game, town, null), 4));
  for (const end of ends)
    later(game, row.modeTicks[OBJECT_MODE.OP] ?? 1, () => setObjectMode(end, OBJECT_MODE.ON, null));
  return "done";
}

export function closePortal(game: Game, hero: Hero): void {
  for (const end of hero.portal?.ends ?? []) remove(game, end);
  hero.portal = null;
}

/** Takes a hero through a portal; it closes when its owner returns from the town. */
export function enterPortal(game: Game, hero: Hero, ring: MapObject): Outcome {
  const portal = [...game.heroes].map((owner) => owner.portal).find((open) => open?.ends.includes(ring));
  if (!portal || ring.mode !== OBJECT_MODE.ON) return "invalid";
  const [away, home] = portal.ends;
  const other = ring === away ? home : away;
  const level = game.ground.levels.get(other.room?.level ?? -1);
  if (level === undefined) return "invalid";
  travel(game, hero, level, openSpot(game, other.at, 2));
  if (ring === home && portal === hero.portal) closePortal(game, hero);
  return "done";
}

/** Sets a map object's mode and informs the clients; `user` is null when it changes by itself. */
export function setObjectMode(object: MapObject, mode: number, user: Hero | null): void {
  object.mode = mode;
  sendToWatchers(
    object,
    SERVER_PACKETS.objectMode.compose({
      ...unitIdFields(object),
      mode,
      user: user?.guid ?? 0,
      // The page chooses the sound itself.
      soundRow: 0,
    }),
  );
}
