/** Heights of carved stone at one place: broken rock, masonry, and the round limbs that statues are made of. */
import { clamped, smooth } from "./easing.ts";

/** The greater of two heights, with a soft seam of this width between them. */
const merged = (a: number, b: number, seam: number): number => {
  const t = clamped(0.5 + (a - b) / (2 * seam));
  return b + (a - b) * t + seam * t * (1 - t);
};

/** Distance to the edge of a rectangle: above 0 inside. */
export const within = (x: number, y: number, left: number, top: number, right: number, bottom: number) =>
  Math.min(x - left, right - x, y - top, bottom - y);

/** Rock that broke along its layers: flat faces with sharp edges, about 180 pixels deep in all. */
export function ledges(rock: (x: number, y: number) => number, u: number, v: number): number {
  const slope = rock(u / 900 + v / 2600, v / 1100) * 7 + rock(u / 330, v / 420 + 0.3) * 1.6;
  const large = Math.floor(slope) + smooth(0.5, 1, slope - Math.floor(slope));
  const chips = rock(u / 240 + 0.5, v / 300) * 9;
  return large * 26 + (Math.floor(chips) + smooth(0.55, 1, chips - Math.floor(chips))) * 5;
}

/** Courses of blocks of this size, no two of the same height. */
export function masonry(
  rock: (x: number, y: number) => number,
  u: number,
  v: number,
  width: number,
  height: number,
): number {
  const row = Math.floor(v / height);
  const shifted = u + (row % 2) * (width / 2) + 7;
  const block = Math.floor(shifted / width);
  const joint = Math.min(v - row * height, shifted - block * width);
  return -2.6 * smooth(2.6, 0.5, joint) + (rock(row * 0.37, block * 0.21) - 0.5) * 7;
}

/** Where on a line from the origin to (dx, dy) a point comes nearest to it: 0 at its beginning, 1 at its end. */
export const nearestOnLine = (x: number, y: number, dx: number, dy: number): number =>
  clamped((x * dx + y * dy) / (dx * dx + dy * dy || 1));

/** A limb of a statue: a round bar between two points, each with its radius and its height above the wall. */
export type Limb = readonly [
  x1: number,
  y1: number,
  r1: number,
  z1: number,
  x2: number,
  y2: number,
  r2: number,
  z2: number,
];

/** The height outside a carved shape: far below everything else. */
export const BESIDE = -1000;
export const isOn = (height: number): boolean => height > BESIDE / 2;

/** The height of a limb over a point, or `BESIDE` it. `flat` presses it against the wall. */
export function limbHeight(limb: Limb, x: number, y: number, flat = 0.8): number {
  const [x1, y1, r1, z1, x2, y2, r2, z2] = limb;
  const dx = x2 - x1;
  const dy = y2 - y1;
  const along = nearestOnLine(x - x1, y - y1, dx, dy);
  const radius = r1 + (r2 - r1) * along;
  const off = (x - x1 - dx * along) ** 2 + (y - y1 - dy * along) ** 2;
  if (off >= radius * radius) return BESIDE;
  return z1 + (z2 - z1) * along + Math.sqrt(radius * radius - off) * flat;
}

export interface StatuePart {
  readonly limb: Limb;
  readonly flat?: number;
  /** The row at which it is cut off; nothing of it stands above. */
  readonly from?: number;
}

/** The height of limbs that grow together where they meet, or `BESIDE` all of them. */
export function statueHeight(parts: readonly StatuePart[], x: number, y: number): number {
  let high = BESIDE;
  for (const { limb, flat, from = Number.NEGATIVE_INFINITY } of parts) {
    const part = y < from ? BESIDE : limbHeight(limb, x, y, flat);
    if (isOn(part)) high = isOn(high) ? merged(high, part, 1) : part;
  }
  return high;
}
