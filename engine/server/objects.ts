/** Things that a hero uses: chests and barrels, shrines, waypoints, portals and his stash. */

import { SERVER_PACKETS, WINDOW_CODE } from "../../site/engine/packets/server-packets.ts";
import { OBJECT_MODE } from "../../site/engine/values.ts";
import { SHRINE } from "../rules/house-rules.ts";
import { type Game, type Hero, later, type Thing } from "./game.ts";
import { barrelLoot, chestLoot } from "./loot.ts";
import { waypointOf } from "./populate.ts";
import { send } from "./sight.ts";
import { holdState } from "./states.ts";
import { enterPortal, setObjectMode, travel } from "./travel.ts";

type Use = (game: Game, hero: Hero, thing: Thing) => boolean;

/** An object that opens runs through its first mode and stays in the next. */
function open(game: Game, hero: Hero, thing: Thing): void {
  setObjectMode(thing, OBJECT_MODE.OP, hero);
  later(game, thing.row.modeTicks[OBJECT_MODE.OP] ?? 1, () => setObjectMode(thing, OBJECT_MODE.ON, null));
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
    const number = waypointNumber(game, fire);
    const flags = hero.waypoints[game.difficulty] as Uint8Array;
    if (number >= 0) flags[number >> 3] = (flags[number >> 3] as number) | (1 << (number & 7));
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

const waypointNumber = (game: Game, fire: Thing): number =>
  game.ground.levels.get(fire.room?.level ?? -1)?.row.waypoint ?? -1;

export function useObject(game: Game, hero: Hero, thing: Thing): boolean {
  if (!thing.row.selectable[thing.mode]) return false;
  return USES[thing.row.operate]?.(game, hero, thing) ?? false;
}

/** From one burning waypoint to another that the hero has lit before. */
export function travelByWaypoint(game: Game, hero: Hero, levelId: number): boolean {
  const level = game.ground.levels.get(levelId);
  const number = level?.row.waypoint ?? -1;
  const flags = hero.waypoints[game.difficulty] as Uint8Array;
  const isKnown = number >= 0 && ((flags[number >> 3] ?? 0) & (1 << (number & 7))) !== 0;
  if (level === undefined || !isKnown || levelId === hero.room?.level) return false;
  travel(game, hero, level, waypointOf(game, level));
  return true;
}
