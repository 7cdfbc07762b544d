/**
 * Stone at night: heights under a moon that casts shadows, and fires that stand before them. It takes longer
 * than the plain light of `relief.ts` and is for what fills the screen: grounds, panels and doors.
 */
import { smooth } from "./easing.ts";
import type { Painting } from "./painting.ts";
import { type Heights, softened } from "./relief.ts";

/** A canvas that is worked on in pixels of the game's frame, whatever its own size. */
export interface Ground {
  readonly width: number;
  readonly height: number;
  /** The place in the frame of a pixel's centre. */
  readonly across: (column: number) => number;
  readonly down: (row: number) => number;
  /** Pixels to one of the frame. */
  readonly scale: number;
}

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
export interface Fire {
  readonly u: number;
  readonly v: number;
  readonly high: number;
  readonly reach: number;
  readonly strength: number;
}

export function firelight(spot: Spot, u: number, v: number, fire: Fire): number {
  const x = fire.u - u;
  const y = fire.v - v;
  const z = fire.high - spot.high;
  const far = Math.sqrt(x * x + y * y + z * z);
  const facing = Math.max(0, (spot.x * x + spot.y * y + spot.z * z) / far);
  return (facing * fire.strength) / (1 + (far / fire.reach) ** 3);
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
