/** Moves units along their paths on the client, and sets the matching animations. */

import { STAT } from "../../site/engine/packets/server-packets.ts";
import { isTownLevel } from "../../site/engine/towns.ts";
import { isDeadMonsterMode, isDeadPlayerMode, MONSTER_MODE, PLAYER_MODE } from "../../site/engine/values.ts";
import { chebyshev } from "../../site/lib/numbers.ts";
import type { Xy } from "../../site/lib/scene.ts";
import { standingAt } from "../map/pathfinding.ts";
import { setOut, type Walk, walkOn } from "../map/walking.ts";
import { canRun, heroPace } from "../rules/house-rules.ts";
import { hasRunOut, started } from "./animation-clocks.ts";
import { type ClientState, levelOf, type Monster, type Player } from "./state.ts";

type Mover = Player | Monster;

export const inTown = (client: ClientState, at: Xy) => isTownLevel(levelOf(client, at)?.id ?? 0);

export const standingMode = (client: ClientState, unit: Mover): number => {
  if (unit.kind === "monster") return MONSTER_MODE.NU;
  return inTown(client, unit.at) ? PLAYER_MODE.TN : PLAYER_MODE.NU;
};

export const runsNow = ({ isSetToRun, stats }: ClientState, hero: Player): boolean =>
  isSetToRun && canRun(hero, stats.get(STAT.stamina) ?? 0);

function walkingMode(client: ClientState, unit: Mover): number {
  if (unit.kind === "monster") return unit.runs ? MONSTER_MODE.RN : MONSTER_MODE.WL;
  if (unit.runs) return PLAYER_MODE.RN;
  return inTown(client, unit.at) ? PLAYER_MODE.TW : PLAYER_MODE.WL;
}

/** A set of modes as a bit mask, because it is tested for every unit on every tick. */
const modes = (...members: readonly number[]) => members.reduce((bits, mode) => bits | (1 << mode), 0);
const holds = (bits: number, mode: number) => ((bits >> mode) & 1) === 1;

/** Modes whose animation loops. */
const PLAYER_LASTING = modes(PLAYER_MODE.NU, PLAYER_MODE.TN, PLAYER_MODE.WL, PLAYER_MODE.TW, PLAYER_MODE.RN);
const MONSTER_LASTING = modes(MONSTER_MODE.NU, MONSTER_MODE.WL, MONSTER_MODE.RN);
/** Modes that end with the walk. */
const PLAYER_WALKING = modes(PLAYER_MODE.WL, PLAYER_MODE.TW, PLAYER_MODE.RN);
const MONSTER_WALKING = modes(MONSTER_MODE.WL, MONSTER_MODE.RN);
/** Flinching and blocking. A player does so only while he stands idle: a blow never interrupts what he does. */
const PLAYER_STRUCK = modes(PLAYER_MODE.GH, PLAYER_MODE.BL);

const lasts = ({ kind }: Mover, mode: number) => holds(kind === "player" ? PLAYER_LASTING : MONSTER_LASTING, mode);
const walks = ({ kind, mode }: Mover) => holds(kind === "player" ? PLAYER_WALKING : MONSTER_WALKING, mode);
/** Dying or dead, which only the server ends. */
export const isDown = ({ kind, mode }: Mover): boolean =>
  kind === "player" ? isDeadPlayerMode(mode) : isDeadMonsterMode(mode);

/** Starts a mode's animation; a looping mode that is already running continues. */
export function setMode(client: ClientState, unit: Mover, mode: number): void {
  const loops = lasts(unit, mode);
  if (unit.mode === mode && loops) return;
  if (unit.kind === "player" && holds(PLAYER_STRUCK, mode) && unit.mode !== standingMode(client, unit)) return;
  unit.mode = mode;
  startClock(client, unit);
}

function startClock(client: ClientState, unit: Mover): void {
  const { playerPace, monsterPace } = client.staticData;
  const pace = (unit.kind === "player" ? playerPace : monsterPace)(unit.classId, unit.mode);
  const loops = lasts(unit, unit.mode);
  const { clock } = unit;
  // Walking in a town is a mode of its own that looks the same, so the animation goes on through the gate.
  const goesOn = loops && clock.loops && clock.length === pace.length && clock.step === pace.step;
  unit.clock = started(pace, goesOn ? clock.since : client.tick, loops);
}

const FACINGS = 64;
/** How many facings a subtile spans from corner to corner, seen from one subtile away. */
const SUBTILE_WIDE = 15;
/** The most facings by which a walking unit may look away from where it goes. */
const MOST_ASIDE = 4;

/**
 * Keeps a unit's facing if its new walk leads almost the same way. A unit that follows a pointer or another unit gets
 * new walks all the time, each to the middle of a subtile, now left and now right of the true goal, and would sway.
 */
function withoutSwaying(unit: Mover, way: Walk): Walk {
  const [next] = way.corners;
  if (!unit.walk || !next) return way;
  const turn = (way.direction - unit.direction) & (FACINGS - 1);
  const wide = SUBTILE_WIDE / Math.hypot(next.x - unit.at.x, next.y - unit.at.y);
  const sways = Math.min(turn, FACINGS - turn) <= Math.min(wide, MOST_ASIDE);
  return sways ? { ...way, direction: unit.direction } : way;
}

/** Starts a unit's walk, or makes it stand when there is none. */
export function walk(client: ClientState, unit: Mover, way: Walk | null): void {
  unit.walk = way && withoutSwaying(unit, way);
  setMode(client, unit, way ? walkingMode(client, unit) : standingMode(client, unit));
}

/** How far a unit may be from its server position before it is snapped there. */
const DRIFT = 4;
/** How far from its server position a unit may stand. Stepping back to it would show, most of all during an attack. */
export const REST = 2;

const isNear = (a: Xy, b: Xy) => chebyshev(a, b) <= DRIFT;

/** Follows a move sent by the server: from the unit's displayed position to the server's goal. */
export function follow(client: ClientState, unit: Mover, from: Xy, to: Xy): void {
  if (!isNear(unit.at, standingAt(from))) unit.at = standingAt(from);
  walk(client, unit, setOut(client.staticData.ground, unit.at, to, speedOf(client, unit)));
}

/** In subtiles a second. */
const speedOf = (client: ClientState, unit: Mover): number =>
  unit.kind === "player" || unit.runs
    ? heroPace(unit.runs)
    : (client.staticData.tables.monsters[unit.classId]?.speed ?? 0);

/**
 * Stops a unit where it is shown if that is near enough to its server position; else it walks there. An attack that it
 * has begun goes on.
 */
export function halt(client: ClientState, unit: Mover, at: Xy): void {
  const away = chebyshev(unit.at, standingAt(at));
  if (away > DRIFT) unit.at = standingAt(at);
  unit.walk = away > REST ? setOut(client.staticData.ground, unit.at, at, speedOf(client, unit)) : null;
}

/** Teleports a unit. */
export function putAt(client: ClientState, unit: Mover, at: Xy): void {
  unit.at = standingAt(at);
  walk(client, unit, null);
}

export function moveUnit(client: ClientState, unit: Mover): void {
  // The animation's layout hadn't been read yet when the mode began.
  if (unit.clock.length === 0) startClock(client, unit);
  if (unit.walk) {
    if (lasts(unit, unit.mode)) {
      unit.direction = unit.walk.direction;
      setMode(client, unit, walkingMode(client, unit));
    }
    // A unit that arrives changes to standing only on the next tick, as another walk may begin before.
    const next = walkOn(unit.at, unit.walk);
    unit.at = next.at;
    unit.walk = next.walk;
  } else if (walks(unit)) setMode(client, unit, standingMode(client, unit));
  if (lasts(unit, unit.mode) || isDown(unit) || !hasRunOut(unit.clock, client.tick)) return;
  setMode(client, unit, standingMode(client, unit));
}
