/** How missiles fly: the server reckons whom they strike, and the client where they are seen. */

import { TICKS_PER_SECOND } from "../../site/lib/game-tick.ts";
import type { Point } from "../map/paths.ts";
import type { MissileRow } from "./tables.ts";

/** How near a missile must come to strike. */
export const MISSILE_WIDTH = 1.2;

/** What one tick adds to its place on the way to a point; null when it is there already. */
export function missileStep({ speed }: MissileRow, from: Point, to: Point): Point | null {
  const way = Math.hypot(to.x - from.x, to.y - from.y);
  const share = speed / TICKS_PER_SECOND / way;
  return way === 0 ? null : { x: (to.x - from.x) * share, y: (to.y - from.y) * share };
}
