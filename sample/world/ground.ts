/** Floor tiles: one picture for every ground, border and place in the pattern that a map uses. */
import { type Picture, paint, picture } from "../art/picture.ts";
import type { Tile } from "../writers/dt1.ts";
import { GROUND, type Ground, layOut, PATTERN, type WorldMap } from "./plan.ts";

/** One spot of a floor tile. */
export interface Spot {
  readonly ground: Ground;
  /** How much of the ground there is here, 0 to 1; borders lie near a half. */
  readonly cover: number;
  /** Tiles from the pattern's corner. */
  readonly x: number;
  readonly y: number;
  readonly column: number;
  readonly row: number;
}

/** A soft ground gives way to earth where its cover falls below this. */
export const SHORE = 0.6;

const BLOCKED: readonly Ground[] = ["water", "wild"];

export function floorTiles(map: WorldMap, colour: (spot: Spot) => number): Tile[] {
  const grounds = Object.keys(GROUND) as Ground[];
  const used = new Map<number, { main: number; sub: number }>();
  for (const layer of layOut(map).floors)
    for (const cell of layer) if (cell) used.set((cell.main << 8) | cell.sub, cell);
  return [...used.entries()]
    .sort(([a], [b]) => a - b)
    .map(([, { main, sub }]) => {
      const ground = grounds[main] as Ground;
      const cover = coverOf(ground, sub);
      const left = sub % PATTERN;
      const top = (sub >> 2) % PATTERN;
      return {
        orientation: 0,
        main,
        sub,
        direction: 0,
        rarity: 1,
        water: ground === "water",
        subtiles: Array.from({ length: 25 }, (_, i) =>
          BLOCKED.includes(ground) && cover(((i % 5) + 0.5) / 5, (Math.floor(i / 5) + 0.5) / 5) > SHORE ? 1 : 0,
        ),
        picture: diamond((x, y, column, row) =>
          colour({ ground, cover: cover(x, y), x: left + x, y: top + y, column, row }),
        ),
      };
    });
}

/** The cover between the four corners of a tile; hard grounds fill theirs. */
function coverOf(ground: Ground, sub: number): (x: number, y: number) => number {
  if (ground === "earth" || ground === "boards" || ground === "bridge") return () => 1;
  const [top, right, bottom, left] = [0, 1, 2, 3].map((i) => (sub >> (4 + i)) & 1) as [number, number, number, number];
  return (x, y) => (top * (1 - x) + right * x) * (1 - y) + (left * (1 - x) + bottom * x) * y;
}

/** A floor picture, painted by the place on the tile from its top corner: x to the lower right, y to the lower left. */
export function diamond(colour: (x: number, y: number, column: number, row: number) => number): Picture {
  return paint(picture(160, 80), (column, row) => {
    const across = (column + 0.5 - 80) / 160;
    const down = (row + 0.5) / 80;
    return colour(down + across, down - across, column, row);
  });
}
