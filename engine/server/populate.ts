/** Creates a game, and fills its levels when the first hero comes: with rooms, and the units that their maps place. */

import { LOCKED } from "../../site/engine/packets/server-packets.ts";
import { isTownLevel, TOWN_LEVELS } from "../../site/engine/towns.ts";
import { MONSTER_MODE, MONSTER_TYPE_FLAG, OBJECT_MODE } from "../../site/engine/values.ts";
import { chebyshev } from "../../site/lib/numbers.ts";
import type { Xy } from "../../site/lib/scene.ts";
import type { GameData } from "../files/game-data.ts";
import { type Level, ROOM_SUBTILES, regionOf, roomKey, USUAL_REACH } from "../map/ground.ts";
import type { ObjectPlacement } from "../map/map-file.ts";
import { nearestSpot, standingAt } from "../map/pathfinding.ts";
import { MONSTER } from "../rules/house-rules.ts";
import type { MonsterRow } from "../rules/tables.ts";
import { type Game, type Hero, later, type MapObject, type Monster, newGuid, type Room, type Unit } from "./game.ts";
import { createRandom } from "./random.ts";
import { place } from "./visibility.ts";

export interface GameOptions {
  readonly data: Pick<GameData, "rows" | "ground">;
  readonly seed: number;
  readonly difficulty: number;
}

export function createGame({ data, seed, difficulty }: GameOptions): Game {
  const { rows: tables, ground } = data;
  return {
    tables,
    ground,
    seed,
    difficulty,
    random: createRandom(seed),
    rooms: new Map(),
    units: new Map(),
    gone: new Map(),
    heroes: new Set(),
    timers: new Map(),
    missiles: new Set(),
    stashGrid: tables.grids.stash,
    reach: USUAL_REACH,
    tick: 0,
    nextGuid: 1,
  };
}

/**
 * Fills a level and all others that a hero can walk to from there, and lights the waypoints that he knows. Call it
 * before he arrives. Throws, and changes nothing, while a file of any of these levels is out of reach.
 */
export function openRegion(game: Game, level: Level, hero: Hero | null = null): void {
  if (game.rooms.has(roomKey(level.x, level.y))) return;
  const region = regionOf(game.ground, level).map((level) => ({ level, objects: level.layout().objects }));
  for (const { level } of region) for (const room of roomsOf(level)) game.rooms.set(room.key, room);
  for (const { level, objects } of region) for (const object of objects) placeMapObject(game, level, object, hero);
}

function roomsOf(level: Level): Room[] {
  const columns = Math.ceil(level.width / ROOM_SUBTILES);
  return Array.from({ length: columns * Math.ceil(level.height / ROOM_SUBTILES) }, (_, i) => ({
    key: roomKey(level.x + (i % columns) * ROOM_SUBTILES, level.y + Math.floor(i / columns) * ROOM_SUBTILES),
    level: level.id,
    units: new Set<never>(),
    watchers: new Set<never>(),
  }));
}

const PLACED = { start: 0, monster: 1, object: 2, exit: 5 };

function placeMapObject(game: Game, level: Level, placed: ObjectPlacement, hero: Hero | null): void {
  const { type, id, flags, ...point } = placed;
  const at = standingAt(point);
  const unit = { guid: newGuid(game), at, room: null };
  if (type === PLACED.monster) {
    const row = game.tables.monsters[id];
    if (row) place(game, makeMonster(game, row, { champion: flags === 1, lair: at }), at);
  } else if (type === PLACED.object) {
    const row = game.tables.objects[id];
    if (row) {
      const detail = row.operate === "shrine" ? 1 : flags === 1 ? LOCKED : 0;
      const isLit = hero !== null && (isTownLevel(level.id) || knowsWaypoint(game, hero, level.id));
      const burns = row.operate === "waypoint" && isLit;
      const mode = row.selectable[OBJECT_MODE.NU] && !burns ? OBJECT_MODE.NU : OBJECT_MODE.ON;
      const object: MapObject = { kind: "object", ...unit, row, mode, detail };
      place(game, object, at);
    }
  } else if (type === PLACED.exit) {
    place(game, { kind: "exit", ...unit, level: level.id, destination: id, warpId: id }, at);
  }
}

const TAIL_OF_SEED = 0xffff;

interface MonsterTraits {
  readonly champion?: boolean;
  readonly owner?: Hero | null;
  readonly lair?: Xy | null;
}

export function makeMonster(
  game: Game,
  row: MonsterRow,
  { champion = false, owner = null, lair = null }: MonsterTraits,
): Monster {
  const scale = 1 + game.difficulty * MONSTER.perDifficulty;
  const lifeMax = Math.max(1, Math.round(row.life * scale * (champion ? MONSTER.champion.life : 1)));
  const damage = (points: number) => Math.round(points * scale * (champion ? MONSTER.champion.damage : 1));
  return {
    kind: "monster",
    guid: newGuid(game),
    at: { x: 0, y: 0 },
    room: null,
    row,
    mode: MONSTER_MODE.NU,
    direction: game.random.between(0, 7) * 8,
    life: lifeMax,
    lifeMax,
    damage: [damage(row.damage[0]), damage(row.damage[1])],
    typeFlags: champion ? MONSTER_TYPE_FLAG.champion : 0,
    nameSeed: game.random.word() & TAIL_OF_SEED,
    walk: null,
    target: null,
    busyUntil: 0,
    thinkAt: game.random.between(1, MONSTER.thinkTicks),
    fellAt: Infinity,
    owner,
    lair,
  };
}

/** Respawns a dead monster at its spawn point, once no player can see the spot. */
export function replace(game: Game, fallen: Monster): void {
  const { lair, row, typeFlags } = fallen;
  if (lair === null) return;
  later(game, MONSTER.returnTicks, () => {
    const room = game.rooms.get(roomKey(Math.floor(lair.x), Math.floor(lair.y)));
    if (room && room.watchers.size > 0) replace(game, fallen);
    else place(game, makeMonster(game, row, { champion: typeFlags !== 0, lair }), lair);
  });
}

/** The town of an act; the first act's where the world lacks it. */
export const townOf = (game: Game, act0: number): Level =>
  (game.ground.levels.get(TOWN_LEVELS[act0] ?? -1) ?? game.ground.levels.get(TOWN_LEVELS[0] as number)) as Level;

const isWaypoint = (game: Game) => (object: ObjectPlacement) =>
  object.type === PLACED.object && game.tables.objects[object.id]?.operate === "waypoint";

/** Where a hero arrives from another level: beside the exit that leads back, or else at the level's start. */
export function arrivalPoint(game: Game, level: Level, from: number | null): Xy {
  const { objects } = level.layout();
  const wayBack = objects.find(({ type, id }) => type === PLACED.exit && id === from);
  if (wayBack) return openSpot(game, wayBack, 4);
  const start = objects.find(({ type }) => type === PLACED.start) ?? objects.find(isWaypoint(game));
  return openSpot(game, start ?? { x: level.x + level.width / 2, y: level.y + level.height / 2 }, 0);
}

/** A level's index in the waypoint flags; past their end for a level without a waypoint. */
export function waypointFlag({ ground }: Game, level = -1) {
  const number = ground.levels.get(level)?.row.waypoint ?? -1;
  return { byte: number < 0 ? Number.POSITIVE_INFINITY : number >> 3, bit: 1 << (number & 7) };
}

/** From now on the level's waypoint burns for the hero, also in his next games. A town's does once he has been there. */
export function lightWaypoint(game: Game, hero: Hero, level?: number): void {
  const flags = hero.waypoints[game.difficulty] as Uint8Array;
  const { byte, bit } = waypointFlag(game, level);
  if (byte < flags.length) flags[byte] = (flags[byte] as number) | bit;
}

/** Whether the level's waypoint burns for the hero. */
export function knowsWaypoint(game: Game, hero: Hero, level: number): boolean {
  const { byte, bit } = waypointFlag(game, level);
  return ((hero.waypoints[game.difficulty]?.[byte] ?? 0) & bit) !== 0;
}

/** Beside the level's waypoint. */
export function waypointOf(game: Game, level: Level): Xy {
  const fire = level.layout().objects.find(isWaypoint(game));
  return fire ? openSpot(game, fire, 3) : arrivalPoint(game, level, null);
}

export const openSpot = (game: Game, near: Xy, apart: number): Xy => nearestSpot(game.ground, near, apart);

/** In subtiles: far enough for two figures to be told apart and clicked. */
const SPACING = 3;
const isClearOf = (others: readonly Unit[]) => (spot: Xy) =>
  others.every(({ at }) => Math.hypot(at.x - spot.x, at.y - spot.y) >= SPACING);

/** An open spot that is also clear of the other heroes, and of their hirelings and portals. */
export function spotBesideHeroes({ ground, heroes }: Game, near: Xy, apart: number, arriving?: Hero): Xy {
  const others = [...heroes].filter((hero) => hero !== arriving);
  const hirelings = others.flatMap(({ hireling }) => hireling?.unit ?? []);
  const portals = others.flatMap(({ portal }) => portal?.ends ?? []);
  return nearestSpot(ground, near, apart, isClearOf([...others, ...hirelings, ...portals]));
}

/** How much ground a figure or a portal's ring covers on the screen, in subtiles: to each side, and up and down. */
const SIGHT = { aside: 5, along: 12 };
/** In subtiles. What appears further away may be outside the screen. */
const NEARBY = 10;

const isFoe = (unit: Unit) => unit.kind === "monster" && unit.row.killable && unit.owner === null;

/**
 * Finds a place for a portal or a hireling where it hides nothing that can be clicked, and isn't hidden. Monsters don't
 * count, as they come and go. Where too much lies around, hiding some of it is better than being far away.
 */
export function spotInSight(game: Game, near: Xy, apart: number): Xy {
  const staying = [...game.units.values()].filter((unit) => !isFoe(unit));
  const taken = [near, ...staying.map(({ at }) => at)];
  const spot = nearestSpot(game.ground, near, apart, (spot) =>
    taken.every((at) => {
      const [dx, dy] = [at.x - spot.x, at.y - spot.y];
      return Math.abs(dx - dy) >= SIGHT.aside || Math.abs(dx + dy) >= SIGHT.along;
    }),
  );
  return chebyshev(spot, near) <= NEARBY ? spot : spotBesideHeroes(game, near, apart);
}

export const inTown = ({ room }: Hero | Monster): boolean => room !== null && isTownLevel(room.level);
