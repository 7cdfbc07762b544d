/** Which six cells of the light map light a wall, from its left edge to its right one. */
import type { Dt1Tile } from "../../formats/dt1.ts";

type Cell = readonly [x: number, y: number];
type Line = readonly Cell[];

const line = (xs: readonly number[], ys: readonly number[]): Line => xs.map((x, i) => [x, ys[i]!]);
const six = (value: number) => new Array<number>(6).fill(value);

/** Subtiles from the tile's corner, for a wall that is lit from `side` subtiles in front of it. */
const linesAt = (side: number): readonly Line[] => [
  line(six(side), [5, 3, 1, -1, -3, -5]),
  line([-5, -3, -1, 1, 3, 5], six(side)),
  line([side, side, side, side, 3, 5], [5, 3, side, side, side, side]),
  line([-5, -3, -1, side, side, side], [side, side, side, -1, -3, -5]),
  line(six(0), six(0)),
];

/** By direction, from 1; directions 6 to 9 repeat the first four. A wall that hides the player is lit from behind. */
const IN_FRONT = linesAt(2);
const BEHIND = linesAt(-2);
const LAST_DIRECTION = 9;

const DIRECTION = { left: 1, right: 2, corner: 3, outerCorner: 4 } as const;

/** For art that names no direction. */
function directionOfOrientation(orientation: number): number {
  if ([1, 5, 8, 16].includes(orientation)) return DIRECTION.left;
  if ([3, 4, 12, 14, 18].includes(orientation)) return DIRECTION.corner;
  return orientation === 7 ? DIRECTION.outerCorner : DIRECTION.right;
}

/** The six cells as offsets from the tile's corner subtile. */
export function wallLightCells({ direction }: Pick<Dt1Tile, "direction">, orientation: number, hidden: boolean): Line {
  if (!Number.isInteger(direction) || direction < 1 || direction > LAST_DIRECTION) {
    return IN_FRONT[directionOfOrientation(orientation) - 1]!;
  }
  return (hidden ? BEHIND : IN_FRONT)[(direction - 1) % IN_FRONT.length]!;
}
