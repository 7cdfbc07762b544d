/** Which cell of an item grid lies under a point, and where a held item would land. The engine's rules decide both. */
import type { Engine } from "../engine/engine.ts";
import { writtenRecord } from "../engine/engine-records.ts";
import { GRID_CELL, type GridCell } from "../engine/records/panels.ts";
import { clamp } from "../lib/numbers.ts";

/** In pixels of the 800 × 600 frame. */
export interface GridGeometry {
  readonly left: number;
  readonly top: number;
  readonly cellWidth: number;
  readonly cellHeight: number;
  readonly columns: number;
  readonly rows: number;
}

export interface Rect {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/** An item's size in cells; absent or 0 counts as 1. */
export interface Footprint {
  readonly invWidth?: number;
  readonly invHeight?: number;
}

type GridCellRule = (grid: GridGeometry, x: number, y: number) => GridCell | null;
type HeldCellRule = (grid: GridGeometry, w: number, h: number, x: number, y: number) => GridCell | null;

let gridCellRule: GridCellRule | null = null;
let heldCellRule: HeldCellRule | null = null;

export function setGridCellEngine(rule: GridCellRule | null): void {
  gridCellRule = rule;
}

function setHeldCellEngine(rule: HeldCellRule | null): void {
  heldCellRule = rule;
}

/** Installs both rules. The engine is first asked for when a rule is used, so it needn't be loaded yet. */
export function installGridRules(engineNow: () => Engine): void {
  const askForCell = (call: (engine: Engine, out: bigint) => number) => {
    const engine = engineNow();
    return writtenRecord(engine, GRID_CELL, (out) => call(engine, out));
  };
  setGridCellEngine(({ left, top, cellWidth, cellHeight, columns, rows }, x, y) =>
    askForCell((engine, out) =>
      engine.call("q9_client_inv_grid_cell", left, top, cellWidth, cellHeight, x, y, columns, rows, out),
    ),
  );
  setHeldCellEngine(({ left, top, cellWidth, cellHeight, columns, rows }, w, h, x, y) => {
    const grid = [columns, rows, left, top, cellWidth, cellHeight] as const;
    const item = [w, h, w * cellWidth, h * cellHeight] as const;
    return askForCell((engine, out) => engine.call("q9_client_held_cell", ...grid, ...item, x, y, out));
  });
}

export const footprint = (item: Footprint): [w: number, h: number] => [item.invWidth || 1, item.invHeight || 1];

/** Whether the item lies on any of the w × h cells from this one on. */
export function coversCells(
  item: Footprint & { readonly gridX: number; readonly gridY: number },
  column: number,
  row: number,
  [w, h]: readonly [w: number, h: number] = [1, 1],
): boolean {
  const [width, height] = footprint(item);
  return column < item.gridX + width && item.gridX < column + w && row < item.gridY + height && item.gridY < row + h;
}

/** 0 on the rectangle, all four edges included. */
export const distanceTo = ({ left, top, width, height }: Rect, x: number, y: number): number =>
  Math.hypot(Math.max(left - x, 0, x - left - width), Math.max(top - y, 0, y - top - height));

/** The right and bottom edges lie outside. */
export const inRect = ({ left, top, width, height }: Rect, x: number, y: number): boolean =>
  x >= left && x < left + width && y >= top && y < top + height;

/** The rectangle of w × h cells from a cell on. */
export const cellsRect = (grid: GridGeometry, column: number, row: number, w: number, h: number): Rect => ({
  left: grid.left + column * grid.cellWidth,
  top: grid.top + row * grid.cellHeight,
  width: w * grid.cellWidth,
  height: h * grid.cellHeight,
});

export const itemRect = (grid: GridGeometry, item: Footprint & { readonly gridX: number; readonly gridY: number }) =>
  cellsRect(grid, item.gridX, item.gridY, ...footprint(item));

export const onGrid = (grid: GridGeometry, x: number, y: number): boolean =>
  inRect(cellsRect(grid, 0, 0, grid.columns, grid.rows), x, y);

export const gridCellAt = (grid: GridGeometry, x: number, y: number): GridCell | null =>
  gridCellRule?.(grid, Math.floor(x), Math.floor(y)) ?? null;

/** Returns the cell for the top left corner of a held item, such that all of the item stays inside the grid. */
export function heldCellAt(grid: GridGeometry, item: Footprint | null, x: number, y: number): GridCell | null {
  if (!item || !onGrid(grid, x, y)) return null;
  const [w, h] = footprint(item);
  const cell = heldCellRule?.(grid, w, h, Math.floor(x), Math.floor(y));
  if (!cell) return null;
  return { x: clamp(cell.x, 0, grid.columns - w), y: clamp(cell.y, 0, grid.rows - h) };
}
