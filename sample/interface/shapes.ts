/** Flat shapes for carving, each a function that returns how far inside it a point lies. */
import { nearestOnLine } from "../art/carving.ts";
import type { Box } from "./slab.ts";

export interface Shape {
  /** Pixels to the edge: above 0 inside, below 0 outside. */
  readonly within: (x: number, y: number) => number;
  readonly around: Box;
}

/** A rectangle; `cut` takes off its corners. */
export function box(left: number, top: number, width: number, height: number, cut = 0): Shape {
  return {
    around: [left, top, width, height],
    within(x, y) {
      const across = Math.min(x - left, left + width - x);
      const down = Math.min(y - top, top + height - y);
      return Math.min(across, down, (across + down - cut) * Math.SQRT1_2);
    },
  };
}

/** A straight band. */
export function band(x1: number, y1: number, x2: number, y2: number, half: number): Shape {
  const [dx, dy] = [x2 - x1, y2 - y1];
  return {
    around: [Math.min(x1, x2) - half, Math.min(y1, y2) - half, Math.abs(dx) + 2 * half, Math.abs(dy) + 2 * half],
    within(x, y) {
      const t = nearestOnLine(x - x1, y - y1, dx, dy);
      return half - Math.hypot(x - x1 - dx * t, y - y1 - dy * t);
    },
  };
}

export const octagon = (x0: number, y0: number, half: number): Shape =>
  box(x0 - half, y0 - half, 2 * half, 2 * half, (2 - Math.SQRT2) * half);
