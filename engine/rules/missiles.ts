/** Missile flight, shared by the server (which decides hits) and the client (which shows it). */

import { TICKS_PER_SECOND } from "../../site/lib/game-tick.ts";
import type { Xy } from "../../site/lib/scene.ts";
import type { MissileRow } from "./tables.ts";

/** How near a missile must come to strike. */
export const MISSILE_WIDTH = 1.2;

/** A missile's movement per tick toward a point; null when it is already there. */
export function missileStep({ speed }: MissileRow, from: Xy, to: Xy): Xy | null {
  const way = Math.hypot(to.x - from.x, to.y - from.y);
  const share = speed / TICKS_PER_SECOND / way;
  return way === 0 ? null : { x: (to.x - from.x) * share, y: (to.y - from.y) * share };
}
