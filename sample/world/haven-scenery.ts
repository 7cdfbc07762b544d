/** Saltmere: whitewashed huts under tiles, a quay on piles, boats, and the lighthouse. */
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
  UP,
  upright,
} from "../art/solids.ts";
import type { Tile } from "../writers/dt1.ts";
import { HAVEN } from "./haven.ts";
import { hutTiles } from "./huts.ts";
import { DAUB, IRON, LOG, masonry, ROCK, TIMBER } from "./materials.ts";
import { bareTree, brushTiles, pieces, tuft } from "./nature.ts";
import { STANDS, WALL } from "./plan.ts";
import { litter, onTile, postTile, SPAN, shadowTile, standingTiles, type Wall, wallTiles } from "./scenery.ts";

const MIDDLE = onTile(0.5, 0.5);

const WHITEWASH: Surface = { ...DAUB, colour: [176, 170, 158] };

/** Rows of clay tiles that run down the slope. */
const CLAY: Surface = {
  colour: [124, 74, 58],
  grain: (_x, _y, _z, around, along) => {
    const row = Math.floor(along / 11);
    const column = Math.floor(around / 9 + (row % 2) * 0.5);
    const round = Math.sin((around / 9 + (row % 2) * 0.5 - column) * Math.PI);
    return (0.5 + 0.4 * noise(column * 2.3, row * 3.1, 281) + 0.3 * round) * (along / 11 - row < 0.16 ? 0.6 : 1);
  },
};

/** The edge of the quay and the jetties: a beam on piles that stand in the water. */
const quayEdge =
  (near: boolean): Wall =>
  (from, along, across) => {
    const beam = (z: number, thick: number, depth: number) =>
      block(
        add(add(add(from, along, SPAN / 2), across, depth), UP, z),
        times(along, SPAN / 2),
        times(across, 4),
        [0, 0, thick],
        TIMBER,
      );
    if (!near) return beam(2, 3, 4);
    const piles = [0.25, 0.75].map((part) => {
      const at = add(add(from, along, SPAN * part), across, 5);
      return rod(LOG, 4.6, add(at, UP, -24), add(at, UP, 8));
    });
    return [...beam(1, 4, 0), ...beam(-14, 10, -3), ...piles];
  };
const bollard: Scene = {
  solids: [
    chain(LOG, [0, 3, -22, 6], [0, 3, 15, 5.4]),
    turned([upright(9, 6.4, 6.4, 0, 3), upright(13, 6.4, 6.4, 0, 3)], IRON),
  ],
};

const STONE = masonry([184, 178, 166], 6, 15, 283);
const RED: Surface = { ...STONE, colour: [122, 50, 42] };

/** A white tower with a red band, its fire in an iron cage. */
const LIGHTHOUSE: Scene = (() => {
  const ring = (z: number, size: number) => upright(z, size, size, MIDDLE[0], MIDDLE[1]);
  const part = (from: readonly [number, number], to: readonly [number, number], surface: Surface) =>
    turned([ring(...from), ring(...to)], surface);
  return {
    solids: [
      part([0, 41], [14, 39], ROCK),
      part([14, 39], [14.1, 33], ROCK),
      part([14, 33], [92, 28], STONE),
      part([92, 28], [136, 25], RED),
      part([136, 25], [196, 22], STONE),
      turned([ring(192, 22), ring(200, 30), ring(205, 30), ring(205.1, 0.1)], ROCK),
      turned([ring(205, 13), ring(211, 16), ring(212, 0.1)], IRON),
      turned([ring(210, 11), ring(222, 12), ring(236, 5), ring(242, 0.1)], { colour: [255, 176, 72], glow: 1.3 }),
      ...Array.from({ length: 8 }, (_, i): Solid => {
        const turn = (i / 8) * 2 * Math.PI;
        const [x, y] = [MIDDLE[0] + Math.cos(turn) * 24, MIDDLE[1] + Math.sin(turn) * 24];
        return rod(IRON, 1.5, [x, y, 205], [x, y, 242]);
      }),
      turned([ring(240, 29), ring(246, 26), ring(264, 3), ring(274, 0.4)], { ...CLAY, colour: [86, 88, 96] }),
    ],
    lamps: [{ at: add(MIDDLE, UP, 222), colour: [1.6, 0.86, 0.34], reach: 26 }],
  };
})();

/** An open boat on the water, its bow towards `turn`. */
function boat(turn: number, hasMast: boolean): Scene {
  const ahead: Point = [Math.cos(turn), Math.sin(turn), 0];
  const aside: Point = [-Math.sin(turn), Math.cos(turn), 0];
  const place = (long: number, wide: number, z: number) => add(add(add(MIDDLE, ahead, long), aside, wide), UP, z);
  const LONG = 84;
  const ribs = (shrink: number, keel: number) =>
    Array.from({ length: 13 }, (_, i) => {
      const part = i / 6 - 1;
      const wide = (part > 0 ? 1 - part ** 2.2 : 1 - 0.45 * part ** 4) * 30 * shrink;
      const high = 17 + 11 * Math.max(0, part) ** 2 + 3 * part ** 2;
      return Array.from({ length: 9 }, (_, j) => {
        const side = j / 4 - 1;
        const rake = 18 * Math.max(0, part) ** 3 * (1 - side ** 2);
        return place(
          (part * LONG - rake) * shrink,
          Math.sin((side * Math.PI) / 2) * wide,
          keel + (high - keel) * Math.abs(side) ** 2.4,
        );
      });
    });
  const stern = ribs(1, -4)[0]!;
  const gunwale = (side: 0 | 8) => rod(LOG, 2, ...ribs(1, -4).map((rib) => rib[side]!));
  return {
    solids: [
      net(ribs(1, -4), PAINTED),
      net(ribs(0.93, 3), TIMBER),
      net([stern.slice(0, 5), stern.slice(4).reverse()], PAINTED),
      gunwale(0),
      gunwale(8),
      ...[-46, -8, 30].flatMap((long) =>
        block(place(long, 0, 11), times(ahead, 4), times(aside, 25), [0, 0, 1.2], LOG),
      ),
      ...(hasMast
        ? [
            rod(LOG, 2.4, place(10, 0, 3), place(10, 0, 150)),
            rod(LOG, 1.8, place(-46, 8, 34), place(40, -6, 122)),
            chain(SAIL, [...place(-40, 7, 36), 3], [...place(0, 1, 79), 8], [...place(37, -5, 118), 2.6]),
          ]
        : [rod(LOG, 1.3, place(-42, 14, 19), place(46, 17, 21))]),
    ],
  };
}
const PAINTED: Surface = {
  colour: [70, 98, 112],
  grain: (_x, _y, z) => (z < 2 ? 0.5 : 0.8 + 0.3 * (Math.floor(z / 5) % 2)),
};
const SAIL: Surface = { colour: [188, 172, 140], grain: (x, y, z) => 0.7 + 0.4 * noise(x / 5 + z / 6, y / 5, 284) };

const DUNE_GRASS: Surface["colour"] = [150, 146, 92];

export const havenScenery = (): Tile[] => [
  ...wallTiles(WALL.high, quayEdge(false)),
  ...wallTiles(WALL.front, quayEdge(true)),
  postTile(WALL.high, bollard),
  postTile(WALL.front, bollard),
  ...hutTiles(HAVEN, { daub: WHITEWASH, roof: CLAY }),
  ...standingTiles(STANDS.tree, [bareTree(41, 96), bareTree(42, 84), bareTree(43, 108), bareTree(44, 90)]),
  ...standingTiles(STANDS.lighthouse, [LIGHTHOUSE], () => true),
  ...standingTiles(STANDS.boat, [boat(Math.PI / 4, true), boat((Math.PI * 3) / 4, false)]),
  ...brushTiles(DUNE_GRASS),
  ...litter([
    tuft(71, 60, 30, DUNE_GRASS),
    tuft(72, 46, 24, DUNE_GRASS),
    pieces(73, 5, 2.8, ROCK),
    tuft(74, 70, 34, DUNE_GRASS),
    tuft(75, 40, 20, DUNE_GRASS),
    pieces(76, 6, 2.2, { colour: [176, 170, 156] }),
  ]),
  shadowTile(0),
];
