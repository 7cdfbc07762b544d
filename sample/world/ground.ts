/** Floor tiles: one picture for every ground, border and place in the pattern that the maps use. */
import { clamped } from "../art/easing.ts";
import { dithered } from "../art/painting.ts";
import type { Rgb } from "../art/palette.ts";
import { type Picture, paint, picture } from "../art/picture.ts";
import type { Tile } from "../writers/dt1.ts";
import { layOut } from "./lay-out.ts";
import { GROUND, type Ground, PATTERN, type WorldMap } from "./plan.ts";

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

/** A soft ground gives way to earth where its cover falls below this. */
const SHORE = 0.6;
const BLOCKED: readonly Ground[] = ["water", "wild"];
const HARD: readonly Ground[] = ["earth", "boards", "bridge"];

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

export function floorTiles(maps: readonly WorldMap[], soils: Soils): Tile[] {
  const grounds = Object.keys(GROUND) as Ground[];
  const baked = new Map(grounds.flatMap((ground) => (soils[ground] ? [[ground, bake(soils[ground])] as const] : [])));
  const used = new Map<number, { main: number; sub: number }>();
  for (const layer of maps.flatMap((map) => layOut(map).floors)) {
    for (const cell of layer) if (cell) used.set((cell.main << 8) | cell.sub, cell);
  }
  return [...used.entries()]
    .sort(([a], [b]) => a - b)
    .map(([, { main, sub }]) => {
      const ground = grounds[main]!;
      const cover = coverOf(ground, sub);
      const covered = (i: number) => cover(((i % 5) + 0.5) / 5, (Math.floor(i / 5) + 0.5) / 5) > SHORE;
      const blocked = (i: number) => (ground === "verge" ? !covered(i) : BLOCKED.includes(ground) && covered(i));
      const [own, under] = ground === "verge" ? (["path", "wild"] as const) : ([ground, "earth"] as const);
      return {
        orientation: 0,
        main,
        sub,
        direction: 0,
        rarity: 1,
        water: ground === "water" && sub >> 4 === ALL_CORNERS,
        subtiles: Array.from({ length: 25 }, (_, i) => (blocked(i) ? 1 : 0)),
        picture: floorPicture(baked.get(own)!, baked.get(under)!, cover, sub % PATTERN, (sub >> 2) % PATTERN),
      };
    });
}

const ALL_CORNERS = 15;

/** The cover between the four corners of a tile; hard grounds fill theirs. */
function coverOf(ground: Ground, sub: number): (x: number, y: number) => number {
  if (HARD.includes(ground) || sub >> 4 === ALL_CORNERS) return () => 1;
  const [top, right, bottom, left] = [0, 1, 2, 3].map((i) => (sub >> (4 + i)) & 1) as [number, number, number, number];
  return (x, y) => (top * (1 - x) + right * x) * (1 - y) + (left * (1 - x) + bottom * x) * y;
}

/** Two grounds meet where one rises over the other, so stones stick out of the earth and grass grows over it. */
function floorPicture(
  own: Baked,
  earth: Baked,
  cover: (x: number, y: number) => number,
  left: number,
  top: number,
): Picture {
  const over = (at: number, x: number, y: number) =>
    (own.height[at]! - earth.height[at]!) * 0.6 + (cover(x, y) - SHORE) * RISE;
  const solid = own === earth;
  const index = (x: number, y: number) =>
    wrap(Math.floor((top + y) * GRID)) * SIDE + wrap(Math.floor((left + x) * GRID));
  const heightAt = (x: number, y: number) => {
    const at = index(x, y);
    if (solid || cover(x, y) === 1) return own.height[at]!;
    return earth.height[at]! + Math.max(0, Math.min(1.5, over(at, x, y)));
  };
  const step = 1 / GRID;
  return diamond((x, y, column, row) => {
    const at = index(x, y);
    const whole = solid || cover(x, y) === 1;
    const share = whole ? 1 : clamped(over(at, x, y) / 1.6 + 0.5);
    const slopeX = ((heightAt(x + step, y) - heightAt(x - step, y)) * GRID) / (2 * TILE_EDGE);
    const slopeY = ((heightAt(x, y + step) - heightAt(x, y - step)) * GRID) / (2 * TILE_EDGE);
    const light = lightOn((slopeX - slopeY) * Math.SQRT1_2, (slopeX + slopeY) * Math.SQRT1_2);
    const bank = own.wet && !whole ? 1 - 0.45 * clamped(1 + over(at, x, y) / 5) * (1 - share) : 1;
    const colour = (i: 0 | 1 | 2) =>
      (own.colour[at * 4 + i]! * share + earth.colour[at * 4 + i]! * (1 - share)) * light * bank;
    const glow = own.colour[at * 4 + 3]! * share + earth.colour[at * 4 + 3]! * (1 - share);
    return dithered(colour(0) + 255 * glow, colour(1) + 120 * glow ** 1.5, colour(2) + 50 * glow ** 3, column, row);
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
