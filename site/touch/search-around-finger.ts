/** The search around a finger that has missed. */
import type { Point } from "../lib/scene.ts";

export interface Rings {
  /** The radius of the outermost ring; the others are evenly spaced inside it. */
  readonly reach: number;
  readonly rings: number;
  readonly spokes: number;
}

/** In how many steps a ring's hits are compared: to a sixteenth of the way from the ring before. */
const HALVINGS = 4;

/** Returns a point that passes the test, in the direction in which the way to such a point is the shortest. */
export function probeRings(
  x: number,
  y: number,
  on: (x: number, y: number) => unknown,
  { reach, rings, spokes }: Rings,
): Point | null {
  const pointAt = (spoke: number, radius: number): Point => {
    const angle = (2 * Math.PI * spoke) / spokes;
    return [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
  };
  for (let ring = 1; ring <= rings; ring++) {
    const [missed, radius] = [(reach * (ring - 1)) / rings, (reach * ring) / rings];
    const distanceOf = (spoke: number) => {
      let [near, far] = [missed, radius];
      for (let i = 0; i < HALVINGS; i++) {
        const middle = (near + far) / 2;
        if (on(...pointAt(spoke, middle))) far = middle;
        else near = middle;
      }
      return far;
    };
    const hits = Array.from({ length: spokes }, (_, spoke) => spoke).filter((spoke) => on(...pointAt(spoke, radius)));
    const [nearest] = hits.map((spoke) => [spoke, distanceOf(spoke)] as const).sort(([, a], [, b]) => a - b);
    if (nearest) return pointAt(nearest[0], radius);
  }
  return null;
}
