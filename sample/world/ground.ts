/** Floor tiles: one picture for every ground, border and place in the pattern that the maps use. */
import { clamped } from "../art/easing.ts";
import { dithered } from "../art/painting.ts";
import type { Rgb } from "../art/palette.ts";
import { type Picture, paint, picture } from "../art/picture.ts";
import type { Tile } from "../writers/dt1.ts";
import { floorsOf } from "./floors.ts";
import { type Ground, PATTERN, readPlan, type WorldMap } from "./plan.ts";

/** A ground's surface, in tiles from the pattern's corner; everything repeats after the pattern. */
export interface Soil {
  /** In pixels, so that a slope of 1 stands at 45 degrees. */
  readonly height: (x: number, y: number) => number;
  readonly colour: (x: number, y: number) => Rgb;
  /** Glowing places: 0 none, 1 bright. */
  readonly embers?: (x: number, y: number) => number;
  /** Darkens the earth beside it. */
  readonly wet?: boolean;
}
export type Soils = Readonly<Partial<Record<Ground, Soil>>>;

/** A ground gives way to those under it where its cover falls below this. */
const SHORE = 0.6;
const BLOCKED: readonly Ground[] = ["water", "wild"];

/** Samples of a soil along one tile, about one a pixel. */
const GRID = 128;
const TILE_EDGE = Math.hypot(80, 80);

interface Baked {
  readonly height: Float32Array;
  readonly colour: Float32Array;
  readonly wet: boolean;
}

const SIDE = GRID * PATTERN;

function bake({ height, colour, embers, wet = false }: Soil): Baked {
  const baked = { height: new Float32Array(SIDE * SIDE), colour: new Float32Array(SIDE * SIDE * 4), wet };
  for (let row = 0, at = 0; row < SIDE; row++) {
    for (let column = 0; column < SIDE; column++, at++) {
      const x = (column + 0.5) / GRID;
      const y = (row + 0.5) / GRID;
      baked.height[at] = height(x, y);
      baked.colour.set([...colour(x, y), embers ? embers(x, y) : 0], at * 4);
    }
  }
  return baked;
}

const wrap = (n: number) => ((n % SIDE) + SIDE) % SIDE;

export function floorTiles(map: WorldMap, soils: Soils): Tile[] {
  const baked = new Map((Object.keys(soils) as Ground[]).map((ground) => [ground, bake(soils[ground]!)]));
  const used = new Map(floorsOf(readPlan(map)).map((floor) => [(floor.main << 8) | floor.sub, floor]));
  return [...used.entries()]
    .sort(([a], [b]) => a - b)
    .map(([, { main, sub, corners }]) => {
      const layers = layersOf(corners, map.soft);
      const blocked = (i: number) => {
        const [x, y] = [((i % 5) + 0.5) / 5, (Math.floor(i / 5) + 0.5) / 5];
        return BLOCKED.includes(layers.findLast(({ cover }) => cover(x, y) > SHORE)!.ground);
      };
      return {
        orientation: 0,
        main,
        sub,
        direction: 0,
        rarity: 1,
        water: corners.every((ground) => ground === "water"),
        subtiles: Array.from({ length: 25 }, (_, i) => (blocked(i) ? 1 : 0)),
        picture: floorPicture(
          layers.map(({ ground, cover }) => ({ soil: baked.get(ground)!, cover })),
          sub % PATTERN,
          (sub >> 2) % PATTERN,
        ),
      };
    });
}

/** How much of a place on the tile a ground covers, among those under it. */
type Cover = (x: number, y: number) => number;

/** The grounds of a tile's corners, the lowest first, which lies under the whole tile. */
function layersOf(corners: readonly Ground[], soft: readonly Ground[]) {
  const rank = (ground: Ground) => (soft.includes(ground) ? soft.indexOf(ground) : soft.length);
  const ranks = corners.map(rank);
  const grounds = [...new Set(corners)].sort((a, b) => rank(b) - rank(a));
  return grounds.map((ground, i): { readonly ground: Ground; readonly cover: Cover } => {
    if (i === 0) return { ground, cover: () => 1 };
    const own = share(ranks.map((other) => other === rank(ground)));
    const upToIt = share(ranks.map((other) => other >= rank(ground)));
    return { ground, cover: (x, y) => own(x, y) / (upToIt(x, y) || 1) };
  });
}

/** The part of a place on the tile that belongs to these of its corners. */
function share(corners: readonly boolean[]): Cover {
  const [top, right, bottom, left] = corners.map(Number) as [number, number, number, number];
  return (x, y) => (top * (1 - x) + right * x) * (1 - y) + (left * (1 - x) + bottom * x) * y;
}

/** Grounds meet where one rises over the others, so stones stick out of the earth and grass grows over it. */
function floorPicture(
  [lowest, ...others]: readonly { readonly soil: Baked; readonly cover: Cover }[],
  left: number,
  top: number,
): Picture {
  const index = (x: number, y: number) =>
    wrap(Math.floor((top + y) * GRID)) * SIDE + wrap(Math.floor((left + x) * GRID));
  const rise = (height: number, under: number, cover: number) => (height - under) * 0.6 + (cover - SHORE) * RISE;
  const lift = (over: number) => Math.max(0, Math.min(1.5, over));
  const heightAt = (x: number, y: number) => {
    const at = index(x, y);
    return others.reduce(
      (under, { soil, cover }) => under + lift(rise(soil.height[at]!, under, cover(x, y))),
      lowest!.soil.height[at]!,
    );
  };
  const step = 1 / GRID;
  return diamond((x, y, column, row) => {
    const at = index(x, y);
    const slopeX = ((heightAt(x + step, y) - heightAt(x - step, y)) * GRID) / (2 * TILE_EDGE);
    const slopeY = ((heightAt(x, y + step) - heightAt(x, y - step)) * GRID) / (2 * TILE_EDGE);
    const light = lightOn((slopeX - slopeY) * Math.SQRT1_2, (slopeX + slopeY) * Math.SQRT1_2);
    const colour = lowest!.soil.colour.slice(at * 4, at * 4 + 4);
    let under = lowest!.soil.height[at]!;
    for (const { soil, cover } of others) {
      const over = rise(soil.height[at]!, under, cover(x, y));
      const part = clamped(over / 1.6 + 0.5);
      const bank = soil.wet ? 1 - 0.45 * clamped(1 + over / 5) * (1 - part) : 1;
      for (let i = 0; i < 4; i++) {
        const mix = soil.colour[at * 4 + i]! * part + colour[i]! * (1 - part);
        colour[i] = i < 3 ? mix * bank : mix;
      }
      under += lift(over);
    }
    const [red, green, blue, glow] = colour as unknown as readonly [number, number, number, number];
    return dithered(
      red * light + 255 * glow,
      green * light + 120 * glow ** 1.5,
      blue * light + 50 * glow ** 3,
      column,
      row,
    );
  });
}

/** How strongly cover lifts a ground over the earth, in pixels. */
const RISE = 13;

/** The light on a slope, by its rise to the right and towards the viewer; 1 on flat ground. */
function lightOn(right: number, towards: number): number {
  const length = Math.sqrt(right * right + towards * towards + 1);
  const facing = Math.max(0, (0.8 + 0.62 * right - 0.28 * towards) / length);
  return 0.4 + 0.75 * facing;
}

/** A floor picture, painted by the place on the tile from its top corner: x to the lower right, y to the lower left. */
function diamond(colour: (x: number, y: number, column: number, row: number) => number): Picture {
  return paint(picture(160, 80), (column, row) => {
    const across = (column + 0.5 - 80) / 160;
    const down = (row + 0.5) / 80;
    const [x, y] = [down + across, down - across];
    return x < -0.05 || y < -0.05 || x > 1.05 || y > 1.05 ? undefined : colour(x, y, column, row);
  });
}
