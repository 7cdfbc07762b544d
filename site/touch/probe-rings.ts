/** The search around a finger that has missed. */
import type { Point } from "../lib/scene.ts";

export interface Rings {
  /** The radius of the outermost ring; the others are evenly spaced inside it. */
  readonly reach: number;
  readonly rings: number;
  readonly spokes: number;
}

/** Returns the first point that passes the test: nearest ring first, each clockwise from the finger's right. */
export function probeRings(
  x: number,
  y: number,
  on: (x: number, y: number) => unknown,
  { reach, rings, spokes }: Rings,
): Point | null {
  for (let ring = 1; ring <= rings; ring++) {
    const radius = (reach * ring) / rings;
    for (let spoke = 0; spoke < spokes; spoke++) {
      const angle = (2 * Math.PI * spoke) / spokes;
      const point: Point = [x + radius * Math.cos(angle), y + radius * Math.sin(angle)];
      if (on(...point)) return point;
    }
  }
  return null;
}
