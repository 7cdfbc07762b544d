/** Kilnmoor: a palisade of logs, timbered huts under straw, and what people live with. */
import { noise } from "../art/noise.ts";
import type { Scene } from "../art/photograph.ts";
import { add, chain, type Solid, type Surface, turned, UP, upright } from "../art/solids.ts";
import type { Tile } from "../writers/dt1.ts";
import { anvil, FORGE, HEARTH, RACK } from "./furnishings.ts";
import { hutTiles } from "./huts.ts";
import { DAUB, IRON, LOG, ROCK, THATCH, TIMBER } from "./materials.ts";
import { bareTree, brushTiles, fir, pieces, rocks, tuft } from "./nature.ts";
import { STANDS, WALL } from "./plan.ts";
import { litter, postTile, SPAN, shadowTile, standingTiles, type Wall, wallTiles } from "./scenery.ts";
import { TOWN } from "./town.ts";

const WEED: Surface["colour"] = [94, 96, 58];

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
      );
    });
    const beams = rails.map((z) => {
      const start = add(add(from, across, 18), UP, z);
      return chain(TIMBER, [...start, 2.6], [...add(start, along, SPAN), 2.6]);
    });
    return [...logs, ...beams];
  };

const wallPost = (high: number, size: number): Scene => ({
  solids: [
    turned(
      [upright(0, size, size, 0, 10), upright(high - 14, size * 0.94, size * 0.94, 0, 10), upright(high, 1, 1, 0, 10)],
      LOG,
    ),
    turned(
      [upright(high * 0.66, size + 0.8, size + 0.8, 0, 10), upright(high * 0.66 + 5, size + 0.8, size + 0.8, 0, 10)],
      IRON,
    ),
  ],
});

export function townScenery(): Tile[] {
  return [
    ...wallTiles(WALL.high, palisade(118, [34, 84])),
    postTile(WALL.high, wallPost(136, 11)),
    ...wallTiles(WALL.front, palisade(38, [])),
    postTile(WALL.front, wallPost(48, 9.5)),
    ...hutTiles(TOWN, { daub: DAUB, roof: THATCH }),
    ...standingTiles(STANDS.tree, [fir(3, 158), fir(8, 170), bareTree(11, 120), fir(21, 146)]),
    ...standingTiles(STANDS.rock, [rocks(1, 24), rocks(2, 19, 0.3), rocks(3, 28), rocks(4, 21, 0.2)]),
    ...standingTiles(STANDS.hearth, [HEARTH]),
    ...standingTiles(STANDS.forge, [FORGE], (x, y) => x < 4 && y < 4),
    ...standingTiles(STANDS.anvil, [{ solids: anvil() }]),
    ...standingTiles(STANDS.rack, [RACK], (x) => x < 3),
    ...brushTiles(WEED),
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
