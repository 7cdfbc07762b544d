/**
 * Maps as text: one sign a tile, rows along y. The signs say what the ground is and what stands on
 * it; walls and the soft borders between two grounds follow from the neighbours.
 */
import { noise } from "../art/noise.ts";
import type { Cell, MapObject, MapPlan, WallCell } from "../writers/ds1.ts";

/** Grounds by their main index in the tile libraries; a verge is where a path runs out into the wild. */
export const GROUND = { earth: 0, path: 1, water: 2, wild: 3, boards: 4, bridge: 5, verge: 6 } as const;
export type Ground = keyof typeof GROUND;

/** Walls by their main index. A front wall stands before its place, so it is low. */
export const WALL = { high: 0, front: 1, house: 2 } as const;

/** Things that stand on the ground: orientation, main index and number of kinds. */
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
  /** Small things that nobody stumbles over; the automap leaves them out. */
  litter: [8, 0, 6],
} as const;

/** The earth's pattern repeats after this many tiles. */
export const PATTERN = 4;

export interface Sign {
  readonly ground: Ground;
  readonly stands?: (typeof STANDS)[keyof typeof STANDS];
  readonly object?: Omit<MapObject, "x" | "y">;
}

export interface WorldMap {
  readonly path: string;
  readonly library: string;
  /** Counted from 0; the first act when it says nothing. */
  readonly act0?: number;
  readonly plan: string;
  readonly signs: Readonly<Record<string, Sign>>;
  /** Grounds that run out softly over the earth beside them, the stronger first. */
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

/** The sub index of a soft ground: which corners it covers (top, right, bottom, left) and its place in the pattern. */
export const softSub = (corners: number, x: number, y: number): number =>
  (corners << 4) | ((y % PATTERN) * PATTERN + (x % PATTERN));

/** A number from 0 to 1 for every tile. */
const scatter = (x: number, y: number, seed: number): number => noise(x, y, 301 + seed);

function signsOf(map: WorldMap) {
  const rows = map.plan.trim().split("\n");
  const height = rows.length;
  const width = rows[0]?.length ?? 0;
  if (rows.some((row) => row.length !== width)) throw new Error(`${map.path} has rows of different lengths`);
  /** Beyond the edge the map goes on as it ends. */
  const signAt = (x: number, y: number): Sign => {
    const letter = rows[Math.max(0, Math.min(height - 1, y))]![Math.max(0, Math.min(width - 1, x))]!;
    const sign = map.signs[letter];
    if (!sign) throw new Error(`${map.path} has the unknown sign "${letter}" at ${x}, ${y}`);
    return sign;
  };
  return { width, height, signAt };
}

interface House {
  readonly x: number;
  readonly y: number;
  readonly across: number;
  readonly down: number;
}

/** The roofed rectangles of a map, and the sizes that they come in. */
export function housesOf(map: WorldMap): { readonly houses: readonly House[]; readonly sizes: readonly House[] } {
  const { width, height, signAt } = signsOf(map);
  const isRoofed = (x: number, y: number) =>
    map.roofed !== undefined && x < width && y < height && signAt(x, y).ground === map.roofed;
  const houses: House[] = [];
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if (!isRoofed(x, y) || isRoofed(x - 1, y) || isRoofed(x, y - 1)) continue;
      let [across, down] = [1, 1];
      while (isRoofed(x + across, y)) across++;
      while (isRoofed(x, y + down)) down++;
      houses.push({ x, y, across, down });
    }
  }
  const sizes = houses.filter((house, i) => houses.findIndex((other) => sameSize(house, other)) === i);
  return { houses, sizes };
}

const sameSize = (a: House, b: House) => a.across === b.across && a.down === b.down;

export function layOut(map: WorldMap): MapPlan {
  const { width, height, signAt } = signsOf(map);
  const groundAt = (x: number, y: number) => signAt(x, y).ground;

  const floor = (x: number, y: number): Cell => {
    const own = groundAt(x, y);
    if (own === "boards" || own === "bridge") return { main: GROUND[own], sub: (x + y) % 2 };
    const touches = (ground: Ground, cx: number, cy: number) =>
      [groundAt(cx - 1, cy - 1), groundAt(cx, cy - 1), groundAt(cx - 1, cy), groundAt(cx, cy)].includes(ground);
    const cornersOf = (ground: Ground): number =>
      [
        touches(ground, x, y),
        touches(ground, x + 1, y),
        touches(ground, x + 1, y + 1),
        touches(ground, x, y + 1),
      ].reduce((bits, on, i) => bits | (on ? 1 << i : 0), 0);
    if (own === "wild" && map.soft.includes("wild") && cornersOf("path") !== 0) {
      return { main: GROUND.verge, sub: softSub(cornersOf("path"), x, y) };
    }
    for (const ground of own === "earth" ? map.soft : [own]) {
      const corners = cornersOf(ground);
      if (corners !== 0) return { main: GROUND[ground], sub: softSub(corners, x, y) };
    }
    return { main: GROUND.earth, sub: softSub(0, x, y) };
  };

  /** The wall between a cell and the one behind it, to its upper left or upper right. */
  const border = (x: number, y: number, bx: number, by: number): number | undefined => {
    const here = groundAt(x, y);
    const behind = groundAt(bx, by);
    if (map.wall(here, behind)) return here === map.roofed ? WALL.house : WALL.high;
    return map.wall(behind, here) === "around" ? WALL.front : undefined;
  };
  const left = (x: number, y: number) => border(x, y, x - 1, y);
  const right = (x: number, y: number) => border(x, y, x, y - 1);

  const each = <T>(make: (x: number, y: number) => T): T[] =>
    Array.from({ length: width * height }, (_, i) => make(i % width, Math.floor(i / width)));
  const variant = (x: number, y: number, count: number) => Math.floor(scatter(x, y, 0) * count);
  /** Most walls are plain. */
  const wallSub = (x: number, y: number) => (variant(x, y, 4) === 0 ? 1 : 0);

  const walls = each((x, y): WallCell | undefined => {
    const [a, b] = [left(x, y), right(x, y)];
    if (a !== undefined && a === b) return { orientation: 3, main: a, sub: 0 };
    if (a !== undefined) return { orientation: 1, main: a, sub: wallSub(x, y) };
    if (b !== undefined) return { orientation: 2, main: b, sub: wallSub(x, y) };
    return undefined;
  });
  /** The other wall of a corner whose walls differ, and what stands on the ground. */
  const things = each((x, y): WallCell | undefined => {
    const [a, b] = [left(x, y), right(x, y)];
    if (map.hanging && a === WALL.front) return { orientation: b === WALL.front ? 18 : 16, main: 0, sub: 0 };
    if (map.hanging && b === WALL.front) return { orientation: 17, main: 0, sub: 0 };
    if (a !== undefined && b !== undefined && a !== b) return { orientation: 2, main: b, sub: wallSub(x, y) };
    const sign = signAt(x, y);
    const open = [GROUND.earth, ...(map.soft.includes("wild") ? [GROUND.wild] : [])].some(
      (main) => main === floor(x, y).main,
    );
    const bare = open && !sign.object && scatter(x, y, 1) < map.littered;
    const stands = sign.stands ?? (bare ? STANDS.litter : undefined);
    return stands && { orientation: stands[0], main: stands[1], sub: variant(x, y, stands[2]) };
  });
  /** Posts stand where a wall ends or turns away, and carry the open corners of a roof. */
  const posts = each((x, y): WallCell | undefined => {
    const meeting = [left(x, y - 1), left(x, y), right(x - 1, y), right(x, y)];
    const post = (main: number) => ({ orientation: 7, main, sub: 0 });
    for (const main of [WALL.high, WALL.house, WALL.front]) {
      const count = meeting.filter((wall) => wall === main).length;
      const [north, , west] = meeting.map((wall) => wall === main);
      if (count === 1 || (north && west)) return post(main);
    }
    const under = [groundAt(x - 1, y - 1), groundAt(x, y - 1), groundAt(x - 1, y)];
    const corners = under.filter((ground) => ground === map.roofed).length;
    return corners === 1 && groundAt(x, y) !== map.roofed ? post(WALL.house) : undefined;
  });
  const { houses, sizes } = housesOf(map);
  const roofs = each((x, y): WallCell | undefined => {
    const house = houses.find((h) => x >= h.x && y >= h.y && x < h.x + h.across && y < h.y + h.down);
    if (!house) return undefined;
    const main = sizes.findIndex((size) => sameSize(house, size));
    return { orientation: 15, main, sub: (y - house.y) * house.across + x - house.x };
  });
  const shadows = each((x, y): Cell | undefined => (signAt(x, y).stands?.[0] === 14 ? { main: 0, sub: 0 } : undefined));
  const objects = each((x, y): MapObject | undefined => {
    const object = signAt(x, y).object;
    return object && { ...object, x: x * 5 + 2, y: y * 5 + 2 };
  });
  return {
    width,
    height,
    act0: map.act0 ?? 0,
    libraries: [map.library],
    walls: [walls, things, posts, ...(map.roofed ? [roofs] : [])],
    floors: [each(floor)],
    shadows,
    objects: objects.filter((object) => object !== undefined),
  };
}
