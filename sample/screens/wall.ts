/** A wall inside the hall: courses of large blocks, half pillars, alcoves, and what a screen has carved into it. */
import { BESIDE, isOn, masonry, type StatuePart, statueHeight, within } from "../art/carving.ts";
import { smooth } from "../art/easing.ts";
import { fireColour, heat } from "../art/fire.ts";
import { eachSpot, type Fire, firelight, type Ground, groundHeights, setStone } from "../art/moonlight.ts";
import { texture } from "../art/noise.ts";
import { glow, type Painting, paintColours, painting } from "../art/painting.ts";
import { bloom, sparks } from "./sparks-and-bloom.ts";

export interface Carving {
  /** Height above the wall. */
  readonly high: number;
  /** How dark and smooth the stone is polished, from 0 to 1: ground for text. */
  readonly polish: number;
}

export interface WallPlan {
  readonly seed: number;
  readonly light: Fire;
  /** A brazier burns where the light is; without it the light comes from embers out of sight. */
  readonly brazier: boolean;
  /** Where pillars and alcoves stand. */
  readonly pillars: readonly number[];
  readonly alcoves: readonly number[];
  readonly carve: (u: number, v: number) => Carving | undefined;
}

const FLOOR = 548;

/** Distance to the edge of an arched opening with its foot at `bottom`. */
export function withinArch(x: number, y: number, middle: number, half: number, top: number, bottom: number): number {
  const side = Math.abs(x - middle);
  const spring = top + half;
  return y > spring ? Math.min(half - side, bottom - y) : half - Math.hypot(side, y - spring);
}

/** A board of smooth slate behind a moulding, for text. */
export function board(u: number, v: number, left: number, top: number, right: number, bottom: number) {
  const inner = within(u, v, left, top, right, bottom);
  if (inner < -9) return undefined;
  const moulding = 5 * smooth(-9, -6, inner) - 7 * smooth(-2, 1, inner);
  return { high: moulding + (inner < 0 ? Math.sin((inner + 9) * 0.9) * 1.2 : 0), polish: smooth(0, 5, inner) };
}

export function paintWall(ground: Ground, plan: WallPlan): Painting {
  const { seed, light, pillars, alcoves, carve } = plan;
  const rock = texture(seed, 4, 7);
  const grain = texture(seed + 10, 32, 4);
  const stain = texture(seed + 20, 5, 6);
  const nearest = (places: readonly number[], u: number) =>
    places.reduce((best, place) => (Math.abs(u - place) < Math.abs(u - best) ? place : best), Number.POSITIVE_INFINITY);
  const isBrazier = (u: number, v: number) => plan.brazier && isOn(brazierHeight(u - light.u, v - light.v));

  const map = groundHeights(ground, (u, v) => {
    const worn = (grain(u / 230, v / 230) - 0.5) * 1.4;
    if (isBrazier(u, v)) return brazierHeight(u - light.u, v - light.v) + worn * 0.6;
    const carving = carve(u, v);
    if (carving) return carving.high + worn * (1 - 0.65 * carving.polish);
    if (v > FLOOR) {
      const step = Math.floor((v - FLOOR) / 20);
      return 30 + (step + smooth(0, 0.4, (v - FLOOR) / 20 - step)) * 24 + worn;
    }
    const off = u - nearest(pillars, u);
    if (Math.abs(off) < 25) {
      const round = Math.sqrt(1 - (off / 25) ** 2);
      const ring = Math.abs(v - 96) < 7 || Math.abs(v - 520) < 11 || Math.abs(v - 110) < 3;
      return 10 + round * 20 + (ring ? 5 : Math.sin(off * 0.9) * 1.3) + worn;
    }
    const alcove = withinArch(u, v, nearest(alcoves, u), 78, 112, 512);
    if (alcove > 0) return -26 * smooth(0, 8, alcove) + worn * 1.4 + masonry(rock, u, v, 82, 34) * 0.6;
    if (alcove > -9) return 7 + Math.sin((alcove + 9) * 0.7) * 2 + worn;
    return masonry(rock, u, v, 82, 34) + worn * 1.6;
  });

  const result = painting(ground.width, ground.height);
  eachSpot(map, ground, 0.9, (spot, u, v, pixel) => {
    const polish = carve(u, v)?.polish ?? 0;
    const worn = 0.8 + 0.7 * (stain(u / 260, v / 260) - 0.5) + 0.4 * (grain(u / 150, v / 150) - 0.5);
    const stone = worn * spot.open * (isBrazier(u, v) ? 0.45 : 1 - 0.45 * polish);
    const cold = spot.moon * 1.25 * smooth(900, 60, u + v * 0.5) + 0.17 * (0.6 - 0.4 * spot.y);
    setStone(result, pixel, stone, cold, firelight(spot, u, v, light));
  });
  if (plan.brazier) glow(result, flames(ground, light));
  bloom(result, ground, 0.45);
  const spread = plan.brazier ? 90 : 800;
  sparks(result, ground, seed + 3, plan.brazier ? 40 : 90, (nextRandom) => ({
    u: light.u + (nextRandom() - 0.5) * spread,
    v: light.v - 208 + nextRandom() ** (plan.brazier ? 1 : 0.5) * 210,
    size: 0.4 + nextRandom() * 0.7,
  }));
  return result;
}

/** Bowl, rim, stem with a knot, three feet; y runs down from the fire. */
const BRAZIER: readonly StatuePart[] = [
  { limb: [0, 44, 27, 30, 0, 42, 27, 30], flat: 0.7, from: 32 },
  { limb: [-31, 32, 5, 44, 31, 32, 5, 44], flat: 1 },
  { limb: [0, 70, 6, 40, 0, 188, 5, 40], flat: 1 },
  { limb: [0, 108, 9, 40, 0, 110, 9, 40], flat: 1 },
  { limb: [0, 180, 5, 40, -32, 214, 4, 44], flat: 1 },
  { limb: [0, 180, 5, 40, 32, 214, 4, 44], flat: 1 },
  { limb: [0, 180, 5, 44, 0, 216, 5, 52], flat: 1 },
];

function brazierHeight(x: number, y: number): number {
  if (Math.abs(x) > 40 || y < 20 || y > 225) return BESIDE;
  return statueHeight(BRAZIER, x, y);
}

function flames(ground: Ground, light: Fire): Painting {
  const result = painting(ground.width, ground.height);
  paintColours(result, (column, row) => {
    const y = ground.down(row) - (light.v + 34);
    const x = ground.across(column) - light.u;
    if (y > 0 || y < -130 || Math.abs(x) > 40) return undefined;
    const up = -y / 110;
    const body = 1.02 - up * 0.72 - (Math.abs(x) / (33 - up * 16)) ** 2 * 0.6;
    const warmth = heat(x / 15 + 10, y / 30, 0.2, body, 6);
    return warmth > 0.02 ? fireColour(warmth) : undefined;
  });
  return result;
}
