/** Monster and hireling AI: wandering, chasing and attacking. */

import { MONSTER_MODE } from "../../../site/engine/values.ts";
import { chebyshev } from "../../../site/lib/numbers.ts";
import type { Xy } from "../../../site/lib/scene.ts";
import { roomKey } from "../../map/ground.ts";
import { isClear, standingAt } from "../../map/pathfinding.ts";
import { approach, face, setOut, type Walk } from "../../map/walking.ts";
import { HIRELING, heroPace, MONSTER } from "../../rules/house-rules.ts";
import { distance, type Game, type Hero, later, type Monster } from "../game.ts";
import { isAlive } from "../heroes.ts";
import { callHireling } from "../hirelings.ts";
import { walkATick } from "../movement.ts";
import { inTown } from "../populate.ts";
import { modePacket, movePacket } from "../unit-descriptions.ts";
import { sendToWatchers } from "../visibility.ts";
import { isAliveMonster, isEnemy, monsterStrikes } from "./combat.ts";

/** Most path searches that monsters may make per tick, since they are costly. */
const SEARCHES_A_TICK = 2;

/** Runs one tick of every monster in a room that some client sees. */
export function runMonsters(game: Game): void {
  let searches = SEARCHES_A_TICK;
  for (const monster of seenMonsters(game)) {
    if (monster.busyUntil > game.tick) continue;
    if (monster.thinkAt <= game.tick || isArriving(monster)) {
      monster.thinkAt = game.tick + MONSTER.thinkTicks;
      const act = monster.owner ? followAndFight(game, monster, monster.owner) : hunt(game, monster);
      if (act === "search" && searches > 0) {
        searches--;
        walkTo(game, monster, monster.target as Hero | Monster);
      }
    }
    // Clients move it in the tick in which they hear of its walk.
    walkATick(game, monster);
  }
}

/** Whether this tick ends its walk. It thinks before that, or it would halt wherever its prey has been. */
function isArriving({ at, walk }: Monster): boolean {
  const [corner, next] = walk?.corners ?? [];
  return walk !== null && corner !== undefined && !next && Math.hypot(corner.x - at.x, corner.y - at.y) <= walk.pace;
}

/** Returns a copy, since monsters change rooms as they walk. */
function seenMonsters(game: Game): readonly Monster[] {
  const seen: Monster[] = [];
  for (const room of game.rooms.values()) {
    if (room.watchers.size === 0) continue;
    for (const unit of room.units) {
      if (unit.kind === "monster" && isAliveMonster(unit) && !unit.row.isPerson) seen.push(unit);
    }
  }
  return seen;
}

type Act = "done" | "search";

function hunt(game: Game, monster: Monster): Act {
  if (!isWorthHunting(monster, monster.target)) monster.target = nearestHero(game, monster);
  return monster.target === null ? stroll(game, monster) : goFor(game, monster, monster.target);
}

/** An idle monster occasionally walks to a spot near its spawn point where nobody stands. */
function stroll(game: Game, monster: Monster): Act {
  const { lair, walk, row } = monster;
  if (lair === null || walk !== null || !game.random.chance(MONSTER.strollChance)) return "done";
  const aside = () => game.random.between(-MONSTER.strolls, MONSTER.strolls);
  const way = setOut(game.ground, monster.at, { x: lair.x + aside(), y: lair.y + aside() }, row.speed);
  const spot = way?.corners.at(-1);
  if (spot && isFree(spot, placesTaken(game, monster, spot), ELBOW_ROOM.ample)) setOff(monster, way);
  return "done";
}

function isWorthHunting(monster: Monster, target: Hero | Monster | null): boolean {
  if (target === null || target.room === null || distance(monster, target) > MONSTER.losesSight) return false;
  return target.kind === "monster" ? isAliveMonster(target) : canBeHunted(target);
}

/** Monsters ignore heroes who have no client or are in a town. */
const canBeHunted = (hero: Hero): boolean => isAlive(hero) && hero.client !== null && !inTown(hero);

function nearestHero(game: Game, monster: Monster): Hero | Monster | null {
  let nearest: Hero | Monster | null = null;
  let least: number = MONSTER.sees;
  for (const { hero } of monster.room?.watchers ?? []) {
    for (const target of [hero, hero.hireling?.unit ?? hero]) {
      const away = distance(monster, target);
      if (away >= least || !canBeHunted(hero) || !isClear(game.ground, monster.at, target.at)) continue;
      nearest = target;
      least = away;
    }
  }
  return nearest;
}

/** Without a way it goes on as it did. */
function setOff(monster: Monster, way: Walk | null): void {
  if (way === null) return;
  monster.walk = way;
  sendToWatchers(monster, movePacket(monster));
}

function rest(monster: Monster): Act {
  if (monster.walk) {
    monster.walk = null;
    sendToWatchers(monster, movePacket(monster));
  }
  return "done";
}

const isInReach = (monster: Monster, target: Hero | Monster): boolean =>
  distance(monster, target) <= MONSTER.reach + 0.5;

function goFor(game: Game, monster: Monster, target: Hero | Monster): Act {
  if (isInReach(monster, target) && besideTarget(game, monster, target) === monster.at) {
    strike(game, monster, target);
    return "done";
  }
  const goal = isArriving(monster) ? undefined : monster.walk?.corners.at(-1);
  // The current path still leads to the target.
  if (goal && distance({ at: goal }, target) <= MONSTER.reach + 1) return "done";
  if (!isClear(game.ground, monster.at, target.at)) return "search";
  walkTo(game, monster, target);
  return "done";
}

/** A hireling runs whenever his hero does. */
const paceOf = ({ owner, row }: Monster): number => (owner?.runs ? heroPace(true) : row.speed);

function walkTo(game: Game, monster: Monster, target: Hero | Monster): void {
  setOff(monster, approach(game.ground, monster.at, besideTarget(game, monster, target), 0, paceOf(monster)));
}

/** In subtiles: who stands further off is in nobody's way at a point or beside it. */
const BESIDE = 4;

/** Where others stand near a point, or monsters are about to. Nobody knows where a walking hero will stop. */
function placesTaken({ rooms }: Game, monster: Monster, near: Xy): readonly Xy[] {
  const { x, y } = near;
  const edges = [-BESIDE, BESIDE];
  const keys = edges.flatMap((dx) => edges.map((dy) => roomKey(x + dx, y + dy)));
  const places: Xy[] = [];
  for (const key of new Set(keys)) {
    for (const unit of rooms.get(key)?.units ?? []) {
      if (unit === monster) continue;
      if (unit.kind === "monster" && isAliveMonster(unit)) places.push(unit.walk?.corners.at(-1) ?? unit.at);
      else if (unit.kind === "hero" && isAlive(unit) && !unit.walk) places.push(unit.at);
    }
  }
  return places.filter((place) => chebyshev(place, near) <= BESIDE);
}

/** In subtiles, to the next figure: one that is nearer than `least` hides the other. `ample` is for those who have a choice. */
const ELBOW_ROOM = { least: 0.6, ample: 1.5 };

const isFree = (place: Xy, taken: readonly Xy[], room: number): boolean =>
  taken.every((other) => chebyshev(other, place) >= room);

/** The subtiles from which a unit at this point can be struck. */
function placesAround({ x, y }: Xy): Xy[] {
  const places: Xy[] = [];
  for (let dx = -MONSTER.reach; dx <= MONSTER.reach; dx++) {
    for (let dy = -MONSTER.reach; dy <= MONSTER.reach; dy++) places.push(standingAt({ x: x + dx, y: y + dy }));
  }
  return places;
}

/** Each strikes from a place of its own, the nearest that is free. Once it has one it keeps it, and a crowd moves closer. */
function besideTarget(game: Game, monster: Monster, target: Hero | Monster): Xy {
  const taken = placesTaken(game, monster, target.at);
  const isThere = isInReach(monster, target);
  if (isThere && isFree(monster.at, taken, ELBOW_ROOM.least)) return monster.at;
  const steps = ({ x, y }: Xy) => Math.hypot(x - monster.at.x, y - monster.at.y);
  const places = placesAround(target.at)
    // No way leads to where it stands.
    .filter((place) => steps(place) >= 1)
    .sort((a, b) => steps(a) - steps(b));
  const nearest = (room: number) =>
    places.find((place) => isFree(place, taken, room) && isClear(game.ground, target.at, place));
  return nearest(ELBOW_ROOM.ample) ?? nearest(ELBOW_ROOM.least) ?? (isThere ? monster.at : target.at);
}

function strike(game: Game, monster: Monster, target: Hero | Monster): void {
  rest(monster);
  face(monster, target.at);
  monster.busyUntil = game.tick + MONSTER.blowTicks;
  sendToWatchers(monster, modePacket(monster, { mode: MONSTER_MODE.A1, direction: monster.direction }));
  later(game, MONSTER.hitTicks, () => {
    const lands = isAliveMonster(monster) && distance(monster, target) <= MONSTER.reach + 1;
    if (lands && isWorthHunting(monster, target)) monsterStrikes(game, monster, target);
  });
}

/** A hireling attacks monsters near his hero, and otherwise follows him. */
function followAndFight(game: Game, hireling: Monster, hero: Hero): Act {
  const away = distance(hireling, hero);
  if (away > HIRELING.comesAfter) {
    callHireling(game, hero);
    return "done";
  }
  const fightsWithin = hero.walk ? HIRELING.keepsWithin : HIRELING.fightsWithin;
  const prey = inTown(hero) || away > fightsWithin ? null : nearestPrey(game, hireling, hero);
  hireling.target = prey;
  if (prey) return goFor(game, hireling, prey);
  // Once he has set out he comes closer, or he would halt again and again behind a walking hero.
  if (away <= (hireling.walk ? HIRELING.comesWithin : HIRELING.keepsWithin)) return rest(hireling);
  setOff(hireling, approach(game.ground, hireling.at, hero.at, HIRELING.comesWithin, paceOf(hireling)));
  return "done";
}

function nearestPrey(game: Game, hireling: Monster, hero: Hero): Monster | null {
  let nearest: Monster | null = null;
  let least: number = HIRELING.fightsWithin;
  for (const room of hero.client?.rooms ?? []) {
    for (const unit of room.units) {
      if (unit.kind !== "monster" || !isEnemy(unit) || !isAliveMonster(unit)) continue;
      const away = distance(unit, hero);
      if (away >= least || !isClear(game.ground, hireling.at, unit.at)) continue;
      nearest = unit;
      least = away;
    }
  }
  return nearest;
}
