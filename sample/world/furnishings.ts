/** What people live and work with. */
import { noise } from "../art/noise.ts";
import type { Scene } from "../art/photograph.ts";
import {
  add,
  block,
  chain,
  cross,
  type Point,
  rod,
  type Solid,
  type Surface,
  times,
  turned,
  UP,
  unit,
  upright,
} from "../art/solids.ts";
import { COALS, DARK, IRON, LOG, ROCK, TIMBER } from "./materials.ts";
import { pebble } from "./nature.ts";
import { EAST, onTile, SOUTH } from "./scenery.ts";

const BLANKET: Surface = { colour: [104, 50, 46], grain: (x, y) => 0.8 + 0.3 * noise(x / 3, y / 3, 246) };

type Spot = readonly [x: number, y: number];
const spot = (x: number, y: number): Spot => [(x - y) * 80, (x + y) * 80];
const [SEAT, PLACE, CANDLE] = [spot(0.84, 0.5), spot(0.42, 0.34), spot(0.42, 0.62)];
const stool = [
  [0, 8],
  [15, 7],
  [17, 9],
  [19, 9],
  [19.1, 0.1],
] as const;
const bowl = [
  [33, 2],
  [36, 4.6],
  [36.2, 3.6],
  [34.5, 0.1],
] as const;

const CHARRED: Surface = {
  colour: [58, 46, 42],
  embers: (_x, _y, _z, around, along) => Math.max(0, noise(around / 3, along / 4, 242) - 0.5) * 1.6,
};

const BRICK: Surface = {
  colour: [110, 78, 64],
  grain: (x, y, z) => {
    const course = Math.floor(z / 6);
    const place = (y * Math.SQRT2) / 15 + (course % 2) * 0.5 + 50;
    const joint = z / 6 - course < 0.16 || place - Math.floor(place) < 0.09;
    return (
      (0.62 + 0.6 * noise(Math.floor(place) * 3.1, course * 2.7, 243)) * (joint ? 0.5 : 1) * (1 - 0.1 * noise(x, y, 1))
    );
  },
};

const CLOTH: Surface = { colour: [132, 112, 82], grain: (x, y, z) => 0.75 + 0.4 * noise(x / 4 + z / 6, y / 4, 244) };

export const HEARTH: Scene = {
  solids: [
    ...Array.from({ length: 13 }, (_, i) => {
      const turn = (i / 13) * 2 * Math.PI;
      return pebble(Math.cos(turn) * 27, 80 + Math.sin(turn) * 27, 6.4 + 2 * noise(i * 2.3, 1.5, 241));
    }),
    turned([upright(0.5, 24, 24, 0, 80), upright(3, 12, 12, 0, 80), upright(4, 0.1, 0.1, 0, 80)], COALS),
    ...[0.3, 1.4, 2.5, 3.6, 4.7, 5.8].map((turn) =>
      chain(
        CHARRED,
        [Math.cos(turn) * 21, 80 + Math.sin(turn) * 21, 4, 3.4],
        [Math.cos(turn) * 3, 80 + Math.sin(turn) * 3, 15, 2.6],
      ),
    ),
  ],
  lamps: [{ at: [0, 80, 16], colour: [1.7, 0.8, 0.28], reach: 26 }],
};

/** Brand's furnace and anvil. */
export const FORGE: Scene = {
  solids: [
    ...block(onTile(0.42, 0.42, 26), times(EAST, 30), times(SOUTH, 30), [0, 0, 26], BRICK),
    ...block(onTile(0.42, 0.42, 55), times(EAST, 33), times(SOUTH, 33), [0, 0, 3], ROCK),
    ...block(onTile(0.3, 0.3, 82), times(EAST, 15), times(SOUTH, 15), [0, 0, 26], BRICK),
    ...block(onTile(0.42, 0.42 + 0.275, 22), times(EAST, 17), times(SOUTH, 1), [0, 0, 13], COALS),
    ...block(onTile(0.42 + 0.275, 0.42, 22), times(EAST, 1), times(SOUTH, 17), [0, 0, 13], COALS),
  ],
  lamps: [{ at: onTile(0.85, 0.85, 20), colour: [1.6, 0.7, 0.22], reach: 24 }],
};

export const anvil = (): Solid[] => {
  const at = onTile(0.5, 0.5);
  return [
    turned(
      [upright(0, 12, 12, at[0], at[1]), upright(20, 11, 11, at[0], at[1]), upright(20.1, 0.1, 0.1, at[0], at[1])],
      LOG,
    ),
    ...block(add(at, UP, 24), times(EAST, 7), times(SOUTH, 4.5), [0, 0, 4], IRON),
    ...block(add(at, UP, 31), times(EAST, 13), times(SOUTH, 5.5), [0, 0, 3.4], IRON),
    chain(IRON, [...add(add(at, UP, 32), EAST, 12), 3.4], [...add(add(at, UP, 33), EAST, 24), 0.8]),
  ];
};

/** Crates, sacks and a barrel's worth of odds and ends. */
export const stores = (seed: number): Scene => {
  const crate = (x: number, y: number, z: number, size: number, turn: number): Solid[] => {
    const a: Point = [Math.cos(turn), Math.sin(turn), 0];
    const b = cross(UP, a);
    const at = onTile(x, y, z + size);
    return [
      ...block(at, times(a, size), times(b, size), [0, 0, size], TIMBER),
      ...[-1, 1].flatMap((end) =>
        block(add(at, UP, end * size * 0.8), times(a, size + 1), times(b, size + 1), [0, 0, 1.6], LOG),
      ),
    ];
  };
  const sack = (x: number, y: number, size: number) => {
    const at = onTile(x, y);
    return turned(
      [
        upright(0, size, size * 0.9, at[0], at[1]),
        upright(size * 0.8, size * 1.12, size, at[0], at[1]),
        upright(size * 1.7, size * 0.5, size * 0.5, at[0], at[1]),
        upright(size * 2, size * 0.7, size * 0.6, at[0], at[1]),
      ],
      CLOTH,
      { around: 12, fold: (turn) => 1 + 0.06 * Math.sin(turn * 44) },
    );
  };
  return {
    solids:
      seed === 0
        ? [...crate(0.35, 0.4, 0, 15, 0.9), ...crate(0.38, 0.4, 31, 10, 0.3), sack(0.72, 0.55, 9), sack(0.5, 0.8, 8)]
        : [sack(0.35, 0.5, 10), sack(0.55, 0.35, 9), ...crate(0.68, 0.68, 0, 12, 0.5)],
  };
};

/** Spears in a rack. */
export const RACK: Scene = {
  solids: [
    ...[0.2, 0.8].map((y) => chain(TIMBER, [...onTile(0.35, y), 2.6], [...onTile(0.35, y, 46), 2.2])),
    chain(TIMBER, [...onTile(0.35, 0.12, 42), 2.2], [...onTile(0.35, 0.88, 42), 2.2]),
    ...[0.3, 0.42, 0.55, 0.68].flatMap((y) => {
      const foot = onTile(0.55, y, 1);
      const tip = onTile(0.28, y, 78);
      return [
        chain(LOG, [...foot, 1.2], [...tip, 1.1]),
        chain(IRON, [...tip, 2.6], [...add(tip, unit(add(tip, foot, -1)), 11), 0.3]),
      ];
    }),
  ],
};

/** The square's well. */
export const WELL: Scene = {
  solids: [
    turned(
      [
        upright(0, 27, 27, 0, 80),
        upright(22, 26, 26, 0, 80),
        upright(23, 25, 25, 0, 80),
        upright(23, 18, 18, 0, 80),
        upright(8, 18, 18, 0, 80),
        upright(8, 0.1, 0.1, 0, 80),
      ],
      ROCK,
    ),
    turned([upright(9, 17.5, 17.5, 0, 80), upright(9.1, 0.1, 0.1, 0, 80)], DARK),
    ...[-1, 1].map((side) => chain(TIMBER, [side * 25, 80, 0, 3.2], [side * 25, 80, 66, 2.8])),
    chain(TIMBER, [-29, 80, 64, 3], [29, 80, 64, 3]),
    chain(CLOTH, [4, 80, 62, 0.7], [4, 80, 36, 0.7]),
    turned([upright(28, 4.6, 4.6, 4, 80), upright(37, 5.4, 5.4, 4, 80), upright(37, 4.4, 4.4, 4, 80)], TIMBER),
  ],
};

export const BED: Scene = {
  solids: [
    ...block(onTile(0.5, 0.5, 9), times(EAST, 24), times(SOUTH, 42), [0, 0, 4], TIMBER),
    ...block(onTile(0.5, 0.5, 15), times(EAST, 21), times(SOUTH, 39), [0, 0, 3], CLOTH),
    ...block(onTile(0.5, 0.6, 19), times(EAST, 22), times(SOUTH, 28), [0, 0, 2], BLANKET),
    ...block(onTile(0.5, 0.24, 20), times(EAST, 15), times(SOUTH, 7), [0, 0, 3], CLOTH),
    ...[0.11, 0.89].flatMap((y) => block(onTile(0.5, y, 15), times(EAST, 25), times(SOUTH, 2), [0, 0, 15], TIMBER)),
  ],
};

/** A table with a candle, and a stool. */
export const TABLE: Scene = {
  solids: [
    ...block(onTile(0.42, 0.5, 31), times(EAST, 21), times(SOUTH, 33), [0, 0, 2], TIMBER),
    ...[-1, 1].flatMap((a) =>
      [-1, 1].map((b) => {
        const [x, y] = add(add(onTile(0.42, 0.5), EAST, a * 17), SOUTH, b * 28);
        return rod(TIMBER, 2.4, [x, y, 0], [x, y, 30]);
      }),
    ),
    turned(
      stool.map(([z, size]) => upright(z, size, size, ...SEAT)),
      LOG,
    ),
    turned(
      bowl.map(([z, size]) => upright(z, size, size, ...PLACE)),
      BRICK,
    ),
    chain(CLOTH, [...CANDLE, 33, 1.5], [...CANDLE, 41, 1.4]),
    chain({ colour: [255, 190, 90], glow: 1.4 }, [...CANDLE, 43, 1], [...CANDLE, 46, 0.4]),
  ],
  lamps: [{ at: [...CANDLE, 46], colour: [1.1, 0.6, 0.24], reach: 16 }],
};
