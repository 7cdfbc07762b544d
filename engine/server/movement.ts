/** Hero movement on the server: handles move packets and informs the other clients. */

import { STAT } from "../../site/engine/packets/server-packets.ts";
import { PLAYER_MODE } from "../../site/engine/values.ts";
import { chebyshev } from "../../site/lib/numbers.ts";
import type { Xy } from "../../site/lib/scene.ts";
import { roomKey } from "../map/ground.ts";
import { isClear, standingAt } from "../map/pathfinding.ts";
import { approach, atPace, face, setOut, type Walk, walkOn } from "../map/walking.ts";
import { canRun, DRIFT, heroPace, REACH_SLACK } from "../rules/house-rules.ts";
import { approachTo, REACH, type ReachKind } from "../rules/reach.ts";
import {
  distance,
  type Game,
  type Hero,
  type Monster,
  type Order,
  type Room,
  stat,
  subtile,
  type Unit,
} from "./game.ts";
import type { Outcome, PacketHandlers } from "./packet-handlers.ts";
import { inTown } from "./populate.ts";
import { modePacket, movePacket, placePacket, unitIdFields } from "./unit-descriptions.ts";
import { place, send, sendToWatchers, updateVisibleRooms } from "./visibility.ts";

/** Runs an action now, or as soon as the hero is no longer busy; a later action replaces a queued one. */
export function inTurn(game: Game, hero: Hero, order: Order, freeAt = hero.busyUntil): void {
  hero.next = null;
  if (game.tick < freeAt) hero.next = order;
  else order(game, hero);
}

export const standingMode = (hero: Hero): number => (inTown(hero) ? PLAYER_MODE.TN : PLAYER_MODE.NU);
const runsNow = (hero: Hero) => hero.isSetToRun && canRun(hero, stat(hero, STAT.stamina));
const walkingMode = (hero: Hero) => (hero.runs ? PLAYER_MODE.RN : inTown(hero) ? PLAYER_MODE.TW : PLAYER_MODE.WL);

/**
 * Sends the hero off, to carry out the order on arrival. Path searches are costly, so of several goals sent between two
 * ticks only the last is searched for.
 */
function goTo(game: Game, hero: Hero, isSetToRun: boolean, way: (pace: number) => Walk | null, order?: Order): void {
  const setOff = () => {
    hero.setsOffFrom = game.tick + 1;
    hero.isSetToRun = isSetToRun;
    hero.runs = runsNow(hero);
    hero.walk = way(heroPace(hero.runs));
    hero.mode = hero.walk ? walkingMode(hero) : standingMode(hero);
    sendToWatchers(hero, movePacket(hero), hero.client);
    if (order) hero.next = afterWalk(order);
  };
  inTurn(game, hero, setOff, Math.max(hero.busyUntil, hero.setsOffFrom));
  hero.errand = order ? hero.next : null;
}

const afterWalk =
  (order: Order): Order =>
  (game, hero) => {
    if (hero.walk) hero.next = afterWalk(order);
    else order(game, hero);
  };

const isGoal = (walk: Walk | null, { x, y }: Xy) => {
  const goal = walk?.corners.at(-1);
  return goal !== undefined && Math.floor(goal.x) === x && Math.floor(goal.y) === y;
};

const isShown = (hero: Hero, room: Room): boolean => hero.client?.rooms.has(room) === true;

/** In subtiles: further than any screen shows. */
const OUT_OF_SIGHT = 200;

/**
 * Whether the point is on ground that the hero has left, or in the dark around it: his client sent it before it knew of
 * his journey.
 */
function isLeftBehind(game: Game, hero: Hero, point: Xy): boolean {
  const room = game.rooms.get(roomKey(point.x, point.y));
  return room ? !isShown(hero, room) : distance(hero, { at: point }) > OUT_OF_SIGHT;
}

function walkToPoint(game: Game, hero: Hero, point: Xy, runs: boolean): Outcome {
  if (isLeftBehind(game, hero, point)) return "obvious";
  // A held button repeats its command; the current walk continues.
  if (hero.next === null && isGoal(hero.walk, point) && hero.isSetToRun === runs) return "done";
  goTo(game, hero, runs, (pace) => setOut(game.ground, hero.at, point, pace));
  return "done";
}

const reachKind = (unit: Unit): ReachKind => {
  if (unit.kind === "exit") return "exit";
  return unit.kind === "monster" && unit.row.isPerson ? "person" : "other";
};

export const inReach = (hero: Hero, unit: Unit): boolean =>
  distance(hero, unit) <= REACH[reachKind(unit)] + REACH_SLACK;

/** A unit as packets name it. */
interface UnitId {
  readonly type: number;
  readonly guid: number;
}

/** Looks up a packet's unit by type and guid, if the hero's client can see it. */
export function seenUnit(game: Game, hero: Hero, { type, guid }: UnitId) {
  const unit = game.units.get(guid);
  return unit?.room && isShown(hero, unit.room) && unitIdFields(unit).type === type ? unit : undefined;
}

/**
 * Looks up a unit that has just gone, such as an item that another player has taken. The hero's client didn't know when
 * it sent him there.
 */
function goneUnit(game: Game, hero: Hero, { type, guid }: UnitId) {
  const unit = game.gone.get(guid);
  return unit && unitIdFields(unit).type === type && !isLeftBehind(game, hero, subtile(unit)) ? unit : undefined;
}

function walkToUnit(game: Game, hero: Hero, named: UnitId, runs: boolean, order?: Order): Outcome {
  const unit = seenUnit(game, hero, named) ?? goneUnit(game, hero, named);
  if (unit === undefined) return "invalid";
  // The hero walks right onto a ground item.
  const reach = unit.kind === "item" ? 0 : approachTo(reachKind(unit));
  goTo(game, hero, runs, (pace) => approach(game.ground, hero.at, unit.at, reach, pace), order);
  return "done";
}

/** Stops a hero's walk. */
export function stop(hero: Hero): void {
  if (hero.walk === null) return;
  hero.walk = null;
  hero.mode = standingMode(hero);
  sendToWatchers(hero, movePacket(hero), hero.client);
}

type Use = (game: Game, hero: Hero, unit: Unit) => Outcome;

function useNow(game: Game, hero: Hero, named: UnitId, use: Use): Outcome {
  const unit = seenUnit(game, hero, named);
  if (unit === undefined) return "invalid";
  return inReach(hero, unit) ? use(game, hero, unit) : "obvious";
}

/** Whether the hero is about to arrive at the unit. On his client he already stands there. */
const arrives = ({ walk }: Hero, unit: Unit): boolean => {
  const goal = walk?.corners.at(-1);
  return goal !== undefined && distance({ at: goal }, unit) <= REACH[reachKind(unit)];
};

/**
 * Stops the hero and uses the unit. His client sends this packet once he has arrived. On a slow connection it can come
 * together with the packet that sent him there; then he walks first.
 */
export const useUnit =
  (use: Use) =>
  (game: Game, hero: Hero, named: UnitId): Outcome => {
    const unit = seenUnit(game, hero, named);
    if (unit && !inReach(hero, unit)) {
      // The hero stood beside another player, who has run on since. His client doesn't send him after that player.
      if (unit.kind === "hero" && !hero.walk && !hero.next) return "obvious";
      return walkToUnit(game, hero, named, hero.isSetToRun, () => void useNow(game, hero, named, use));
    }
    inTurn(game, hero, () => {
      if (!unit || !arrives(hero, unit)) stop(hero);
      if (unit && unit.kind !== "item" && unit.kind !== "exit") turnTo(hero, unit.at);
    });
    return useNow(game, hero, named, use);
  };

/** The hero may have arrived with his back to what he uses. */
function turnTo(hero: Hero, point: Xy): void {
  face(hero, point);
  sendToWatchers(hero, modePacket(hero, { direction: hero.direction }));
}

/** Sends the hero's position to everybody who sees him, his own client included. */
export function reassign(hero: Hero, fades: boolean): void {
  send(hero.client, placePacket(hero, fades));
  sendToWatchers(hero, placePacket(hero), hero.client);
}

/** Accepts the client's correction of its hero's position, if it is small and not too frequent. */
function resync(game: Game, hero: Hero, point: Xy): Outcome {
  const here = subtile(hero);
  if (isLeftBehind(game, hero, point)) return "obvious";
  // The client confirms where a journey or a correction has put the hero. What it sent before is void: he drops what he
  // was to do next, and returns there, as correcting his client again would disturb the player's next click.
  const { arrival } = hero;
  const isArrival = arrival !== null && game.tick <= arrival.until && chebyshev(arrival, point) === 0;
  if (isArrival) Object.assign(hero, { arrival: null, next: null });
  if (hero.walk === null && here.x === point.x && here.y === point.y) return "done";
  const spot = standingAt(point);
  const size = distance(hero, { at: spot }) / DRIFT.most;
  const isStep = size <= 1 && isClear(game.ground, hero.at, spot);
  const isBelieved = isArrival || (isStep && game.tick >= hero.driftsAfter);
  if (isBelieved && !isArrival) hero.driftsAfter = game.tick + DRIFT.every * size;
  // On the server, the hero is still walking to something that he already uses on his client, or yet to set out.
  if (!isBelieved && hero.next && (hero.walk || hero.next === hero.errand)) return "invalid";
  hero.walk = null;
  if (isBelieved) {
    step(game, hero, spot);
    sendToWatchers(hero, movePacket(hero), hero.client);
  } else {
    // A client must not be able to mark a place and return to it from afar.
    hero.arrival = { ...here, until: game.tick + DRIFT.every };
    reassign(hero, false);
  }
  hero.mode = standingMode(hero);
  return isBelieved ? "done" : "invalid";
}

/** Lets a runner who is out of stamina walk until he has some back. His client does the same by itself. */
export function changePace(hero: Hero): void {
  const runs = runsNow(hero);
  if (runs === hero.runs) return;
  hero.runs = runs;
  if (!hero.walk) return;
  hero.walk = atPace(hero.walk, heroPace(runs));
  sendToWatchers(hero, movePacket(hero), hero.client);
}

/** Moves a hero or a monster one tick along its path. */
export function walkATick(game: Game, unit: Hero | Monster): void {
  if (unit.walk === null) return;
  unit.direction = unit.walk.direction;
  const next = walkOn(unit.at, unit.walk);
  unit.walk = next.walk;
  if (unit.kind === "monster") place(game, unit, next.at);
  else {
    step(game, unit, next.at);
    unit.mode = unit.walk ? walkingMode(unit) : standingMode(unit);
  }
}

function step(game: Game, hero: Hero, at: Xy): void {
  if (place(game, hero, at) && hero.client) updateVisibleRooms(game, hero.client);
}

export const MOVEMENT_HANDLERS = {
  walkTo: (game, hero, point) => walkToPoint(game, hero, point, false),
  runTo: (game, hero, point) => walkToPoint(game, hero, point, true),
  walkToUnit: (game, hero, unit) => walkToUnit(game, hero, unit, false),
  runToUnit: (game, hero, unit) => walkToUnit(game, hero, unit, true),
  resync,
} satisfies PacketHandlers;
