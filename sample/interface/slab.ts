/**
 * The stone of the game's own interface. A slab lies somewhere in the game's frame of 800 × 600; all places are
 * pixels of that frame, so that neighbouring slabs share their grain, their light and the glow from below.
 */
import { fireColour } from "../art/fire.ts";
import { texture } from "../art/noise.ts";
import { type Painting, painting, reduced } from "../art/painting.ts";
import type { Rgb } from "../art/palette.ts";
import { inside, softened } from "../art/relief.ts";
import { eachSpot, smooth } from "../screens/scenery.ts";
import type { Shape } from "./shapes.ts";
import { type SignName, signCanvas } from "./signs.ts";

/** Left, top, width and height. */
export type Box = readonly [left: number, top: number, width: number, height: number];

const FINE = 3;

/** What a slab is like at each of its samples, `FINE` to a pixel each way. */
export interface Slab {
  readonly box: Box;
  readonly width: number;
  readonly height: number;
  /** Pixels above the plain face. */
  readonly high: Float32Array;
  /** How much of the stone's own roughness is left: 1 hewn, 0 polished. */
  readonly rough: Float32Array;
  /** Lightness; 1 is the plain stone. */
  readonly tone: Float32Array;
  /** 1 where it is iron. */
  readonly iron: Float32Array;
  /** How hot it glows: 0 cold, 1 white. */
  readonly heat: Float32Array;
  /** 0 where there is nothing. */
  readonly cover: Float32Array;
  readonly endless: Endless | undefined;
}

/** A slab that goes on: after how many pixels its grain comes again, across and down, and the light on all of it. */
export interface Endless {
  readonly across: number;
  readonly down: number;
  readonly forge: number;
}

export function slab(box: Box, endless?: Endless): Slab {
  const [width, height] = [box[2] * FINE, box[3] * FINE];
  const field = (value: number) => new Float32Array(width * height).fill(value);
  return {
    box,
    width,
    height,
    high: field(0),
    rough: field(1),
    tone: field(1),
    iron: field(0),
    heat: field(0),
    cover: field(1),
    endless,
  };
}

/** Visits the samples of a slab in a rectangle that may reach beyond it. */
export function work(
  { box: [left, top], width, height }: Slab,
  [x, y, across, down]: Box,
  visit: (x: number, y: number, sample: number) => void,
): void {
  const edge = (place: number, most: number) => Math.max(0, Math.min(most, Math.round(place * FINE)));
  const [from, to] = [edge(x - left, width), edge(x - left + across, width)];
  for (let row = edge(y - top, height); row < edge(y - top + down, height); row++) {
    for (let column = from; column < to; column++) {
      visit(left + (column + 0.5) / FINE, top + (row + 0.5) / FINE, row * width + column);
    }
  }
}

const rock = texture(301, 5, 7);
const grain = texture(302, 40, 4);
const stain = texture(303, 4, 6);

/** How strongly the forge below shines on a place of the frame. */
const forge = (y: number) => 0.1 + 0.62 * smooth(40, 600, y) ** 1.5;

/** The light of what glows in a slab: its colours, dark to light. Fire, when nothing else is said. */
export type Hue = readonly [Rgb, Rgb, Rgb, Rgb];

function hueColour(hue: Hue | undefined, heat: number): Rgb {
  if (!hue) return fireColour(heat);
  const place = Math.max(0, Math.min(0.999, heat)) * 3;
  const [from, to] = [hue[Math.floor(place)]!, hue[Math.floor(place) + 1]!];
  const mixed = (i: 0 | 1 | 2) => from[i] + (to[i] - from[i]) * (place % 1);
  return [mixed(0), mixed(1), mixed(2)];
}

export function lit(stone: Slab, hue?: Hue): Painting {
  const { box, width, height, high, rough, tone, iron, heat, cover, endless } = stone;
  const reach = (size: number, period: number | undefined) =>
    period ? period / Math.max(1, Math.round(period / size)) : size;
  const spread = (pattern: (x: number, y: number) => number, size: number) => {
    const [across, down] = [reach(size, endless?.across), reach(size, endless?.down)];
    return (x: number, y: number) => pattern(x / across, y / down);
  };
  const [ledge, pit, wear, dust] = [spread(rock, 420), spread(grain, 300), spread(stain, 300), spread(grain, 170)];
  const ground = {
    width,
    height,
    across: (column: number) => box[0] + (column + 0.5) / FINE,
    down: (row: number) => box[1] + (row + 0.5) / FINE,
    scale: FINE,
  };
  const at = high.slice();
  work(stone, box, (x, y, i) => {
    const own = (ledge(x, y) - 0.5) * 6 + (pit(x, y) - 0.5) * 2.6;
    at[i] = at[i]! + own * rough[i]! * (1 - 0.8 * iron[i]!);
  });
  const shine = heat.some((value) => value > 0) ? softened({ width, height, at: heat }, 3 * FINE).at : undefined;
  const halo = hueColour(hue, 0.6);
  const result = painting(width, height);
  eachSpot({ width, height, at }, ground, 0.9, (spot, x, y, i) => {
    if (cover[i] === 0) return;
    const worn = 0.8 + 0.75 * (wear(x, y) - 0.5) + 0.3 * (dust(x, y) - 0.5);
    const metal = iron[i]!;
    const stone = tone[i]! * worn * spot.open * (1 - 0.35 * metal);
    const gleam = smooth(0.66, 0.95, spot.moon) * (0.5 + metal);
    const cold = spot.moon * 0.92 + 0.12 * (0.7 - 0.5 * spot.y) + gleam;
    const warm = (endless?.forge ?? forge(y)) * (Math.max(0, spot.y - 0.25) * 1.5 + 0.015);
    const near = shine ? shine[i]! * 2 : 0;
    const to = i * 4;
    result.data[to] = stone * (68 * cold + 255 * warm + halo[0] * near);
    result.data[to + 1] = stone * (75 * cold + 104 * warm + halo[1] * near);
    result.data[to + 2] = stone * (89 * cold + 26 * warm + halo[2] * near);
    result.data[to + 3] = cover[i]!;
    if (heat[i] === 0) return;
    const glow = hueColour(hue, heat[i]! * (0.75 + 0.5 * (dust(x, y) - 0.2)));
    for (let k = 0; k < 3; k++) result.data[to + k] = Math.max(result.data[to + k]!, glow[k]!);
  });
  return reduced(result, FINE);
}

/** How far each sample lies inside the shapes taken together; 0 outside. */
export function depth(stone: Slab, shapes: readonly Shape[]): Float32Array {
  const result = new Float32Array(stone.high.length);
  for (const { around, within } of shapes) {
    work(stone, around, (x, y, i) => {
      result[i] = Math.max(result[i]!, within(x, y));
    });
  }
  return result;
}

/** Fields for text or things: dark, smooth, and as high as their floor, whatever was there. */
export function inset(stone: Slab, shapes: readonly Shape[], { floor = 0, dark = 0.3 } = {}): void {
  depth(stone, shapes).forEach((d, i) => {
    if (d === 0) return;
    stone.high[i] = stone.high[i]! + (floor - stone.high[i]!) * smooth(0, 1.2, d);
    stone.rough[i] = 0.06;
    stone.tone[i] = stone.tone[i]! + (dark - stone.tone[i]!) * smooth(-0.5, 1, d);
  });
}

/** Raised bands with a chiselled line along their edge; what lies between them stays hewn. */
export function straps(stone: Slab, shapes: readonly Shape[], { high = 3, line = 3.4 } = {}): void {
  depth(stone, shapes).forEach((d, i) => {
    if (d === 0) return;
    const groove = line > 0 ? Math.max(0, 1 - Math.abs(d - line) / 0.9) : 0;
    stone.high[i] = stone.high[i]! + high * smooth(0, 1.8, d) - 1.2 * groove;
    stone.rough[i] = stone.rough[i]! * (1 - 0.8 * smooth(0, 1.5, d));
    stone.tone[i] = stone.tone[i]! * (1 + 0.25 * smooth(0, 1.5, d));
  });
}

interface Cast {
  /** Pixels above the face; below 0 it is cut in. */
  readonly high: number;
  readonly tone?: number;
  readonly iron?: number;
  readonly heat?: number;
}

/** A sign cast onto the face or cut into it, in a square at this place. */
export function cast(
  stone: Slab,
  name: SignName,
  [left, top, size]: readonly [left: number, top: number, size: number],
  as: Cast,
): void {
  const { high, tone = 1, iron = 0, heat = 0 } = as;
  const canvas = signCanvas(name, Math.round(size * FINE), FINE);
  const deep = inside(canvas);
  const [column, row] = [(left - stone.box[0] - 1) * FINE, (top - stone.box[1] - 1) * FINE].map(Math.round);
  for (let y = 0, from = 0; y < deep.height; y++) {
    for (let x = 0; x < deep.width; x++, from++) {
      const d = deep.at[from]! / FINE;
      const [toX, toY] = [x + column!, y + row!];
      if (d === 0 || toX < 0 || toY < 0 || toX >= stone.width || toY >= stone.height) continue;
      const i = toY * stone.width + toX;
      stone.high[i] = stone.high[i]! + high * smooth(0, Math.abs(high), d);
      stone.tone[i] = stone.tone[i]! * tone;
      stone.rough[i] = stone.rough[i]! * 0.4;
      stone.iron[i] = Math.max(stone.iron[i]!, iron);
      // Hottest in its middle and towards its foot.
      stone.heat[i] = heat * (0.5 + 0.36 * smooth(0, 2.4, d) + (0.14 * y) / deep.height);
    }
  }
}
