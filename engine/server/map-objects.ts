/** Using map objects: chests, barrels, shrines, speaking idols, waypoints, portals and the stash. */

import { SERVER_PACKETS, WINDOW_CODE } from "../../site/engine/packets/server-packets.ts";
import { OBJECT_MODE } from "../../site/engine/values.ts";
import { OBJECT_LINE, SHRINE } from "../rules/house-rules.ts";
import { holdState } from "./combat/states.ts";
import { type Game, type Hero, later, type MapObject } from "./game.ts";
import { barrelLoot, chestLoot } from "./items/loot.ts";
import type { Outcome } from "./packet-handlers.ts";
import { knowsWaypoint, lightWaypoint, waypointOf } from "./populate.ts";
import { enterPortal, isOpenTo, setObjectMode, travel } from "./travel.ts";
import { unitIdFields } from "./unit-descriptions.ts";
import { send } from "./visibility.ts";

type Use = (game: Game, hero: Hero, object: MapObject) => Outcome;

/** Plays an object's opening mode, then leaves it in the open mode. */
function open(game: Game, hero: Hero, object: MapObject): void {
  setObjectMode(object, OBJECT_MODE.OP, hero);
  later(game, object.row.modeTicks[OBJECT_MODE.OP] ?? 1, () => setObjectMode(object, OBJECT_MODE.ON, null));
}

const USES: Readonly<Record<string, Use>> = {
  open(game, hero, chest) {
    open(game, hero, chest);
    const locked = chest.detail !== 0;
    chest.detail = 0;
    chestLoot(game, chest, locked);
    return "done";
  },
  break(game, hero, barrel) {
    open(game, hero, barrel);
    barrelLoot(game, barrel);
    return "done";
  },
  shrine(game, hero, shrine) {
    setObjectMode(shrine, OBJECT_MODE.OP, hero);
    later(game, SHRINE.restTicks, () => setObjectMode(shrine, OBJECT_MODE.NU, null));
    holdState(game, hero, SHRINE.state, SHRINE.ticks);
    return "done";
  },
  speak(_game, hero, object) {
    const lines = [{ menu: 0, stringId: OBJECT_LINE }];
    send(hero.client, SERVER_PACKETS.speech.compose({ ...unitIdFields(object), count: lines.length, lines }));
    return "done";
  },
  portal: enterPortal,
  waypoint(game, hero, fire) {
    if (fire.mode === OBJECT_MODE.NU) open(game, hero, fire);
    lightWaypoint(game, hero, fire.room?.level);
    hero.waypoint = fire;
    const flags = hero.waypoints[game.difficulty] as Uint8Array;
    send(hero.client, SERVER_PACKETS.waypoints.compose({ guid: fire.guid, flags }));
    return "done";
  },
  stash(_game, hero, stash) {
    hero.stash = stash;
    send(hero.client, SERVER_PACKETS.window.compose({ code: WINDOW_CODE.stash }));
    return "done";
  },
};

export function useObject(game: Game, hero: Hero, object: MapObject): Outcome {
  if (!object.row.selectable[object.mode]) return "invalid";
  return USES[object.row.operate]?.(game, hero, object) ?? "invalid";
}

/** Travels from an active waypoint to another that the hero has activated. */
export function travelByWaypoint(game: Game, hero: Hero, levelId: number): Outcome {
  const level = game.ground.levels.get(levelId);
  if (level === undefined || !knowsWaypoint(game, hero, levelId) || levelId === hero.room?.level) return "obvious";
  if (!isOpenTo(game, hero, level)) return "told";
  travel(game, hero, level, waypointOf(game, level));
  return "done";
}
