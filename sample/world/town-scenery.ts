/** Kilnmoor: a palisade of logs, timbered huts under straw, and what people live with. */
import { noise } from "../art/noise.ts";
import type { Scene } from "../art/photograph.ts";
import {
  add,
  block,
  chain,
  net,
  type Point,
  rod,
  type Solid,
  type Surface,
  times,
  turned,
  upright,
} from "../art/solids.ts";
import type { Tile } from "../writers/dt1.ts";
import { anvil, BED, FORGE, HEARTH, RACK, stores, TABLE, WELL } from "./furnishings.ts";
import { houseSizes } from "./houses.ts";
import { DAUB, IRON, LOG, ROCK, THATCH, TIMBER } from "./materials.ts";
import { bareTree, fir, pebble, pieces, rocks, tuft } from "./nature.ts";
import { readPlan, STANDS, WALL } from "./plan.ts";
import {
  litter,
  onTile,
  postTile,
  roofTiles,
  SPAN,
  shadowTile,
  standingTiles,
  type Wall,
  wallTiles,
} from "./scenery.ts";
import { TOWN } from "./town.ts";

const JARS: readonly Surface[] = [{ colour: [132, 82, 52] }, { colour: [92, 104, 88] }, { colour: [150, 126, 88] }];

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
      ? [rod([middle(0.06, 14, 8), middle(0.44, 14, 50)], 2.6, TIMBER)]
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
      rod([a, top], 3.2, TIMBER),
      rod([b, top], 3.2, TIMBER),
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

export function townScenery(): Tile[] {
  return [
    ...wallTiles(WALL.high, palisade(118, [34, 84])),
    postTile(WALL.high, wallPost(136, 11)),
    ...wallTiles(WALL.front, palisade(38, [])),
    postTile(WALL.front, wallPost(48, 9.5)),
    ...wallTiles(WALL.house, hutWall),
    postTile(WALL.house, hutPost),
    ...houseSizes(readPlan(TOWN)).flatMap(({ across, down }, main) =>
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
    ...standingTiles(STANDS.bed[0], STANDS.bed[1], [BED], (x) => x > 0 && x < 4),
    ...standingTiles(STANDS.table[0], STANDS.table[1], [TABLE], (x, y) => x > 0 && y > 0 && y < 4),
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
