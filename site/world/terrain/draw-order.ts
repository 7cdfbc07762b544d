/** The order in which walls and sprites are drawn: cell by cell, a cell's walls before its units. */
import { SUBTILES_PER_TILE } from "./projection.ts";
import type { PlacedTile } from "./terrain-records.ts";

/** Something that stands in the world and draws itself when the terrain pass reaches it. */
export interface WorldSprite {
  /** Position in subtiles. A sprite without one is drawn after all others, and is not dimmed. */
  readonly wx?: number;
  readonly wy?: number;
  /** The canvas row of its anchor; orders the sprites that have no position. */
  readonly depth: number;
  /** Its place in its room's unit list. */
  rank?: number;
  /** It lies on the floor, under every wall and unit. */
  floor?: boolean;
  /** Unit type, class and mode, for the draw trace. */
  readonly u?: readonly number[];
  /** The name under which its drawing time is sampled. */
  readonly pass?: string;
  /** Catches its own failures. */
  draw(ctx: CanvasRenderingContext2D): void;
}

export type OverlayKey = readonly [number, number, number, number];

const FIRST = -1e9;
const LAST = 1e9;

export function overlayKey(item: WorldSprite | { readonly tile: PlacedTile }): OverlayKey {
  if (!("draw" in item)) return [item.tile.worldY, item.tile.worldX, 0, item.tile.ordinal];
  if (item.wx === undefined || item.wy === undefined) return [LAST, 0, 0, item.depth];
  const row = Math.floor(item.wy / SUBTILES_PER_TILE);
  const column = Math.floor(item.wx / SUBTILES_PER_TILE);
  const rank = Math.max(0, item.rank ?? 0);
  return item.floor ? [FIRST, row, column, rank] : [row, column, 1, rank];
}

export const overlayCompare = ({ key: a }: { key: OverlayKey }, { key: b }: { key: OverlayKey }): number =>
  a[0] - b[0] || a[1] - b[1] || a[2] - b[2] || a[3] - b[3];
