/** Kilnmoor: a palisade of logs, timbered huts under straw, and what people live with. */

import { noise } from "../art/noise.ts";
import type { Scene } from "../art/photograph.ts";
import {
  add,
  block,
  chain,
  cross,
  net,
  type Point,
  type Solid,
  type Surface,
  times,
  turned,
  unit,
  upright,
} from "../art/solids.ts";
import type { Tile } from "../writers/dt1.ts";
import { COALS, DARK, DAUB, IRON, LOG, ROCK, THATCH, TIMBER } from "./materials.ts";
import { bareTree, fir, pebble, pieces, rocks, tuft } from "./nature.ts";
import { housesOf, STANDS, WALL } from "./plan.ts";
import {
  EAST,
  litter,
  onTile,
  postTile,
  roofTiles,
  SOUTH,
  SPAN,
  shadowTile,
  standingTiles,
  type Wall,
  wallTiles,
} from "./scenery.ts";
import { TOWN } from "./town.ts";

const JARS: readonly Surface[] = [{ colour: [132, 82, 52] }, { colour: [92, 104, 88] }, { colour: [150, 126, 88] }];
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

const WEED: Surface["colour"] = [94, 96, 58];

const UP: Point = [0, 0, 1];
const LOGS = 5;

/** Pointed logs side by side, tied to rails. */
const palisade =
  (high: number, rails: readonly number[]): Wall =>
  (from, along, across, n) => {
    const step = SPAN / LOGS;
    const logs = Array.from({ length: LOGS }, (_, i): Solid => {
      const chance = (k: number) => noise(i * 5.7 + n * 31, k + 0.5, 221);
      const at = add(add(from, along, (i + 0.5) * step), across, 8 + 2 * chance(1));
      const top = high * (0.9 + 0.2 * chance(2));
      const r = 8.3;
      return turned(
        [
          upright(0, r, r, at[0], at[1]),
          upright(top * 0.5, r * 0.97, r * 0.97, at[0], at[1]),
          upright(top - 11, r * 0.93, r * 0.93, at[0], at[1]),
          upright(top, 0.8, 0.8, at[0], at[1]),
        ],
        LOG,
        { around: 12 },
      );
    });
    const beams = rails.map((z) => {
      const start = add(add(from, across, 18), UP, z);
      return chain(
        [
          [...start, 2.6],
          [...add(start, along, SPAN), 2.6],
        ],
        TIMBER,
        { around: 7 },
      );
    });
    return [...logs, ...beams];
  };

const EAVES = 104;

/** Daub between timbers; the second piece has a shelf. */
const hutWall: Wall = (from, along, across, n) => {
  const middle = (part: number, depth: number, z: number) =>
    add(add(add(from, along, SPAN * part), across, depth), UP, z);
  const post = (part: number) =>
    block(middle(part, 9, EAVES / 2), times(along, 4.5), times(across, 5), [0, 0, EAVES / 2], TIMBER);
  const beam = (z: number) =>
    block(middle(0.5, 10, z), times(along, SPAN / 2), times(across, 4.6), [0, 0, 3.4], TIMBER);
  const brace =
    n === 0
      ? [
          chain(
            [
              [...middle(0.06, 14, 8), 2.6],
              [...middle(0.44, 14, 50), 2.6],
            ],
            TIMBER,
            { around: 6 },
          ),
        ]
      : [
          ...block(middle(0.5, 20, 66), times(along, 34), times(across, 7), [0, 0, 1.6], TIMBER),
          ...[-24, -12, 3, 17, 26].map((at, i) => {
            const place = add(middle(0.5, 20, 68), along, at);
            return turned(
              [
                upright(place[2], 3.6, 3.6, place[0], place[1]),
                upright(place[2] + 7 + (i % 3) * 2, 4, 4, place[0], place[1]),
                upright(place[2] + 9 + (i % 3) * 2, 2, 2, place[0], place[1]),
              ],
              JARS[i % JARS.length]!,
              { around: 8 },
            );
          }),
        ];
  return [
    ...block(middle(0.5, 8, EAVES / 2), times(along, SPAN / 2), times(across, 3), [0, 0, EAVES / 2], DAUB),
    ...post(0),
    ...post(1),
    ...[4, 54, EAVES - 3].flatMap(beam),
    ...brace,
  ];
};

const hutPost: Scene = {
  solids: [
    chain(
      [
        [...onTile(-0.04, -0.04), 5],
        [...onTile(-0.04, -0.04, EAVES), 4.4],
      ],
      TIMBER,
      { around: 9 },
    ),
    pebble(0, -5, 7),
  ],
};
const wallPost = (high: number, size: number): Scene => ({
  solids: [
    turned(
      [upright(0, size, size, 0, 10), upright(high - 14, size * 0.94, size * 0.94, 0, 10), upright(high, 1, 1, 0, 10)],
      LOG,
      { around: 14 },
    ),
    turned(
      [upright(high * 0.66, size + 0.8, size + 0.8, 0, 10), upright(high * 0.66 + 5, size + 0.8, size + 0.8, 0, 10)],
      IRON,
      { around: 14 },
    ),
  ],
});

/** A straw roof over `across` × `down` tiles, its ridge along the longer side. */
function thatched(across: number, down: number): Scene {
  const over = 0.26;
  const ridge = EAVES + 30 + 24 * Math.min(across, down);
  const long = across >= down;
  const [length, width] = long ? [across, down] : [down, across];
  const place = (along: number, side: number, z: number): Point =>
    long ? onTile(along, side, z) : onTile(side, along, z);
  const slope = (side: -1 | 1): Solid => {
    const rows = Array.from({ length: 9 }, (_, i) => {
      const part = i / 8;
      const sag = Math.sin(part * Math.PI) * -5;
      return Array.from({ length: 8 * length + 1 }, (_, j) => {
        const along = -over + ((length + 2 * over) * j) / (8 * length);
        const ragged = part === 1 ? 3 * noise(j * 1.7, side + 5, 231) : 0;
        const out = width / 2 + side * part * (width / 2 + over);
        return place(
          along,
          out,
          ridge + (EAVES - 12 - ridge) * part + sag - ragged + 2 * noise(along * 2, part * 3, 232),
        );
      });
    });
    return net(rows, THATCH);
  };
  const gable = (end: 0 | 1): Solid[] => {
    const at = end * length + (end ? 0.06 : -0.06);
    const [a, b, top] = [place(at, 0, EAVES - 4), place(at, width, EAVES - 4), place(at, width / 2, ridge - 12)];
    return [
      net(
        [
          [a, b],
          [top, top],
        ],
        TIMBER,
      ),
      chain(
        [
          [...a, 3.2],
          [...top, 3.2],
        ],
        TIMBER,
        { around: 6 },
      ),
      chain(
        [
          [...b, 3.2],
          [...top, 3.2],
        ],
        TIMBER,
        { around: 6 },
      ),
    ];
  };
  const crest = chain(
    Array.from(
      { length: 7 },
      (_, i) =>
        [
          ...place(-over + ((length + 2 * over) * i) / 6, width / 2, ridge + 1.5 - Math.sin((i / 6) * Math.PI) * 3),
          4.6,
        ] as const,
    ),
    { ...THATCH, colour: [94, 78, 54] },
    { around: 9 },
  );
  return { solids: [slope(-1), slope(1), ...gable(0), ...gable(1), crest] };
}

const HEARTH: Scene = {
  solids: [
    ...Array.from({ length: 13 }, (_, i) => {
      const turn = (i / 13) * 2 * Math.PI;
      return pebble(Math.cos(turn) * 27, 80 + Math.sin(turn) * 27, 6.4 + 2 * noise(i * 2.3, 1.5, 241));
    }),
    turned([upright(0.5, 24, 24, 0, 80), upright(3, 12, 12, 0, 80), upright(4, 0.1, 0.1, 0, 80)], COALS, {
      around: 20,
    }),
    ...[0.3, 1.4, 2.5, 3.6, 4.7, 5.8].map((turn) =>
      chain(
        [
          [Math.cos(turn) * 21, 80 + Math.sin(turn) * 21, 4, 3.4],
          [Math.cos(turn) * 3, 80 + Math.sin(turn) * 3, 15, 2.6],
        ],
        CHARRED,
        { around: 7 },
      ),
    ),
  ],
  lamps: [{ at: [0, 80, 16], colour: [1.7, 0.8, 0.28], reach: 26 }],
};

/** Brand's furnace and anvil. */
const FORGE: Scene = {
  solids: [
    ...block(onTile(0.42, 0.42, 26), times(EAST, 30), times(SOUTH, 30), [0, 0, 26], BRICK),
    ...block(onTile(0.42, 0.42, 55), times(EAST, 33), times(SOUTH, 33), [0, 0, 3], ROCK),
    ...block(onTile(0.3, 0.3, 82), times(EAST, 15), times(SOUTH, 15), [0, 0, 26], BRICK),
    ...block(onTile(0.42, 0.42 + 0.275, 22), times(EAST, 17), times(SOUTH, 1), [0, 0, 13], COALS),
    ...block(onTile(0.42 + 0.275, 0.42, 22), times(EAST, 1), times(SOUTH, 17), [0, 0, 13], COALS),
  ],
  lamps: [{ at: onTile(0.85, 0.85, 20), colour: [1.6, 0.7, 0.22], reach: 24 }],
};

const anvil = (): Solid[] => {
  const at = onTile(0.5, 0.5);
  return [
    turned(
      [upright(0, 12, 12, at[0], at[1]), upright(20, 11, 11, at[0], at[1]), upright(20.1, 0.1, 0.1, at[0], at[1])],
      LOG,
      { around: 12 },
    ),
    ...block(add(at, UP, 24), times(EAST, 7), times(SOUTH, 4.5), [0, 0, 4], IRON),
    ...block(add(at, UP, 31), times(EAST, 13), times(SOUTH, 5.5), [0, 0, 3.4], IRON),
    chain(
      [
        [...add(add(at, UP, 32), EAST, 12), 3.4],
        [...add(add(at, UP, 33), EAST, 24), 0.8],
      ],
      IRON,
      { around: 8 },
    ),
  ];
};

/** Crates, sacks and a barrel's worth of odds and ends. */
const stores = (seed: number): Scene => {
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
const RACK: Scene = {
  solids: [
    ...[0.2, 0.8].map((y) =>
      chain(
        [
          [...onTile(0.35, y), 2.6],
          [...onTile(0.35, y, 46), 2.2],
        ],
        TIMBER,
        { around: 7 },
      ),
    ),
    chain(
      [
        [...onTile(0.35, 0.12, 42), 2.2],
        [...onTile(0.35, 0.88, 42), 2.2],
      ],
      TIMBER,
      { around: 7 },
    ),
    ...[0.3, 0.42, 0.55, 0.68].flatMap((y) => {
      const foot = onTile(0.55, y, 1);
      const tip = onTile(0.28, y, 78);
      return [
        chain(
          [
            [...foot, 1.2],
            [...tip, 1.1],
          ],
          LOG,
          { around: 6 },
        ),
        chain(
          [
            [...tip, 2.6],
            [...add(tip, unit(add(tip, foot, -1)), 11), 0.3],
          ],
          IRON,
          { around: 6 },
        ),
      ];
    }),
  ],
};

/** The square's well. */
const WELL: Scene = {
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
      { around: 22 },
    ),
    turned([upright(9, 17.5, 17.5, 0, 80), upright(9.1, 0.1, 0.1, 0, 80)], DARK, { around: 16 }),
    ...[-1, 1].map((side) =>
      chain(
        [
          [side * 25, 80, 0, 3.2],
          [side * 25, 80, 66, 2.8],
        ],
        TIMBER,
        { around: 8 },
      ),
    ),
    chain(
      [
        [-29, 80, 64, 3],
        [29, 80, 64, 3],
      ],
      TIMBER,
      { around: 8 },
    ),
    chain(
      [
        [4, 80, 62, 0.7],
        [4, 80, 36, 0.7],
      ],
      CLOTH,
      { around: 5 },
    ),
    turned([upright(28, 4.6, 4.6, 4, 80), upright(37, 5.4, 5.4, 4, 80), upright(37, 4.4, 4.4, 4, 80)], TIMBER, {
      around: 10,
    }),
  ],
};

export function townScenery(): Tile[] {
  return [
    ...wallTiles(WALL.high, palisade(118, [34, 84])),
    postTile(WALL.high, wallPost(136, 11)),
    ...wallTiles(WALL.front, palisade(38, [])),
    postTile(WALL.front, wallPost(48, 9.5)),
    ...wallTiles(WALL.house, hutWall),
    postTile(WALL.house, hutPost),
    ...housesOf(TOWN).sizes.flatMap(({ across, down }, main) =>
      roofTiles(main, across, down, EAVES, thatched(across, down)),
    ),
    ...standingTiles(STANDS.tree[0], STANDS.tree[1], [fir(3, 176), fir(8, 204), bareTree(11, 120), fir(21, 150)]),
    ...standingTiles(STANDS.rock[0], STANDS.rock[1], [
      rocks(1, 24),
      rocks(2, 19, 0.3),
      rocks(3, 28),
      rocks(4, 21, 0.2),
    ]),
    ...standingTiles(STANDS.hearth[0], STANDS.hearth[1], [HEARTH]),
    ...standingTiles(STANDS.forge[0], STANDS.forge[1], [FORGE], (x, y) => x < 4 && y < 4),
    ...standingTiles(STANDS.anvil[0], STANDS.anvil[1], [{ solids: anvil() }], (x, y) => x > 0 && x < 4 && y === 2),
    ...standingTiles(STANDS.stores[0], STANDS.stores[1], [stores(0), stores(1)]),
    ...standingTiles(STANDS.rack[0], STANDS.rack[1], [RACK], (x) => x === 1 || x === 2),
    ...standingTiles(STANDS.well[0], STANDS.well[1], [WELL]),
    ...litter([
      tuft(41, 34, 13, WEED),
      pieces(42, 5, 4, ROCK),
      tuft(43, 22, 10, WEED),
      pieces(44, 3, 3.4, ROCK),
      tuft(45, 40, 15, WEED),
      pieces(46, 7, 2.6, ROCK),
    ]),
    shadowTile(0),
  ];
}
