/**
 * The stone of the game's own interface. A slab lies somewhere in the game's frame of 800 × 600; all places are
 * pixels of that frame, so that neighbouring slabs share their grain, their light and the glow from below.
 */
import type { Canvas } from "@napi-rs/canvas";
import { smooth } from "../art/easing.ts";
import { fireColour } from "../art/fire.ts";
import { lettering } from "../art/letters.ts";
import { eachSpot } from "../art/moonlight.ts";
import { texture } from "../art/noise.ts";
import { type Painting, painting, reduced } from "../art/painting.ts";
import { along, type Rgb } from "../art/palette.ts";
import { inside, softened } from "../art/relief.ts";
import type { Shape } from "./shapes.ts";
import { type SignName, signCanvas } from "./signs.ts";

/** Left, top, width and height. */
export type Box = readonly [left: number, top: number, width: number, height: number];

export const FINE = 3;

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
interface Endless {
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

/** The colours of what glows in a slab, dark to light. */
export type Hue = readonly Rgb[];

const hueColour = (hue: Hue | undefined, heat: number): Rgb => (hue ? along(hue, heat) : fireColour(heat));

/** A slab under its light, in pixels of the frame; what glows is kept apart, so that it can take another hue. */
export interface Lit {
  readonly stone: Painting;
  /** How much of the glow's light each place throws back, in its first colour. */
  readonly halo: Painting;
  /** How hot it is, in its first colour, covered where it glows. */
  readonly heat: Painting;
}

export const lit = (stone: Slab, hue?: Hue): Painting => glowing(underLight(stone), hue);

/** Lets what glows shine in a hue; fire, when none is given. */
export function glowing({ stone, halo, heat }: Lit, hue?: Hue): Painting {
  const result = { ...stone, data: stone.data.slice() };
  const near = hueColour(hue, 0.6);
  for (let at = 0; at < result.data.length; at += 4) {
    const hot = heat.data[at + 3]!;
    const own = hot > 0 ? hueColour(hue, heat.data[at]!) : near;
    for (let k = 0; k < 3; k++) {
      const light = result.data[at + k]! + near[k as 0 | 1 | 2] * halo.data[at]!;
      result.data[at + k] = light + (Math.max(light, own[k as 0 | 1 | 2]) - light) * hot;
    }
  }
  return result;
}

export function underLight(slab: Slab): Lit {
  const { box, width, height, high, rough, tone, iron, heat, cover, endless } = slab;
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
  work(slab, box, (x, y, i) => {
    if (rough[i] === 0) return;
    const own = (ledge(x, y) - 0.5) * 6 + (pit(x, y) - 0.5) * 2.6;
    at[i] = at[i]! + own * rough[i]! * (1 - 0.8 * iron[i]!);
  });
  const [stone, halo, hot] = [painting(width, height), painting(width, height), painting(width, height)];
  const shine = heat.some((value) => value > 0) ? softened({ width, height, at: heat }, 3 * FINE).at : undefined;
  eachSpot({ width, height, at }, ground, 0.9, (spot, x, y, i) => {
    if (cover[i] === 0) return;
    const worn = 0.8 + 0.75 * (wear(x, y) - 0.5) + 0.3 * (dust(x, y) - 0.5);
    const metal = iron[i]!;
    const light = tone[i]! * worn * spot.open * (1 - 0.35 * metal);
    const gleam = smooth(0.66, 0.95, spot.moon) * (0.5 + metal);
    const cold = spot.moon * 0.92 + 0.12 * (0.7 - 0.5 * spot.y) + gleam;
    const warm = (endless?.forge ?? forge(y)) * (Math.max(0, spot.y - 0.25) * 1.5 + 0.015);
    const to = i * 4;
    stone.data[to] = light * (68 * cold + 255 * warm);
    stone.data[to + 1] = light * (75 * cold + 104 * warm);
    stone.data[to + 2] = light * (89 * cold + 26 * warm);
    stone.data[to + 3] = cover[i]!;
    if (!shine) return;
    halo.data[to] = 2 * light * shine[i]!;
    halo.data[to + 3] = 1;
    hot.data[to] = heat[i]! * (0.75 + 0.5 * (dust(x, y) - 0.2));
    hot.data[to + 3] = heat[i]! > 0 ? 1 : 0;
  });
  return { stone: reduced(stone, FINE), halo: reduced(halo, FINE), heat: reduced(hot, FINE) };
}

/** Visits the samples inside the shapes taken together, with their distance to the edge. */
export function carve(stone: Slab, shapes: readonly Shape[], visit: (depth: number, sample: number) => void): void {
  const deepest = new Float32Array(stone.high.length);
  for (const { around, within } of shapes) {
    work(stone, around, (x, y, i) => {
      const d = within(x, y);
      if (d > deepest[i]!) deepest[i] = d;
    });
  }
  for (let i = 0; i < deepest.length; i++) if (deepest[i]! > 0) visit(deepest[i]!, i);
}

/** Stone that stands out with a rounded edge and chiselled lines along it; there is stone wherever it stands. */
export function rise(stone: Slab, shapes: readonly Shape[], { high = 3, from = 0, lines = [4.4], tone = 1.15 }): void {
  carve(stone, shapes, (d, i) => {
    const groove = lines.reduce((most, line) => Math.max(most, 1 - Math.abs(d - line) / 0.95), 0);
    stone.cover[i] = 1;
    stone.high[i] = from + high * smooth(0, 2.5, d) - 1.3 * groove;
    stone.rough[i] = 0.14;
    stone.tone[i] = tone;
  });
}

/** Fields for text or items: dark, smooth and flat, replacing whatever was there. */
export function inset(stone: Slab, shapes: readonly Shape[], { floor = 0, dark = 0.3 } = {}): void {
  carve(stone, shapes, (d, i) => {
    stone.high[i] = stone.high[i]! + (floor - stone.high[i]!) * smooth(0, 1.2, d);
    stone.rough[i] = 0.06;
    stone.tone[i] = stone.tone[i]! + (dark - stone.tone[i]!) * smooth(-0.5, 1, d);
  });
}

/** Raised bands with a chiselled line along their edge; what lies between them stays hewn. */
export function straps(stone: Slab, shapes: readonly Shape[], { high = 3, line = 3.4, tone = 1.25 } = {}): void {
  carve(stone, shapes, (d, i) => {
    const groove = line > 0 ? Math.max(0, 1 - Math.abs(d - line) / 0.9) : 0;
    stone.high[i] = stone.high[i]! + high * smooth(0, 1.8, d) - 1.2 * groove;
    stone.rough[i] = stone.rough[i]! * (1 - 0.8 * smooth(0, 1.5, d));
    stone.tone[i] = stone.tone[i]! * (1 + (tone - 1) * smooth(0, 1.5, d));
  });
}

interface Cast {
  /** Pixels above the face; below 0 it is cut in. */
  readonly high: number;
  readonly tone?: number;
  readonly heat?: number;
}

/** A sign cast onto the face or cut into it, in a square at this place. */
export function cast(
  stone: Slab,
  name: SignName,
  [left, top, size]: readonly [left: number, top: number, size: number],
  as: Cast,
): void {
  stamp(stone, signCanvas(name, Math.round(size * FINE), FINE), left - 1, top - 1, as);
}

/** Letters cast or cut like a sign, their capitals this high, around a middle. */
export function castLetters(stone: Slab, text: string, middle: number, foot: number, capitals: number, as: Cast): void {
  const { canvas, baseline } = lettering(text, "black", capitals * FINE, 0, FINE);
  stamp(stone, canvas, middle - canvas.width / FINE / 2, foot - baseline / FINE, as);
}

/** Casts what a canvas covers; it has `FINE` pixels to one of the frame. */
export function stamp(stone: Slab, canvas: Canvas, left: number, top: number, as: Cast): void {
  const { high, tone = 1, heat = 0 } = as;
  const deep = inside(canvas);
  const column = Math.round((left - stone.box[0]) * FINE);
  const row = Math.round((top - stone.box[1]) * FINE);
  for (let y = 0, from = 0; y < deep.height; y++) {
    for (let x = 0; x < deep.width; x++, from++) {
      const d = deep.at[from]! / FINE;
      const [toX, toY] = [x + column, y + row];
      if (d === 0 || toX < 0 || toY < 0 || toX >= stone.width || toY >= stone.height) continue;
      const i = toY * stone.width + toX;
      stone.high[i] = stone.high[i]! + high * smooth(0, Math.abs(high), d);
      stone.tone[i] = stone.tone[i]! * tone;
      stone.rough[i] = stone.rough[i]! * 0.4;
      // Hottest in its middle and towards its foot.
      stone.heat[i] = heat * (0.5 + 0.36 * smooth(0, 2.4, d) + (0.14 * y) / deep.height);
    }
  }
}
