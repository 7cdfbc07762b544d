/** Maps as text: one sign a tile, rows along y. The signs say what the ground is and what stands on it. */
import { clamp } from "../../site/lib/numbers.ts";
import { noise } from "../art/noise.ts";
import { mapObject, type Placed } from "./placed.ts";

/** Grounds by their main index in the tile libraries. */
export const GROUND = { earth: 0, path: 1, water: 2, wild: 3, boards: 4, bridge: 5, paving: 6 } as const;
export type Ground = keyof typeof GROUND;

/** Walls by their main index. A front wall stands before its place, so it is low. */
export const WALL = { high: 0, front: 1, house: 2 } as const;

/** Free-standing scenery: orientation, main index and number of kinds. */
export const STANDS = {
  tree: [14, 0, 4],
  rock: [12, 0, 4],
  hearth: [12, 1, 1],
  stair: [12, 2, 1],
  forge: [12, 3, 1],
  anvil: [12, 4, 1],
  stores: [12, 5, 2],
  rack: [12, 6, 1],
  well: [12, 7, 1],
  bed: [12, 8, 1],
  table: [12, 9, 1],
  lighthouse: [12, 10, 1],
  boat: [12, 11, 2],
  /** Nobody gets through it. */
  brush: [12, 12, 3],
  /** Small scenery that doesn't block; the automap leaves it out. */
  litter: [8, 0, 6],
} as const;
export type Standing = (typeof STANDS)[keyof typeof STANDS];

/** The earth's pattern repeats after this many tiles. */
export const PATTERN = 4;

export interface Sign {
  readonly ground: Ground;
  readonly stands?: Standing;
  readonly object?: Placed;
}

/** The signs that all maps share. */
export const COMMON_SIGNS: Readonly<Record<string, Sign>> = {
  ",": { ground: "wild" },
  ".": { ground: "earth" },
  T: { ground: "wild", stands: STANDS.tree },
  t: { ground: "earth", stands: STANDS.tree },
  o: { ground: "earth", stands: STANDS.rock },
  b: { ground: "earth", object: mapObject("barrel") },
};

export interface WorldMap {
  readonly path: string;
  readonly library: string;
  /** Counted from 0; the first act when it says nothing. */
  readonly act0?: number;
  readonly plan: string;
  readonly signs: Readonly<Record<string, Sign>>;
  /** Tiles that the map goes on beyond its plan, in whole rooms: a view of 1920 × 1080 reaches 13 tiles past the hero. */
  readonly rim?: Partial<Record<"left" | "top" | "right" | "bottom", number>>;
  /** Grounds that run out softly over those that come later here. The earth comes last unless it is named. */
  readonly soft: readonly Ground[];
  /** What parts a ground from the one beside it: a wall on its far sides only, or all around it. */
  readonly wall: (here: Ground, beside: Ground) => "behind" | "around" | undefined;
  /** The halls end in a depth: rock hangs down from their near edges. */
  readonly hanging?: boolean;
  /** The part of the open earth that has litter on it. */
  readonly littered: number;
  /** Grounds under a roof. */
  readonly roofed?: Ground;
}

export interface Plan {
  readonly map: WorldMap;
  readonly width: number;
  readonly height: number;
  readonly signAt: (x: number, y: number) => Sign;
  readonly groundAt: (x: number, y: number) => Ground;
}

export function readPlan(map: WorldMap): Plan {
  const { left = 0, top = 0, right = 0, bottom = 0 } = map.rim ?? {};
  const rows = map.plan.trim().split("\n");
  const [across, down] = [rows[0]!.length, rows.length];
  if (rows.some((row) => row.length !== across)) throw new Error(`${map.path} has rows of different lengths`);
  /** Beyond the plan's edge its roads, waters and thickets go on. */
  const signAt = (x: number, y: number): Sign => {
    const [column, row] = [clamp(x - left, 0, across - 1), clamp(y - top, 0, down - 1)];
    const letter = rows[row]![column]!;
    const sign = map.signs[letter];
    if (!sign) throw new Error(`${map.path} has the unknown sign "${letter}" at ${column}, ${row}`);
    const isPlanned = column === x - left && row === y - top;
    if (isPlanned || sign.ground !== "wild") return sign;
    return scatter(x, y, 2) < 0.5 ? COMMON_SIGNS.T! : COMMON_SIGNS[","]!;
  };
  const [width, height] = [left + across + right, top + down + bottom];
  return { map, width, height, signAt, groundAt: (x, y) => signAt(x, y).ground };
}

/** What every tile has, row by row. */
export const eachTile = <T>({ width, height }: Plan, make: (x: number, y: number) => T): T[] =>
  Array.from({ length: width * height }, (_, i) => make(i % width, Math.floor(i / width)));

/** A number from 0 to 1 for every tile. */
export const scatter = (x: number, y: number, seed: number): number => noise(x, y, 301 + seed);
