/** Where to aim one leg of a long walk. All points are subtiles. */
import { chebyshev } from "../../lib/numbers.ts";
import type { Xy } from "../../lib/scene.ts";

export type IsWalkable = (x: number, y: number) => boolean;

/** The game refuses a move to anything farther away. */
const MOVE_REACH = 50;
const WALK_FAN = 16;
const WALK_RANGES = [45, 30, 18, 10] as const;
const LEAST_RADIUS = 4;

/** Returns walkable points all around the player that are closer to the goal than he is, the closest first. */
export function fanTowards(goal: Xy, isWalkable: IsWalkable, player: Xy): Xy[] {
  const distance = chebyshev(player, goal);
  const radii = WALK_RANGES.map((range) => Math.min(range, Math.max(LEAST_RADIUS, distance)));
  return Array.from({ length: WALK_FAN }, (_, i) => (i / WALK_FAN) * 2 * Math.PI)
    .flatMap((angle) =>
      radii.map((radius) => ({
        x: Math.round(player.x + Math.cos(angle) * radius),
        y: Math.round(player.y + Math.sin(angle) * radius),
      })),
    )
    .filter((point) => chebyshev(point, goal) < distance && isWalkable(point.x, point.y))
    .sort((a, b) => chebyshev(a, goal) - chebyshev(b, goal));
}

function* ringAround({ x, y }: Xy, radius: number): Generator<Xy> {
  for (let dx = -radius; dx <= radius; dx++) {
    for (let dy = -radius; dy <= radius; dy++) {
      if (Math.max(Math.abs(dx), Math.abs(dy)) === radius) yield { x: x + dx, y: y + dy };
    }
  }
}

/** Searches the rings around the goal from the inside out. In a ring, the point nearest to the player wins. */
export function nearestStandableNear(goal: Xy, reach: number, isWalkable: IsWalkable, player: Xy): Xy | null {
  for (let radius = 1; radius <= Math.max(1, reach); radius++) {
    const [nearest] = [...ringAround(goal, radius)]
      .filter((point) => chebyshev(point, player) <= MOVE_REACH && isWalkable(point.x, point.y))
      .sort((a, b) => chebyshev(a, player) - chebyshev(b, player));
    if (nearest) return nearest;
  }
  return null;
}
