/** Moves a unit along a path. Server and client share this code, so they take the same steps. */
import { facingOf } from "../../site/engine/values.ts";
import { TICKS_PER_SECOND } from "../../site/lib/game-tick.ts";
import { chebyshev } from "../../site/lib/numbers.ts";
import type { Xy } from "../../site/lib/scene.ts";
import type { Ground } from "./ground.ts";
import { ANY_WAY, findPath, isClear, standingAt, subtileOf } from "./pathfinding.ts";

export interface Walk {
  /** The corners still ahead, each in the middle of its subtile. */
  readonly corners: readonly Xy[];
  /** Subtiles per tick. */
  readonly pace: number;
  /** Direction toward the first corner. */
  readonly direction: number;
}

const toward = (from: Xy, to: Xy) => facingOf(to.x - from.x, to.y - from.y);

/** Starts a walk from a point along these corners. */
const wayOver = (from: Xy, corners: readonly Xy[], pace: number): Walk => ({
  corners,
  pace,
  direction: toward(from, corners[0] as Xy),
});

/** Starts a walk to a subtile; returns null when the unit is already as near as it can get. */
export function setOut(ground: Ground, from: Xy, to: Xy, subtilesASecond: number, worth?: number): Walk | null {
  const corners = findPath(ground, from, to, worth);
  return corners.length === 0 ? null : wayOver(from, corners, subtilesASecond / TICKS_PER_SECOND);
}

export const atPace = (walk: Walk, subtilesASecond: number): Walk => ({
  ...walk,
  pace: subtilesASecond / TICKS_PER_SECOND,
});

/** Turns a unit toward a point, unless it stands right there. */
export function face(unit: { readonly at: Xy; direction: number }, target: Xy): void {
  if (chebyshev(unit.at, target) > 0.1) unit.direction = toward(unit.at, target);
}

/** Advances a walk by one tick; the walk is null once it is over. Runs for every visible unit on every tick. */
export function walkOn(at: Xy, walk: Walk): { readonly at: Xy; readonly walk: Walk | null } {
  const { corners, pace } = walk;
  let { x, y } = at;
  let left = pace;
  for (let i = 0; i < corners.length; i++) {
    const corner = corners[i] as Xy;
    const dx = corner.x - x;
    const dy = corner.y - y;
    const distance = Math.sqrt(dx * dx + dy * dy);
    if (distance > left) {
      const reached = { x: x + (dx * left) / distance, y: y + (dy * left) / distance };
      return { at: reached, walk: i === 0 ? walk : wayOver(reached, corners.slice(i), pace) };
    }
    left -= distance;
    ({ x, y } = corner);
  }
  return { at: { x, y }, walk: null };
}

/** Starts a walk toward a unit that ends as soon as the unit is within reach. */
export function approach(ground: Ground, from: Xy, target: Xy, reach: number, subtilesASecond: number): Walk | null {
  const walk = setOut(ground, from, target, subtilesASecond, ANY_WAY);
  const goal = subtileOf(target);
  const inReach = ({ x, y }: Xy) => Math.max(Math.abs(x - goal.x), Math.abs(y - goal.y)) <= reach;
  if (walk === null || inReach(subtileOf(from))) return null;
  let here = from;
  for (const [passed, corner] of walk.corners.entries()) {
    const steps = Math.ceil(chebyshev(corner, here));
    for (let i = 1; i <= steps; i++) {
      const part = i / steps;
      const spot = standingAt({ x: here.x + (corner.x - here.x) * part, y: here.y + (corner.y - here.y) * part });
      if (inReach(subtileOf(spot)) && isClear(ground, here, spot)) {
        return { ...walk, corners: [...walk.corners.slice(0, passed), spot] };
      }
    }
    here = corner;
  }
  return walk;
}
