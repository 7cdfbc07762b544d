/** Things that a hero uses: chests and barrels, shrines, waypoints, portals and his stash. */

import { SERVER_PACKETS, WINDOW_CODE } from "../../site/engine/packets/server-packets.ts";
import { OBJECT_MODE } from "../../site/engine/values.ts";
import { SHRINE } from "../rules/house-rules.ts";
import { type Game, type Hero, later, type MapObject } from "./game.ts";
import { barrelLoot, chestLoot } from "./loot.ts";
import { waypointOf } from "./populate.ts";
import { holdState } from "./states.ts";
import { enterPortal, setObjectMode, travel } from "./travel.ts";
import { send } from "./visibility.ts";

type Use = (game: Game, hero: Hero, object: MapObject) => boolean;

/** An object that opens runs through its first mode and stays in the next. */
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
    return true;
  },
  break(game, hero, barrel) {
    open(game, hero, barrel);
    barrelLoot(game, barrel);
    return true;
  },
  shrine(game, hero, shrine) {
    setObjectMode(shrine, OBJECT_MODE.OP, hero);
    later(game, SHRINE.restTicks, () => setObjectMode(shrine, OBJECT_MODE.NU, null));
    holdState(game, hero, SHRINE.state, SHRINE.ticks);
    return true;
  },
  portal: enterPortal,
  waypoint(game, hero, fire) {
    if (fire.mode === OBJECT_MODE.NU) open(game, hero, fire);
    const flags = hero.waypoints[game.difficulty] as Uint8Array;
    const { byte, bit } = flagOf(game, fire.room?.level);
    if (byte < flags.length) flags[byte] = (flags[byte] as number) | bit;
    hero.waypoint = fire;
    send(hero.client, SERVER_PACKETS.waypoints.compose({ guid: fire.guid, flags }));
    return true;
  },
  stash(_game, hero, stash) {
    hero.stash = stash;
    send(hero.client, SERVER_PACKETS.window.compose({ code: WINDOW_CODE.stash }));
    return true;
  },
};

/** Where the flags of a hero's waypoints hold a level's; behind them all for a level that has none. */
function flagOf(game: Game, level = -1) {
  const number = game.ground.levels.get(level)?.row.waypoint ?? -1;
  return { byte: number < 0 ? Number.POSITIVE_INFINITY : number >> 3, bit: 1 << (number & 7) };
}

export function useObject(game: Game, hero: Hero, object: MapObject): boolean {
  if (!object.row.selectable[object.mode]) return false;
  return USES[object.row.operate]?.(game, hero, object) ?? false;
}

/** From one burning waypoint to another that the hero has lit before. */
export function travelByWaypoint(game: Game, hero: Hero, levelId: number): boolean {
  const level = game.ground.levels.get(levelId);
  const { byte, bit } = flagOf(game, levelId);
  const isKnown = ((hero.waypoints[game.difficulty]?.[byte] ?? 0) & bit) !== 0;
  if (level === undefined || !isKnown || levelId === hero.room?.level) return false;
  travel(game, hero, level, waypointOf(game, level));
  return true;
}
