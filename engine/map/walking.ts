/** A unit on its way: server and client state move it by the same steps. */

import type { Ground } from "./ground.ts";
import { findPath, type Point } from "./paths.ts";

export const TICKS_A_SECOND = 25;

/** A point in the middle of a subtile, where units stand. */
export const standingAt = ({ x, y }: Point): Point => ({ x: Math.floor(x) + 0.5, y: Math.floor(y) + 0.5 });
export const subtileOf = ({ x, y }: Point): Point => ({ x: Math.floor(x), y: Math.floor(y) });

export interface Walk {
  /** The corners still ahead, each in the middle of its subtile. */
  readonly corners: readonly Point[];
  /** Subtiles a tick. */
  readonly pace: number;
}

/** The way from where a unit stands to a subtile; null when it stands as near as it can get. */
export function setOut(ground: Ground, from: Point, to: Point, subtilesASecond: number): Walk | null {
  const corners = findPath(ground, subtileOf(from), subtileOf(to)).map(standingAt);
  return corners.length === 0 ? null : { corners, pace: subtilesASecond / TICKS_A_SECOND };
}

/** One tick further; the walk is null once it is over. */
export function walkOn(at: Point, walk: Walk): { readonly at: Point; readonly walk: Walk | null } {
  let { x, y } = at;
  let left = walk.pace;
  for (let i = 0; i < walk.corners.length; i++) {
    const corner = walk.corners[i] as Point;
    const distance = Math.hypot(corner.x - x, corner.y - y);
    if (distance > left) {
      x += ((corner.x - x) * left) / distance;
      y += ((corner.y - y) * left) / distance;
      return { at: { x, y }, walk: i === 0 ? walk : { ...walk, corners: walk.corners.slice(i) } };
    }
    left -= distance;
    ({ x, y } = corner);
  }
  return { at: { x, y }, walk: null };
}

/** The way up to a unit, which ends as soon as it is within reach. */
export function approach(
  ground: Ground,
  from: Point,
  target: Point,
  reach: number,
  subtilesASecond: number,
): Walk | null {
  const walk = setOut(ground, from, target, subtilesASecond);
  const goal = subtileOf(target);
  const inReach = ({ x, y }: Point) => Math.max(Math.abs(x - goal.x), Math.abs(y - goal.y)) <= reach;
  let here = subtileOf(from);
  if (walk === null || inReach(here)) return null;
  const corners: Point[] = [];
  for (const corner of walk.corners) {
    const end = subtileOf(corner);
    const steps = Math.max(Math.abs(end.x - here.x), Math.abs(end.y - here.y));
    for (let i = 1; i <= steps; i++) {
      const spot = {
        x: Math.round(here.x + ((end.x - here.x) * i) / steps),
        y: Math.round(here.y + ((end.y - here.y) * i) / steps),
      };
      if (inReach(spot) && !ground.isBlocked(spot.x, spot.y))
        return { ...walk, corners: [...corners, standingAt(spot)] };
    }
    corners.push(corner);
    here = end;
  }
  return walk;
}
