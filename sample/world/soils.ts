/** The grounds of the three maps. They stay quiet, so that figures stand out. */
import { smooth } from "../art/easing.ts";
import { fractal, noise } from "../art/noise.ts";
import { mixed, type Rgb } from "../art/palette.ts";
import type { Soil, Soils } from "./ground.ts";
import { PATTERN } from "./plan.ts";

/** Noise with this many cells a tile. It repeats with the pattern while x and y go in by whole multiples. */
const rough = (x: number, y: number, cells: number, seed: number, octaves = 3): number =>
  fractal(x * cells, y * cells, seed, octaves, PATTERN * cells);
const grit = (x: number, y: number, cells: number, seed: number): number =>
  noise(x * cells, y * cells, seed, PATTERN * cells);

const scaled = (colour: Rgb, by: number): Rgb => [colour[0] * by, colour[1] * by, colour[2] * by];

interface Stone {
  /** How far inside its stone a place lies, in tiles; 0 in the joint. */
  readonly inside: number;
  /** A number of its own for each stone, from 0 to 1. */
  readonly own: number;
}

/** Irregular stones, this many along a tile. */
function cobble(x: number, y: number, count: number, seed: number): Stone {
  const [u, v] = [x * count, y * count];
  const period = PATTERN * count;
  let [first, second, own] = [9, 9, 0];
  for (let row = Math.floor(v) - 1; row <= Math.floor(v) + 1; row++) {
    for (let column = Math.floor(u) - 1; column <= Math.floor(u) + 1; column++) {
      const chance = (n: number) =>
        noise(((column % period) + period) % period, ((row % period) + period) % period, seed + n);
      const far = Math.hypot(column + 0.2 + 0.6 * chance(0) - u, row + 0.2 + 0.6 * chance(1) - v);
      if (far < first) {
        second = first;
        first = far;
        own = chance(2);
      } else if (far < second) second = far;
    }
  }
  return { inside: (second - first) / 2 / count, own };
}

/** Squared slabs in rows, each row shifted. */
function slab(x: number, y: number, rows: number, seed: number): Stone {
  const row = Math.floor(y * rows);
  const period = PATTERN * rows;
  const shift = noise(((row % period) + period) % period, 0, seed) * 0.5;
  const long = x * rows * 0.75 + shift;
  const column = Math.floor(long);
  const wide = PATTERN * rows * 0.75;
  const [fx, fy] = [long - column, y * rows - row];
  const inside = Math.min(Math.min(fx, 1 - fx) / 0.75, fy, 1 - fy) / rows;
  return { inside, own: noise(((column % wide) + wide) % wide, ((row % period) + period) % period, seed + 1) };
}

/** Scatters pebbles or tufts over the ground. Returns their height, 0 to 1. */
const strewn = (x: number, y: number, count: number, seed: number, often: number): number => {
  const { inside, own } = cobble(x, y, count, seed);
  return own > often ? smooth(0.16 / count, 0.42 / count, inside) : 0;
};

const EARTH: Rgb = [84, 66, 50];
const DUST: Rgb = [104, 86, 66];
const ASH: Rgb = [82, 80, 78];
const GRASS: Rgb = [78, 78, 52];
const DARK_GRASS: Rgb = [44, 48, 36];
const SLATE: Rgb = [84, 88, 94];
const PLANK: Rgb = [92, 68, 46];

const trodden: Soil = {
  height: (x, y) => 4 * rough(x, y, 2, 101, 4) + 1.6 * strewn(x, y, 9, 103, 0.8) + 0.9 * grit(x, y, 32, 104),
  colour(x, y) {
    const damp = smooth(0.35, 0.7, rough(x, y, 1, 105));
    const stone = strewn(x, y, 9, 103, 0.8);
    return scaled(mixed(mixed(DUST, EARTH, damp), SLATE, stone * 0.7), 0.82 + 0.22 * grit(x, y, 48, 106));
  },
};

/** Worn flagstones, half of them sunk into the dust. */
const flags = (rock: Rgb): Soil => ({
  height(x, y) {
    const { inside, own } = cobble(x, y, 5, 111);
    return 2.6 * smooth(0.002, 0.024, inside) * (1.1 - buried(x, y)) + 1.6 * own + 1.6 * rough(x, y, 4, 112) - 1;
  },
  colour(x, y) {
    const { inside, own } = cobble(x, y, 5, 111);
    const stone = scaled(rock, 0.8 + 0.2 * own + 0.14 * (grit(x, y, 40, 113) - 0.5));
    const worn = mixed(stone, DUST, 0.12 + 0.26 * own * rough(x, y, 2, 114));
    const dust = scaled(mixed(DUST, EARTH, grit(x, y, 8, 115)), 0.74 + 0.14 * grit(x, y, 44, 116));
    const joint = 1 - smooth(0.002, 0.016, inside);
    return mixed(mixed(worn, dust, buried(x, y) * (0.35 + 0.5 * own)), scaled(dust, 0.62), joint * 0.8);
  },
});
function buried(x: number, y: number): number {
  return smooth(0.42, 0.72, rough(x, y, 1, 117, 4));
}

/** Blades that lean with the wind, over darker roots. */
const grassy = (light: Rgb, dark: Rgb, seed: number, tall: number): Soil => ({
  height: (x, y) => tall * (rough(2 * (x + y), y - x, 4, seed, 3) + 0.8 * rough(x, y, 3, seed + 4, 2)),
  colour(x, y) {
    const blades = grit(x, y, 36, seed + 6) * 0.55 + grit(x, y, 18, seed + 7) * 0.45;
    const patch = smooth(0.3, 0.7, rough(x, y, 2, seed + 8));
    return scaled(mixed(dark, light, 0.25 + 0.5 * blades + 0.3 * patch - 0.15), 0.95);
  },
});

const thicket: Soil = {
  ...grassy([70, 70, 50], [40, 42, 34], 121, 6),
  colour(x, y) {
    const grass = grassy([70, 70, 50], [40, 42, 34], 121, 6).colour(x, y);
    const leaves = scaled(EARTH, 0.62 + 0.3 * grit(x, y, 30, 122));
    return mixed(grass, leaves, 0.75 * smooth(0.4, 0.68, rough(x, y, 1, 123, 4)));
  },
};

const planks = (seed: number): Soil => {
  const board = (y: number) => ({ row: Math.floor(y * 7), edge: Math.abs(((y * 7) % 1) - 0.5) * 2 });
  const nail = (x: number, y: number) => Math.hypot(((x * 2) % 1) - 0.06, (((y * 7) % 1) - 0.5) / 3.5) < 0.022;
  return {
    height: (x, y) => 3 * (1 - smooth(0.84, 1, board(y).edge)) + 0.8 * grit(x * 0.125, y, 56, seed),
    colour(x, y) {
      const { row, edge } = board(y);
      const own = noise(row % (7 * PATTERN), Math.floor(x), seed + 1);
      const vein = noise(x * 5, y * 56, seed + 2, PATTERN * 56);
      if (nail(x, y)) return [40, 40, 44];
      return scaled(PLANK, (0.66 + 0.3 * own + 0.26 * vein) * (1 - 0.55 * smooth(0.86, 1, edge)));
    },
  };
};

const ashGrass: Soil = {
  height: (x, y) =>
    3.4 * rough(x, y, 3, 141, 4) + 2.4 * grit(x + y, y, 20, 142) * smooth(0.4, 0.62, rough(x, y, 2, 143)),
  colour(x, y) {
    const grown = smooth(0.4, 0.62, rough(x, y, 2, 143));
    const blades = grit(x, y, 36, 144) * 0.6 + grit(x, y, 16, 145) * 0.4;
    const ground = scaled(mixed(ASH, EARTH, rough(x, y, 1, 146)), 0.84 + 0.2 * grit(x, y, 40, 147));
    return mixed(ground, mixed(DARK_GRASS, GRASS, blades), 0.12 + grown * 0.5);
  },
};

const track: Soil = {
  height: (x, y) => 3.2 * rough(x, y, 2, 151, 4) + 2.2 * strewn(x, y, 8, 152, 0.72) + grit(x, y, 30, 153) - 0.6,
  colour(x, y) {
    const stone = strewn(x, y, 8, 152, 0.72);
    const dust = mixed(DUST, EARTH, smooth(0.35, 0.7, rough(x, y, 2, 154)));
    return scaled(mixed(dust, SLATE, stone * 0.75), 0.88 + 0.2 * grit(x, y, 44, 155));
  },
};

/** The track outside the gate is the field's, so that the road runs on from one level into the other. */
export const TOWN_SOILS: Soils = {
  earth: trodden,
  path: track,
  paving: flags(SLATE),
  wild: thicket,
  boards: planks(131),
};

const stream: Soil = {
  height: (x, y) => 1.5 + 1.6 * rough(x * 4, y, 2, 161, 2),
  colour(x, y) {
    const wave = grit(x * 3, y, 4, 162) * 0.55 + grit(x * 3, y, 9, 163) * 0.45;
    const crest = smooth(0.66, 0.95, wave);
    return mixed(mixed([16, 24, 32], [34, 50, 60], rough(x, y, 1, 164)), [96, 116, 126], crest * 0.42);
  },
  wet: true,
};

/** Short waves with broken light on their crests. */
const sea: Soil = {
  height: (x, y) => 1.5 + 3.4 * rough(x + y, y * 2, 2, 165, 3),
  colour(x, y) {
    const wave = rough(x + y, y * 2, 2, 165, 3);
    const glitter = smooth(0.6, 0.9, grit(x * 2 + y, y * 3, 5, 166) * 0.6 + grit(x + y, y * 2, 13, 167) * 0.4);
    const water = mixed([22, 50, 72], [29, 68, 94], smooth(0.25, 0.75, wave));
    return mixed(water, [150, 186, 214], glitter * 0.4 * smooth(0.4, 0.7, wave));
  },
  wet: true,
};

const SAND: Rgb = [134, 118, 92];

const sand: Soil = {
  height: (x, y) => 3 * rough(x, y, 2, 168, 3) + 1.2 * strewn(x, y, 8, 169, 0.9) + 0.6 * grit(x, y, 36, 170),
  colour(x, y) {
    const shell = strewn(x, y, 8, 169, 0.9);
    const damp = mixed(SAND, DUST, smooth(0.35, 0.7, rough(x, y, 1, 176)));
    return scaled(mixed(damp, [176, 172, 160], shell * 0.6), 0.84 + 0.18 * grit(x, y, 48, 177));
  },
};

export const HAVEN_SOILS: Soils = {
  earth: sand,
  path: flags([122, 124, 130]),
  water: sea,
  wild: grassy([84, 90, 60], [52, 58, 42], 178, 6),
  boards: planks(131),
  bridge: planks(181),
};

const brokenSlabs: Soil = {
  height(x, y) {
    const { inside, own } = slab(x, y, 2, 171);
    const sunk = own < 0.3 ? -3 : 0;
    return 5 * smooth(0.006, 0.03, inside) + sunk + 1.6 * rough(x, y, 6, 173);
  },
  colour(x, y) {
    const { inside, own } = slab(x, y, 2, 171);
    const bare = scaled(mixed(SLATE, DUST, 0.35), 0.76 + 0.3 * own + 0.14 * (grit(x, y, 36, 174) - 0.5));
    const grown = own < 0.3 ? 0.85 : smooth(0.45, 0.7, rough(x, y, 2, 175)) * 0.6;
    return mixed(mixed(bare, DARK_GRASS, grown), [30, 32, 28], 1 - smooth(0.006, 0.02, inside));
  },
};

export const FIELD_SOILS: Soils = {
  earth: ashGrass,
  path: track,
  water: stream,
  wild: thicket,
  boards: brokenSlabs,
  bridge: planks(181),
};

/** Only some of the slabs have cracked. */
const cracked = (x: number, y: number, own: number): number =>
  own > 0.62 ? 1 - smooth(0, 0.016, Math.abs(rough(x, y, 2, 193, 4) - 0.5)) : 0;

const cryptSlabs: Soil = {
  height(x, y) {
    const { inside, own } = slab(x, y, 2, 191);
    return 4 * smooth(0.003, 0.024, inside) + 1.8 * own + 1.6 * rough(x, y, 8, 194) - 2 * cracked(x, y, own);
  },
  colour(x, y) {
    const { inside, own } = slab(x, y, 2, 191);
    const stone = mixed([70, 72, 80], [80, 68, 60], smooth(0.35, 0.65, rough(x, y, 1, 195)));
    const bare = scaled(
      stone,
      0.82 + 0.2 * own + 0.16 * (grit(x, y, 40, 196) - 0.5) - 0.2 * smooth(0.5, 0.7, rough(x, y, 3, 198)),
    );
    const joint = 1 - smooth(0.002, 0.014, inside);
    return mixed(bare, [26, 24, 25], Math.max(cracked(x, y, own) * 0.5, joint * 0.85));
  },
  embers(x, y) {
    const { inside } = slab(x, y, 2, 191);
    const warm = smooth(0.6, 0.72, rough(x, y, 1, 197, 2));
    return warm * (1 - smooth(0.002, 0.012, inside)) * (0.4 + 0.5 * grit(x, y, 7, 199));
  },
};

const rock: Soil = { height: () => 0, colour: () => [0, 0, 0] };

export const CRYPT_SOILS: Soils = { earth: cryptSlabs, wild: rock };
