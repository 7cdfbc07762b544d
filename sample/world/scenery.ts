/**
 * A map's scenery: walls along a tile's far edges, posts, roofs, trees, rocks and furniture. All are 3D models in
 * tile space, rendered and cut into tiles.
 */

import { fractal } from "../art/noise.ts";
import { dithered } from "../art/painting.ts";
import { RAMPS } from "../art/palette.ts";
import { photograph, type Scene } from "../art/photograph.ts";
import { type Picture, paint, picture } from "../art/picture.ts";
import type { Point, Solid } from "../art/solids.ts";
import type { Tile } from "../writers/dt1.ts";
import { STANDS, type Standing } from "./plan.ts";

/** Index 0 is clear in tiles, so what is black takes the next darkest. */
const BLACK = RAMPS.grey[0]!;

/** Pixels from one corner of a tile to the next, along each axis. */
const EDGE = 80;

/** A place on a tile, in tiles from its top corner and pixels up. */
export const onTile = (x: number, y: number, z = 0): Point => [(x - y) * EDGE, (x + y) * EDGE, z];
/** Ways along the ground: towards the lower right, and towards the lower left. */
export const EAST: Point = [Math.SQRT1_2, Math.SQRT1_2, 0];
export const SOUTH: Point = [-Math.SQRT1_2, Math.SQRT1_2, 0];
/** Pixels from one corner of a tile to the next, over the ground. */
export const SPAN = EDGE * Math.SQRT2;

/** Walls are drawn 80 rows lower than floors, so their tiles count from there; the top corner stands at column 80. */
const CORNER = { column: 80, row: -80 };

/** A picture of a set that stands on a tile, in the tile's own columns and rows, cut to a range of columns. */
export function setPicture(
  { solids, lamps = [] }: Scene,
  from = Number.NEGATIVE_INFINITY,
  to = Number.POSITIVE_INFINITY,
): Picture {
  const { painting, left, top } = photograph(solids, { lamps, samples: 2, hollow: 9 });
  const first = Math.max(left + CORNER.column, from);
  const width = Math.min(left + CORNER.column + painting.width, to) - first;
  const shift = first - left - CORNER.column;
  const bottom = top + CORNER.row + painting.height - 1;
  return paint(picture(width, painting.height, first, bottom), (x, y) => {
    const at = (y * painting.width + x + shift) * 4;
    const { data } = painting;
    if (data[at + 3]! < 0.5) return undefined;
    // Neighbours share the grain of the dither.
    return dithered(data[at]!, data[at + 1]!, data[at + 2]!, (x + first) & 7, (y + top + 800) & 7) || BLACK;
  });
}

/** Subtiles that nobody can walk on. */
const blocked = (rule: (x: number, y: number) => boolean): number[] =>
  Array.from({ length: 25 }, (_, i) => (rule(i % 5, Math.floor(i / 5)) ? 1 : 0));

const LEFT_WALL = blocked((x) => x === 0);
const RIGHT_WALL = blocked((_, y) => y === 0);

/**
 * A piece of wall as it runs over one tile: `along` leads from its first corner to the next, `across`
 * into the tile. `n` numbers the tile, so that pieces can differ.
 */
export type Wall = (from: Point, along: Point, across: Point, n: number) => readonly Solid[];

/**
 * The tiles of one wall: two of each side, and a corner in its two halves. Each is cut out of the middle
 * of a longer wall, so that the pieces join without a seam.
 */
export function wallTiles(main: number, wall: Wall): Tile[] {
  const run = (side: "left" | "right", n: number) =>
    [-1, 0, 1].flatMap((tile) =>
      side === "left"
        ? wall(onTile(0, tile), SOUTH, EAST, tile === 0 ? n : 0)
        : wall(onTile(tile, 0), EAST, SOUTH, tile === 0 ? n : 0),
    );
  const left = (n: number) => setPicture({ solids: run("left", n) }, 0, 80);
  const right = (n: number) => setPicture({ solids: run("right", n) }, 80, 160);
  const tile = (orientation: number, sub: number, direction: number, subtiles: number[], image: Picture): Tile => ({
    orientation,
    main,
    sub,
    direction,
    rarity: 1,
    subtiles,
    picture: image,
  });
  const both = LEFT_WALL.map((flag, i) => flag | RIGHT_WALL[i]!);
  const lefts = [left(0), left(1)];
  const rights = [right(0), right(1)];
  return [
    ...lefts.map((image, n) => tile(1, n, 1, LEFT_WALL, image)),
    ...rights.map((image, n) => tile(2, n, 2, RIGHT_WALL, image)),
    tile(3, 0, 3, both, lefts[0]!),
    tile(4, 0, 3, RIGHT_WALL, rights[0]!),
  ];
}

/** A post on the tile's top corner. */
export const postTile = (main: number, set: Scene): Tile => ({
  orientation: 7,
  main,
  sub: 0,
  direction: 4,
  rarity: 1,
  subtiles: blocked((x, y) => x === 0 && y === 0),
  picture: setPicture(set),
});

/** Whoever stands on a tile is drawn in front of its scenery, so most scenery stands at the back, a subtile off the middle. */
const AT_THE_BACK = blocked((x, y) => x < 3 && y < 3);
/** So far up its picture moves: a subtile has 16 rows, and a tile is drawn 12 above the units that stand on it. */
const ROWS_BACK = 16 - 12;

/** Tiles of free-standing scenery, one per kind. With a rule for what it takes, it stands where its set has it. */
export const standingTiles = (
  [orientation, main]: Standing,
  sets: readonly Scene[],
  takes?: (x: number, y: number) => boolean,
): Tile[] =>
  sets.map((set, sub) => {
    const image = setPicture(set);
    return {
      orientation,
      main,
      sub,
      direction: 5,
      rarity: 1,
      subtiles: takes ? blocked(takes) : AT_THE_BACK,
      picture: takes ? image : { ...image, offsetY: image.offsetY - ROWS_BACK },
    };
  });

/** Small scenery that doesn't block. */
export const litter = (scenes: readonly Scene[]): Tile[] => standingTiles(STANDS.litter, scenes, () => false);

/** The roof of a house, cut into its tiles: each takes what lies over it at the height of the eaves. */
export function roofTiles(main: number, across: number, down: number, eaves: number, set: Scene): Tile[] {
  const { painting, left, top } = photograph(set.solids, { samples: 2, hollow: 9 });
  const raised = Math.round((eaves * Math.sqrt(3)) / 2);
  const owner = (column: number, row: number): number => {
    const x = column / 160 + (row + raised) / 80;
    const y = (row + raised) / 80 - column / 160;
    const within = (n: number, size: number) => Math.max(0, Math.min(size - 1, Math.floor(n)));
    return within(y, down) * across + within(x, across);
  };
  const owners = new Int16Array(painting.width * painting.height).fill(-1);
  for (let at = 0; at < owners.length; at++) {
    if (painting.data[at * 4 + 3]! < 0.5) continue;
    owners[at] = owner((at % painting.width) + 0.5 + left, Math.floor(at / painting.width) + 0.5 + top);
  }
  return Array.from({ length: across * down }, (_, sub): Tile => {
    // From the tile's own floor corner, as if it lay on the ground.
    const shiftX = 80 - ((sub % across) - Math.floor(sub / across)) * 80;
    const shiftY = raised - ((sub % across) + Math.floor(sub / across)) * 40;
    const box = { left: 1e9, top: 1e9, right: -1, bottom: -1 };
    owners.forEach((own, at) => {
      if (own !== sub) return;
      const [x, y] = [at % painting.width, Math.floor(at / painting.width)];
      box.left = Math.min(box.left, x);
      box.right = Math.max(box.right, x);
      box.top = Math.min(box.top, y);
      box.bottom = Math.max(box.bottom, y);
    });
    const image = picture(
      box.right - box.left + 1,
      box.bottom - box.top + 1,
      box.left + left + shiftX,
      box.bottom + top + shiftY,
    );
    paint(image, (x, y) => {
      const at = (y + box.top) * painting.width + x + box.left;
      if (owners[at] !== sub) return undefined;
      const [red, green, blue] = painting.data.subarray(at * 4, at * 4 + 3);
      return dithered(red!, green!, blue!, (x + box.left + left) & 7, (y + box.top + top) & 7) || BLACK;
    });
    return { orientation: 15, main, sub, direction: 5, rarity: 1, roofHeight: raised, picture: image };
  });
}

/** The shadow of a tree, to the side where those of figures fall. */
export function shadowTile(main: number): Tile {
  const image = paint(picture(210, 100, -56, 6 - ROWS_BACK), (column, row) => {
    const [x, y] = [(column - 90) / 104, (row - 52) / 46];
    return Math.hypot(x, y) + 0.9 * fractal(x * 4 + 9, y * 3 + 9, 245, 4) < 1.05 ? BLACK : undefined;
  });
  return { orientation: 13, main, sub: 0, direction: 5, rarity: 1, picture: image };
}
