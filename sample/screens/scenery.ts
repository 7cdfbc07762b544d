/** Carved stone at the size of a screen: heights in frame pixels, moonlight with its shadows, and round shapes. */
import { createCanvas } from "@napi-rs/canvas";
import { random } from "../art/noise.ts";
import { fromCanvas, glow, type Painting, painting, toCanvas } from "../art/painting.ts";
import { type Heights, softened } from "../art/relief.ts";
import type { Ground } from "./backdrop.ts";

export const smooth = (from: number, to: number, value: number): number => {
  const t = Math.max(0, Math.min(1, (value - from) / (to - from)));
  return t * t * (3 - 2 * t);
};

/** The greater of two heights, with a soft seam of this width between them. */
export const merged = (a: number, b: number, seam: number): number => {
  const t = Math.max(0, Math.min(1, 0.5 + (a - b) / (2 * seam)));
  return b + (a - b) * t + seam * t * (1 - t);
};

export function groundHeights(ground: Ground, rule: (u: number, v: number) => number): Heights {
  const { width, height } = ground;
  const at = new Float32Array(width * height);
  for (let row = 0, i = 0; row < height; row++) {
    const v = ground.down(row);
    for (let column = 0; column < width; column++, i++) at[i] = rule(ground.across(column), v);
  }
  return { width, height, at };
}

/** What light does at one pixel of a relief. */
export interface Spot {
  /** The surface's direction: right, down, towards the viewer. */
  x: number;
  y: number;
  z: number;
  /** Height above the wall, in frame pixels. */
  high: number;
  /** Moonlight that arrives, from 0 to 1. */
  moon: number;
  /** How open the place is: 1 free, 0 deep in a hollow. */
  open: number;
}

/** Visits every pixel of a relief with its light. The moon stands at the upper left, `steep` above the wall. */
export function eachSpot(
  map: Heights,
  ground: Ground,
  steep: number,
  visit: (spot: Spot, u: number, v: number, pixel: number) => void,
): void {
  const { width, height, at } = map;
  const { scale } = ground;
  const near = softened(map, Math.round(5 * scale)).at;
  const far = softened(map, Math.round(18 * scale)).at;
  const shadow = shadows(map, (steep * 1.3) / scale);
  const moon = { x: -0.52, y: -0.62, z: 0.59 };
  const spot: Spot = { x: 0, y: 0, z: 1, high: 0, moon: 0, open: 1 };
  for (let row = 0, i = 0; row < height; row++) {
    const up = row > 0 ? width : 0;
    const down = row < height - 1 ? width : 0;
    const v = ground.down(row);
    for (let column = 0; column < width; column++, i++) {
      const slopeX = ((at[i + (column < width - 1 ? 1 : 0)]! - at[i - (column > 0 ? 1 : 0)]!) * scale) / 2;
      const slopeY = ((at[i + down]! - at[i - up]!) * scale) / 2;
      const length = 1 / Math.sqrt(slopeX * slopeX + slopeY * slopeY + 1);
      spot.x = -slopeX * length;
      spot.y = -slopeY * length;
      spot.z = length;
      spot.high = at[i]!;
      const facing = spot.x * moon.x + spot.y * moon.y + spot.z * moon.z;
      spot.moon = Math.max(0, facing) * (1 - smooth(0.3, 5, shadow[i]! - at[i]!));
      const sunk = Math.max(0, near[i]! - at[i]!) * 0.09 + Math.max(0, far[i]! - at[i]!) * 0.03;
      spot.open = 1 / (1 + sunk * 2);
      visit(spot, ground.across(column), v, i);
    }
  }
}

/** A fire in front of the wall: its place, how far it reaches, in frame pixels, and its strength. */
export interface Lamp {
  readonly u: number;
  readonly v: number;
  readonly high: number;
  readonly reach: number;
  readonly strength: number;
}

export function lampLight(spot: Spot, u: number, v: number, lamp: Lamp): number {
  const x = lamp.u - u;
  const y = lamp.v - v;
  const z = lamp.high - spot.high;
  const far = Math.sqrt(x * x + y * y + z * z);
  const facing = Math.max(0, (spot.x * x + spot.y * y + spot.z * z) / far);
  return (facing * lamp.strength) / (1 + (far / lamp.reach) ** 3);
}

/** Puts stone of this lightness into a painting, under moonlight and firelight. */
export function setStone(target: Painting, pixel: number, stone: number, cold: number, warm: number): void {
  const at = pixel * 4;
  target.data[at] = stone * (66 * cold + 250 * warm);
  target.data[at + 1] = stone * (84 * cold + 116 * warm);
  target.data[at + 2] = stone * (114 * cold + 34 * warm);
  target.data[at + 3] = 1;
}

/** Height up to which each pixel lies in the shadow of what stands to its upper left. */
function shadows({ width, height, at }: Heights, drop: number): Float32Array {
  const result = new Float32Array(at.length);
  for (let row = 0, i = 0; row < height; row++) {
    for (let column = 0; column < width; column++, i++) {
      const from = row > 0 && column > 0 ? i - width - 1 : -1;
      const above = row > 0 ? i - width : -1;
      // Two neighbours in turn, so that the shadow falls a little steeper than a diagonal.
      const before = from < 0 ? -1e9 : row % 4 === 0 ? result[above]! : result[from]!;
      result[i] = Math.max(at[i]!, before - drop);
    }
  }
  return result;
}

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

/** The height of a limb over a point, or -1000 beside it. `flat` presses it against the wall. */
export function limbHeight(limb: Limb, x: number, y: number, flat = 0.8): number {
  const [x1, y1, r1, z1, x2, y2, r2, z2] = limb;
  const dx = x2 - x1;
  const dy = y2 - y1;
  const along = Math.max(0, Math.min(1, ((x - x1) * dx + (y - y1) * dy) / (dx * dx + dy * dy || 1)));
  const radius = r1 + (r2 - r1) * along;
  const off = (x - x1 - dx * along) ** 2 + (y - y1 - dy * along) ** 2;
  if (off >= radius * radius) return -1000;
  return z1 + (z2 - z1) * along + Math.sqrt(radius * radius - off) * flat;
}

/** Lets bright places shine into the air around them. */
export function bloom(target: Painting, ground: Ground, strength: number): void {
  const bright = painting(target.width, target.height);
  for (let at = 0; at < bright.data.length; at += 4) {
    const most = Math.max(target.data[at]!, target.data[at + 1]!, target.data[at + 2]!);
    const share = most > 60 ? (most - 60) / most : 0;
    for (let i = 0; i < 3; i++) bright.data[at + i] = target.data[at + i]! * share;
    bright.data[at + 3] = 1;
  }
  const full = toCanvas(bright);
  for (const reach of [5, 20, 60]) {
    const step = reach * ground.scale;
    const small = createCanvas(Math.ceil(target.width / step), Math.ceil(target.height / step));
    const down = small.getContext("2d");
    down.imageSmoothingQuality = "high";
    down.drawImage(full, 0, 0, small.width, small.height);
    const blurred = createCanvas(target.width, target.height);
    const up = blurred.getContext("2d");
    up.imageSmoothingQuality = "high";
    up.drawImage(small, 0, 0, target.width, target.height);
    glow(target, fromCanvas(blurred), 0, 0, strength / 3);
  }
}

/** Glowing sparks in the air: the rule draws lots for the place and size of each, in frame pixels. */
export function sparks(
  target: Painting,
  ground: Ground,
  seed: number,
  count: number,
  rule: (lot: () => number) => { u: number; v: number; size: number },
): void {
  const lot = random(seed);
  const { scale } = ground;
  const left = ground.across(0);
  const top = ground.down(0);
  for (let n = 0; n < count; n++) {
    const { u, v, size } = rule(lot);
    const reach = Math.ceil(size * 4 * scale);
    const column = Math.round((u - left) * scale);
    const row = Math.round((v - top) * scale);
    const strength = 0.5 + lot() * 0.5;
    for (let y = Math.max(0, row - reach); y <= Math.min(target.height - 1, row + reach); y++) {
      for (let x = Math.max(0, column - reach); x <= Math.min(target.width - 1, column + reach); x++) {
        const off = Math.hypot(x - column, (y - row) * 0.7) / (size * scale);
        const light = strength * (smooth(1.1, 0.4, off) + 0.16 * smooth(4, 0, off));
        const at = (y * target.width + x) * 4;
        target.data[at] = target.data[at]! + 255 * light;
        target.data[at + 1] = target.data[at + 1]! + 150 * light;
        target.data[at + 2] = target.data[at + 2]! + 50 * light;
      }
    }
  }
}
