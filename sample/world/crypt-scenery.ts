/** The Cold Forge: brick halls, pillars, and the hearth that went out. */
import { noise } from "../art/noise.ts";
import type { Scene } from "../art/photograph.ts";
import {
  add,
  ball,
  block,
  chain,
  type Point,
  type Solid,
  type Surface,
  times,
  turned,
  upright,
} from "../art/solids.ts";
import type { Tile } from "../writers/dt1.ts";
import { ASHES, IRON, masonry, onLedge, onWall, ROCK } from "./materials.ts";
import { pieces, rocks } from "./nature.ts";
import { STANDS, WALL } from "./plan.ts";
import { gate } from "./ruin.ts";
import {
  EAST,
  litter,
  onTile,
  postTile,
  SOUTH,
  SPAN,
  setPicture,
  standingTiles,
  type Wall,
  wallTiles,
} from "./scenery.ts";

const BLOCKS = masonry([98, 92, 92], 4, 17, 261);
const CAP: Surface = {
  colour: [92, 89, 92],
  grain: (x, y, z) => 0.66 + 0.36 * onLedge(x, y, z, 9, 262) + 0.24 * onLedge(x, y, z, 30, 263),
  relief: (x, y, z) => 1.6 * onLedge(x, y, z, 16, 264),
};

/** A plinth, courses of stone and a ledge; the second piece has a niche with coals. */
const hallWall =
  (high: number): Wall =>
  (from, along, across, n) => {
    const layer = (low: number, top: number, depth: number, surface: Surface) =>
      block(
        add(add(add(from, along, SPAN / 2), across, 4), [0, 0, (low + top) / 2]),
        times(along, SPAN / 2),
        times(across, depth),
        [0, 0, (top - low) / 2],
        surface,
      );
    if (high < 60) return [...layer(0, high - 5, 9, BLOCKS), ...layer(high - 5, high, 12, CAP)];
    const place = add(add(add(from, along, SPAN / 2), across, 14.5), [0, 0, 41]);
    const niche: Solid[] =
      n === 0
        ? []
        : [
            ...block(place, times(along, 11), times(across, 0.6), [0, 0, 15], SOOT),
            ...[-1, 1].flatMap((side) =>
              block(add(place, along, side * 13), times(along, 2.6), times(across, 2.4), [0, 0, 18], ROCK),
            ),
            ...block(add(place, [0, 0, 1], 18), times(along, 16), times(across, 3), [0, 0, 3], ROCK),
            ...block(add(place, [0, 0, 1], -17), times(along, 17), times(across, 5), [0, 0, 2.4], ROCK),
            ball(add(add(place, across, 1.5), [0, 0, 1], -10), [3.6, 3.6, 4], SKULL),
          ];
    return [...layer(0, 14, 13, CAP), ...layer(14, high - 9, 10, BLOCKS), ...layer(high - 9, high, 14, CAP), ...niche];
  };
const SOOT: Surface = { colour: [26, 22, 22] };
const SKULL: Surface = { colour: [128, 118, 102] };

/** Rock under the near edges of the halls, which fades into the dark. */
const CLIFF: Surface = {
  colour: [92, 84, 82],
  grain: (_x, y, z) => Math.max(0, 1 + z / 74) * (0.4 + 0.9 * onWall(y, z, 7, 266)),
  relief: (_x, y, z) => 6 * onWall(y, z, 6, 267) + 2 * onWall(y, z, 18, 268),
};
function cliffs(): Tile[] {
  const hang = (from: Point, along: Point, across: Point) =>
    block(
      add(add(add(from, along, SPAN / 2), across, 4), [0, 0, -44]),
      times(along, SPAN / 2),
      times(across, 10),
      [0, 0, 44],
      CLIFF,
    );
  const run = (side: "left" | "right") =>
    [-1, 0, 1].flatMap((n) => (side === "left" ? hang(onTile(0, n), SOUTH, EAST) : hang(onTile(n, 0), EAST, SOUTH)));
  const tile = (orientation: number, direction: number, solids: readonly Solid[], from: number, to: number): Tile => ({
    orientation,
    main: 0,
    sub: 0,
    direction,
    rarity: 1,
    picture: setPicture({ solids }, from, to),
  });
  return [
    tile(16, 1, run("left"), 0, 80),
    tile(17, 2, run("right"), 80, 160),
    tile(18, 3, [...run("left"), ...run("right")], 0, 160),
  ];
}

const pier = (high: number, size: number): Scene => {
  const at: Point = [0, 13, 0];
  const part = (low: number, top: number, wide: number, surface: Surface) =>
    block(add(at, [0, 0, (low + top) / 2]), times(EAST, wide), times(SOUTH, wide), [0, 0, (top - low) / 2], surface);
  return {
    solids: [
      ...part(0, 14, size + 4, CAP),
      ...part(14, high - 9, size, BLOCKS),
      ...part(high - 9, high, size + 5, CAP),
    ],
  };
};

const MIDDLE = onTile(0.5, 0.5);
const ring = (z: number, size: number) => upright(z, size, size, MIDDLE[0], MIDDLE[1]);

function pillar(high: number, broken: boolean): Scene {
  const shaft = turned(
    [ring(0, 25), ring(9, 25), ring(10, 20), ring(15, 17), ring(high * 0.5, 15.5), ring(high - (broken ? 0 : 16), 15)],
    COLUMN,
    { around: 8, fold: (turn, n) => (broken && n === 5 ? 0.9 + 0.2 * Math.sin(turn * 19) : 1) },
  );
  const top = broken
    ? turned([ring(high - 1, 14), ring(high + 2, 0.1)], ROCK, { around: 8 })
    : turned([ring(high - 16, 16), ring(high - 8, 22), ring(high, 23), ring(high + 0.1, 0.1)], COLUMN, { around: 8 });
  const iron = turned([ring(high * 0.42, 17.4), ring(high * 0.42 + 7, 17.4)], IRON, { around: 8 });
  const fallen = broken
    ? rocks(9, 11).solids.map((solid) => ({
        ...solid,
        points: solid.points.map((n, i) => n + (i % 3 === 0 ? 24 : i % 3 === 1 ? 16 : 0)),
      }))
    : [];
  return { solids: [shaft, top, iron, ...fallen] };
}
const COLUMN: Surface = {
  colour: [100, 97, 100],
  grain: (x, y, z) => (0.62 + 0.5 * noise(x / 7 + z / 15, y / 7 - z / 19, 263)) * (z % 27 < 1.4 ? 0.5 : 1),
  relief: (x, y, z) => 1.3 * noise(x / 5 + z / 9, y / 5 - z / 8, 264),
};

/** The great hearth, gone grey, with a last glow deep inside. */
const DEAD_HEARTH: Scene = {
  solids: [
    turned(
      [ring(0, 42), ring(16, 40), ring(19, 43), ring(24, 43), ring(24.1, 34), ring(14, 32), ring(14, 0.1)],
      COLUMN,
      { around: 10 },
    ),
    turned([ring(15, 32), ring(20, 17), ring(22, 0.1)], {
      ...ASHES,
      embers: (x, y) => Math.max(0, noise(x / 4, y / 4, 265) - 0.72) * 2.2,
    }),
    ...[0, 1, 2, 3].flatMap((n) => {
      const angle = Math.PI / 4 + (n * Math.PI) / 2;
      const post = (out: number, z: number, size: number) =>
        [MIDDLE[0] + Math.cos(angle) * out, MIDDLE[1] + Math.sin(angle) * out, z, size] as const;
      return [chain(IRON, post(41, 10, 5), post(45, 46, 4.4), post(36, 84, 3), post(22, 104, 1))];
    }),
    ...[-1, 1].map((side) =>
      chain(IRON, [MIDDLE[0] + side * 20, MIDDLE[1] + side * 20, 102, 1], [MIDDLE[0] + side * 5, MIDDLE[1], 62, 1]),
    ),
    turned([ring(44, 9), ring(56, 12), ring(61, 12.6), ring(61, 10), ring(50, 6)], IRON),
  ],
  lamps: [{ at: add(MIDDLE, [0, 0, 24]), colour: [0.7, 0.28, 0.1], reach: 18 }],
};

const DAYLIGHT: Surface = { colour: [104, 128, 150], glow: 0.5, grain: (_x, _y, z) => 0.35 + z / 80 };

export const cryptScenery = (): Tile[] => [
  ...wallTiles(WALL.high, hallWall(76)),
  postTile(WALL.high, pier(80, 11)),
  ...wallTiles(WALL.front, hallWall(24)),
  postTile(WALL.front, pier(32, 11)),
  ...cliffs(),
  ...standingTiles(STANDS.rock, [pillar(128, false), pillar(128, false), pillar(66, true), pillar(128, false)]),
  ...litter([
    pieces(61, 7, 4.6, ROCK),
    pieces(62, 6, 2.8, SKULL),
    pieces(63, 4, 6, ROCK),
    pieces(64, 9, 3, ROCK),
    pieces(65, 4, 3.4, SKULL),
    pieces(66, 10, 2.6, ASHES),
  ]),
  ...standingTiles(STANDS.hearth, [DEAD_HEARTH], () => true),
  ...standingTiles(
    STANDS.stair,
    [gate(BLOCKS, DAYLIGHT, [0.5, 0.65, 0.9])],
    (x, y) => (x === 0 || x === 4 || y < 2) && y < 4,
  ),
];
