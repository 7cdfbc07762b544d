/** Where the pieces of a storage window lie in the 800 × 600 frame: the stash, the cube, and the offers of a trade. */
import type { GridGeometry, Rect } from "../panel-basics/grid-cell.ts";
import { gridOfRecord } from "./inventory-layout.ts";

export interface StashGeometry {
  /** The corner of the panel's art. */
  readonly left: number;
  readonly top: number;
  /** The top that the table names, which the art doesn't follow. */
  readonly recordTop: number;
  readonly columns: number;
  readonly rows: number;
  readonly gridLeft: number;
  readonly gridTop: number;
  readonly boxW: number;
  readonly boxH: number;
}

const LEFT_PANEL_TOP = 61;
/** The left column and bottom row of the coin beside the stash's gold. */
export const STASH_GOLD_COIN_ANCHOR = Object.freeze({ x: 155, bottom: 100 });
/** The close button's art. The cube's is hit by this rectangle, the stash's by a rule of the engine. */
export const CUBE_CLOSE: Rect = Object.freeze({ left: 352, top: 445, width: 32, height: 32 });

/** `record` is twelve numbers in the order of `INVENTORY_COLUMNS`. Returns null for one that describes no grid. */
export function stashGeometry(record: readonly number[] | null | undefined): StashGeometry | null {
  const grid = gridOfRecord(record);
  if (!record || !grid) return null;
  const [left = 0, right = 0, recordTop = 0, bottom = 0] = record;
  const { columns, rows, left: gridLeft, top: gridTop, cellWidth: boxW, cellHeight: boxH } = grid;
  if (Math.min(right - left, bottom - recordTop, columns, rows, boxW, boxH) <= 0) return null;
  return { left, top: LEFT_PANEL_TOP, recordTop, columns, rows, gridLeft, gridTop, boxW, boxH };
}

export const storageGrid = ({ gridLeft, gridTop, boxW, boxH, columns, rows }: StashGeometry): GridGeometry => ({
  left: gridLeft,
  top: gridTop,
  cellWidth: boxW,
  cellHeight: boxH,
  columns,
  rows,
});

export const transmuteRect = ({ gridLeft, gridTop, boxW, boxH, columns, rows }: StashGeometry): Rect => ({
  left: gridLeft,
  top: gridTop + rows * boxH + 10,
  width: columns * boxW,
  height: 24,
});
