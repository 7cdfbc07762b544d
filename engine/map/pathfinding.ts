/**
 * Pathfinding. Server and client each compute a unit's path from the same start and goal without comparing results,
 * so a path must depend on the collision map alone.
 */

import type { Xy } from "../../site/lib/scene.ts";
import type { Ground } from "./ground.ts";

/** How many subtiles a search visits before it settles for the one nearest the goal. */
const MOST_SEARCHED = 4500;
/** A search never leaves this square around its start. */
const SEARCH_RADIUS = 64;
const SIDE = 2 * SEARCH_RADIUS;

/** How long a way each step nearer to a blocked goal is worth: nobody runs around a whole house for one. */
const WORTH_A_STEP = 5;
/** For who must get there, whatever the way. */
export const ANY_WAY = 1e6;

const STEPS = [
  { dx: 1, dy: 0, length: 10 },
  { dx: 0, dy: 1, length: 10 },
  { dx: -1, dy: 0, length: 10 },
  { dx: 0, dy: -1, length: 10 },
  { dx: 1, dy: 1, length: 14 },
  { dx: -1, dy: 1, length: 14 },
  { dx: -1, dy: -1, length: 14 },
  { dx: 1, dy: -1, length: 14 },
] as const;

const cost = new Uint32Array(SIDE * SIDE);
const cameFrom = new Uint8Array(SIDE * SIDE);
/** Marks the cells that the current search has written, so that none need clearing. */
const searchOf = new Uint32Array(SIDE * SIDE);
let searches = 0;

/** A point in the middle of a subtile, where units stand. */
export const standingAt = ({ x, y }: Xy): Xy => ({ x: Math.floor(x) + 0.5, y: Math.floor(y) + 0.5 });
export const subtileOf = ({ x, y }: Xy): Xy => ({ x: Math.floor(x), y: Math.floor(y) });

/** A line that crosses a column and a row within this distance passes through the corner between them. */
const SAME_PLACE = 1e-9;

/** Whether one can walk straight from one point to another: no subtile that the line touches is blocked. */
export function isClear(ground: Ground, from: Xy, to: Xy): boolean {
  let { x, y } = subtileOf(from);
  const end = subtileOf(to);
  const [columns, rows] = [Math.abs(to.x - from.x), Math.abs(to.y - from.y)];
  const [dx, dy] = [Math.sign(to.x - from.x), Math.sign(to.y - from.y)];
  /** How far along the line the next column and the next row begin, as fractions of its length. */
  let nextColumn = (dx > 0 ? x + 1 - from.x : from.x - x) / columns;
  let nextRow = (dy > 0 ? y + 1 - from.y : from.y - y) / rows;
  while (x !== end.x || y !== end.y) {
    const crosses = x !== end.x && (y === end.y || nextColumn < nextRow + SAME_PLACE);
    const descends = y !== end.y && (x === end.x || nextRow < nextColumn + SAME_PLACE);
    // Two blocked subtiles that touch at a corner can't be passed between.
    if (crosses && descends && (ground.isBlocked(x + dx, y) || ground.isBlocked(x, y + dy))) return false;
    if (crosses) [x, nextColumn] = [x + dx, nextColumn + 1 / columns];
    if (descends) [y, nextRow] = [y + dy, nextRow + 1 / rows];
    if (ground.isBlocked(x, y)) return false;
  }
  return true;
}

const FARTHEST_SPOT = 40;

/**
 * The centre of the nearest walkable, unoccupied subtile at a minimum distance from a point. It is never behind a
 * wall, unless the point itself is blocked, as that of a solid map object is.
 */
export function nearestSpot(ground: Ground, from: Xy, apart: number, isFree: (spot: Xy) => boolean = () => true): Xy {
  const { x, y } = subtileOf(from);
  const isInside = ground.isBlocked(x, y);
  const here = standingAt(from);
  for (let radius = apart; radius < FARTHEST_SPOT; radius++) {
    for (let dx = radius; dx >= -radius; dx--) {
      for (let dy = radius; dy >= -radius; dy--) {
        if (Math.max(Math.abs(dx), Math.abs(dy)) !== radius || ground.isBlocked(x + dx, y + dy)) continue;
        const spot = { x: here.x + dx, y: here.y + dy };
        if (isFree(spot) && (isInside || isClear(ground, here, spot))) return spot;
      }
    }
  }
  return here;
}

/**
 * Returns the corners of a path to a subtile, each at a subtile's centre. If the goal is unreachable the path ends as
 * near to it as possible, but a blocked one is worth no long way. It is empty when the unit can't get any nearer.
 */
export function findPath(ground: Ground, from: Xy, to: Xy, worth?: number): readonly Xy[] {
  const [start, goal] = [subtileOf(from), subtileOf(to)];
  if (start.x === goal.x && start.y === goal.y) return [];
  if (isClear(ground, from, standingAt(goal))) return [standingAt(goal)];
  const usualWorth = ground.isBlocked(goal.x, goal.y) ? WORTH_A_STEP : ANY_WAY;
  return withoutDetours(ground, from, search(ground, start, goal, worth ?? usualWorth).map(standingAt));
}

/**
 * Every subtile from the start to the goal, or to the best one near it. The loops unpack no arrays: a click runs them
 * within a frame, before the compiler has optimised that away.
 */
function search(ground: Ground, from: Xy, to: Xy, worth: number): Xy[] {
  searches++;
  const [left, top] = [from.x - SEARCH_RADIUS, from.y - SEARCH_RADIUS];
  const farOff = (x: number, y: number) => {
    const dx = Math.abs(x - to.x);
    const dy = Math.abs(y - to.y);
    return 10 * Math.max(dx, dy) + 4 * Math.min(dx, dy);
  };
  const open = createQueue();
  const start = SEARCH_RADIUS * SIDE + SEARCH_RADIUS;
  cost[start] = 0;
  searchOf[start] = searches;
  open.push(start, farOff(from.x, from.y));
  let best = start;
  let leastEffort = worth * farOff(from.x, from.y);
  let isThere = false;
  /** How far from its goal the best way ends: nobody gets nearer to a blocked one than beside it. */
  const nearest = ground.isBlocked(to.x, to.y) ? 10 : 0;

  for (let looked = 0; looked < MOST_SEARCHED && !isThere; looked++) {
    const cell = open.pop();
    if (cell === undefined) break;
    const column = cell % SIDE;
    const row = Math.floor(cell / SIDE);
    for (let step = 0; step < STEPS.length; step++) {
      const { dx, dy, length } = STEPS[step]!;
      const x = left + column + dx;
      const y = top + row + dy;
      if (column + dx < 0 || column + dx >= SIDE || row + dy < 0 || row + dy >= SIDE) continue;
      if (ground.isBlocked(x, y)) continue;
      if (length > 10 && (ground.isBlocked(x - dx, y) || ground.isBlocked(x, y - dy))) continue;
      const next = cell + dy * SIDE + dx;
      const total = (cost[cell] as number) + length;
      if (searchOf[next] === searches && total >= (cost[next] as number)) continue;
      // Whatever lies beyond is too far to be worth it.
      if (total + worth * nearest >= leastEffort) continue;
      searchOf[next] = searches;
      cost[next] = total;
      cameFrom[next] = step;
      const distance = farOff(x, y);
      const effort = total + worth * distance;
      if (distance === 0 || effort < leastEffort) [best, leastEffort] = [next, effort];
      isThere ||= distance === 0;
      open.push(next, total + distance);
    }
  }

  const way: Xy[] = [];
  for (let cell = best; cell !== start; ) {
    way.push({ x: left + (cell % SIDE), y: top + Math.floor(cell / SIDE) });
    const { dx, dy } = STEPS[cameFrom[cell]!]!;
    cell -= dy * SIDE + dx;
  }
  return way.reverse();
}

/** Smooths a path: each corner kept is the last point in a straight line from the previous one. */
function withoutDetours(ground: Ground, from: Xy, way: readonly Xy[]): Xy[] {
  const corners: Xy[] = [];
  let here = from;
  for (let i = 0; i < way.length; i++) {
    const next = way[i + 1];
    if (next !== undefined && isClear(ground, here, next)) continue;
    here = way[i] as Xy;
    corners.push(here);
  }
  return corners;
}

/** A priority queue of cells, lowest rank first: a binary heap. */
function createQueue() {
  const cells: number[] = [];
  const ranks: number[] = [];
  const put = (at: number, cell: number, rank: number) => {
    cells[at] = cell;
    ranks[at] = rank;
  };
  return {
    push(cell: number, rank: number) {
      let at = cells.length;
      for (let parent = (at - 1) >> 1; at > 0 && ranks[parent]! > rank; parent = (at - 1) >> 1) {
        put(at, cells[parent]!, ranks[parent]!);
        at = parent;
      }
      put(at, cell, rank);
    },
    pop(): number | undefined {
      const first = cells[0];
      const cell = cells.pop();
      const rank = ranks.pop();
      if (cells.length === 0 || cell === undefined || rank === undefined) return first;
      let at = 0;
      for (let child = 1; child < cells.length; child = 2 * at + 1) {
        if (child + 1 < cells.length && ranks[child + 1]! < ranks[child]!) child++;
        if (ranks[child]! >= rank) break;
        put(at, cells[child]!, ranks[child]!);
        at = child;
      }
      put(at, cell, rank);
      return first;
    },
  };
}
