/** The Ashen Reach: dead trees, rocks, what is left of a house, and the way into the rock. */
import { noise } from "../art/noise.ts";
import { add, block, type Solid, type Surface, times } from "../art/solids.ts";
import type { Tile } from "../writers/dt1.ts";
import { masonry, ROCK } from "./materials.ts";
import { bareTree, brushTiles, fir, pieces, rocks, tuft } from "./nature.ts";
import { STANDS, WALL } from "./plan.ts";
import { gate } from "./ruin.ts";
import { litter, postTile, SPAN, shadowTile, standingTiles, type Wall, wallTiles } from "./scenery.ts";

const OLD_STONE = masonry([112, 110, 108], 5, 13, 251);
const COLUMNS = 8;

/** Broken at a different height in every tile, but alike where tiles meet. */
const brokenWall: Wall = (from, along, across, n) =>
  Array.from({ length: COLUMNS }, (_, i): Solid[] => {
    const middle = Math.sin(((i + 0.5) / COLUMNS) * Math.PI);
    const fallen = n === 0 ? 0.25 : 1.1;
    const high = 66 - 40 * middle * fallen + 34 * middle * noise(i * 1.9, n * 3 + 0.5, 252);
    const at = add(add(add(from, along, ((i + 0.5) * SPAN) / COLUMNS), across, 10), [0, 0, high / 2]);
    return block(at, times(along, SPAN / COLUMNS / 2), times(across, 9), [0, 0, high / 2], OLD_STONE);
  }).flat();

const BLACKNESS: Surface = { colour: [20, 15, 14], grain: (_x, _y, z) => Math.max(0.2, 1.6 - z / 34) };

const DRY: Surface["colour"] = [122, 110, 74];
const GREEN: Surface["colour"] = [86, 94, 54];
const BONE: Surface = { colour: [150, 142, 120] };

export const fieldScenery = (): Tile[] => [
  ...wallTiles(WALL.high, brokenWall),
  postTile(WALL.high, {
    solids: [
      ...block([0, 14, 42], [9, 9, 0], [-9, 9, 0], [0, 0, 42], OLD_STONE),
      ...block([0, 14, 86], [11, 11, 0], [-11, 11, 0], [0, 0, 3], ROCK),
    ],
  }),
  ...standingTiles(STANDS.tree, [bareTree(5, 132), bareTree(17, 112), fir(31, 168), bareTree(29, 146)]),
  ...standingTiles(STANDS.rock, [rocks(5, 26, 0.2), rocks(6, 18), rocks(7, 31), rocks(8, 21, 0.3)]),
  ...standingTiles(
    STANDS.stair,
    [gate(OLD_STONE, BLACKNESS, [1.1, 0.5, 0.2])],
    (x, y) => (x === 0 || x === 4 || y < 2) && y < 4,
  ),
  ...brushTiles(DRY),
  ...litter([
    tuft(51, 46, 19, DRY),
    tuft(52, 30, 15, DRY),
    pieces(53, 6, 4.4, ROCK),
    tuft(54, 60, 22, DRY),
    pieces(55, 5, 2.6, BONE),
    tuft(56, 38, 17, GREEN),
  ]),
  shadowTile(0),
];
