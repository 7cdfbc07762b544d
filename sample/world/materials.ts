/** What the scenery is made of; drawn by the place in space. */
import { noise } from "../art/noise.ts";
import type { Surface } from "../art/solids.ts";
import { SPAN } from "./scenery.ts";

const spread = (x: number, y: number, z: number, size: number, seed: number): number =>
  noise((x + z) / size, y / size, seed);

export const BARK: Surface = {
  colour: [82, 66, 54],
  grain: (x, y, z) => 0.62 + 0.75 * noise((x + y) / 3.2, z / 16 + (x - y) / 9, 201),
};
export const LOG: Surface = {
  colour: [100, 78, 58],
  grain: (x, y, z) => 0.6 + 0.55 * noise((x + y) / 2.6, z / 22, 202) + 0.3 * spread(x, y, z, 26, 203),
};
export const TIMBER: Surface = {
  colour: [92, 68, 48],
  grain: (x, y, z) => 0.7 + 0.5 * noise((x + y) / 2.4 + z / 40, (x - y) / 2.4 + z / 14, 204),
};
export const DAUB: Surface = {
  colour: [116, 100, 80],
  grain: (_x, y, z) =>
    0.7 + 0.26 * onWall(y, z, 8, 205) + 0.18 * onWall(y, z, 26, 206) - 0.14 * Math.max(0, 1 - z / 24),
  relief: (_x, y, z) => 1.8 * onWall(y, z, 18, 207),
};
export const ROCK: Surface = {
  colour: [88, 90, 96],
  grain: (x, y, z) => 0.64 + 0.5 * spread(x, y, z, 11, 208) + 0.25 * spread(x, y, z, 3, 209),
  relief: (x, y, z) => 5 * spread(x, y, z, 9, 210) + 1.6 * spread(x, y, z, 3.5, 211),
};
export const IRON: Surface = {
  colour: [70, 73, 82],
  gloss: 0.4,
  grain: (x, y, z) => 0.7 + 0.6 * spread(x, y, z, 7, 212),
};
export const COALS: Surface = {
  colour: [52, 26, 20],
  embers: (x, y, z) => 0.25 + 0.85 * spread(x, y, z, 3, 213),
};
export const ASHES: Surface = { colour: [66, 62, 60], grain: (x, y, z) => 0.6 + 0.7 * spread(x, y, z, 3, 214) };
export const DARK: Surface = { colour: [10, 9, 10] };

/** Straw in bundles that run down the slope. */
export const THATCH: Surface = {
  colour: [112, 94, 66],
  grain: (x, y, z, around, along) =>
    0.44 +
    0.5 * noise(around / 2, along / 16, 215) +
    0.22 * noise(around / 14, along / 14, 216) +
    0.2 * (1 - Math.abs(((along / 17) % 1) - 0.5) * 2) * (0.6 + 0.4 * noise(x / 9, y / 9 + z / 9, 217)),
};

/** Noise on a wall's face, with this many cells per tile, repeating with each tile. */
export const onWall = (y: number, z: number, cells: number, seed: number): number =>
  noise((y * Math.SQRT2 * cells) / SPAN, (z * cells) / SPAN + cells, seed, cells);

/** The same for its top, which is seen from above. */
export function onLedge(x: number, y: number, z: number, cells: number, seed: number): number {
  const scale = (Math.SQRT1_2 * cells) / SPAN;
  const up = (z * cells) / SPAN;
  return noise((x + y) * scale + 0.8 * up, (y - x) * scale - 0.6 * up, seed, cells);
}

/** Squared stones in courses, this many over a tile. */
export function masonry(colour: Surface["colour"], count: number, high: number, seed: number): Surface {
  const long = SPAN / count;
  const stone = (y: number, z: number) => {
    const course = Math.floor(z / high);
    const place = (y * Math.SQRT2) / long + (course % 2) * 0.5;
    const column = Math.floor(place);
    const [fx, fz] = [place - column, z / high - course];
    const own = noise((((column % count) + count) % count) * 3.3, course * 3.7, seed);
    return { edge: Math.min(Math.min(fx, 1 - fx) * long, Math.min(fz, 1 - fz) * high), own };
  };
  return {
    colour,
    grain(_x, y, z) {
      const { edge, own } = stone(y, z);
      return (0.56 + 0.34 * own + 0.3 * onWall(y, z, 24, seed + 1)) * (edge < 0.9 ? 0.42 : 1);
    },
    relief(_x, y, z) {
      const { edge, own } = stone(y, z);
      return 2.4 * Math.min(1, edge / 2.2) + 1.2 * own + 1.5 * onWall(y, z, 20, seed + 2);
    },
  };
}
