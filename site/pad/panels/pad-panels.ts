/** Turns the cells of the item grids into stops of the highlight: one for each item, or for each place of a held one. */
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import { ITEM_MODE, ITEM_PAGE } from "../../engine/values.ts";
import { isStoredOn } from "../../items/grid-place.ts";
import type { Box } from "../../lib/scene.ts";
import { coversCells, type Footprint, footprint } from "../../panel-basics/grid-cell.ts";
import { canvasCentre } from "../../panel-basics/hud-origin.ts";
import { groupOf, type PanelPoint, pointsOf, type UiTargets } from "./panel-points.ts";

export const PAGE_OF = Object.freeze({
  invg: ITEM_PAGE.inventory,
  stash: ITEM_PAGE.stash,
  cube: ITEM_PAGE.cube,
  offer: ITEM_PAGE.ownOffer,
});
export type GridGroup = keyof typeof PAGE_OF;
const GRIDS = Object.keys(PAGE_OF) as GridGroup[];

/** A click there drops the held item, unless a panel lies on that half. */
const DROPS: readonly Box[] = [360, 440].map((x) => ({ x, y: 300, width: 0, height: 0 }));

export type PanelItem = Pick<ItemPresentation, "id" | "code" | "mode" | "invPage" | "gridX" | "gridY" | "bodyLoc"> &
  Footprint;

export interface PanelContext {
  readonly items: readonly PanelItem[];
  /** The item on the cursor. */
  readonly held: Footprint | null;
  /** The canvas's size. */
  readonly width: number;
  readonly height: number;
  /** Whether no panel lies at a canvas point. */
  isWorldAt(x: number, y: number): boolean;
}

export interface Cell extends PanelPoint {
  readonly column: number;
  readonly row: number;
}

const CELL_KEY = /^(\w+):(\d+),(\d+)$/;

/** Returns no cells for a grid that is closed. */
export const cellsOf = (group: GridGroup, base: readonly PanelPoint[]): Cell[] =>
  base.flatMap((point) => {
    const [, of, column, row] = CELL_KEY.exec(point.key) ?? [];
    return of === group ? { ...point, column: Number(column), row: Number(row) } : [];
  });

export const itemsOf = (group: GridGroup, items: readonly PanelItem[]): PanelItem[] =>
  items.filter((item) => isStoredOn(item, PAGE_OF[group]));

const mean = (points: readonly PanelPoint[], axis: "x" | "y") =>
  Math.round(points.reduce((sum, point) => sum + point[axis], 0) / points.length);

const middle = (key: string, points: readonly PanelPoint[]): PanelPoint => ({
  key,
  x: mean(points, "x"),
  y: mean(points, "y"),
});

/** Every place where an item of this size fits into the grid, row by row. `column` and `row` are its top left cell. */
export function placesFor(group: GridGroup, cells: readonly Cell[], item: Footprint): Cell[] {
  const [w, h] = footprint(item);
  const byKey = new Map(cells.map((cell) => [cell.key, cell]));
  return cells
    .toSorted((a, b) => a.row - b.row || a.column - b.column)
    .flatMap((first) => {
      const last = byKey.get(`${group}:${first.column + w - 1},${first.row + h - 1}`);
      return last ? { ...first, ...middle(`${group}:a${first.column},${first.row}`, [first, last]) } : [];
    });
}

export const itemKey = (group: GridGroup, id: number): string => `${group}:i${id}`;
/** The id in a key of `itemKey`. */
export const itemIdOf = (key: string): number => Number(key.split(":i")[1]);

/** Whether there is an item at the stop that a right click uses. */
export const isUsable = (key: string, { items }: PanelContext): boolean =>
  (groupOf(key) in PAGE_OF && key.includes(":i")) ||
  items.some(({ mode, gridX }) => mode === ITEM_MODE.belt && key === `belt:${gridX}`);

const ITEM_GROUPS: ReadonlySet<string> = new Set([...GRIDS, "invs", "belt", "drop"]);
/** Whether a click on the stop moves an item. */
export const isItemStop = (key: string): boolean => ITEM_GROUPS.has(groupOf(key)) && key !== "cube:transmute";

/** An item is one stop at its middle, in the place of its first cell. */
function gridStops(group: GridGroup, cells: readonly Cell[], { items, held }: PanelContext): PanelPoint[] {
  if (held) return placesFor(group, cells, held);
  const stored = itemsOf(group, items);
  return cells.flatMap((cell) => {
    const item = stored.find((item) => coversCells(item, cell.column, cell.row));
    if (!item) return cell;
    const under = cells.filter((other) => coversCells(item, other.column, other.row));
    return under[0] === cell ? middle(itemKey(group, item.id), under) : [];
  });
}

/** Returns all stops of the highlight, from the points of the screen's controls. */
export function enhancePanelPoints(
  base: readonly PanelPoint[],
  targets: UiTargets,
  context: PanelContext,
): readonly PanelPoint[] {
  if (targets.dialog) return base;
  const { held, width, height } = context;
  const drops = held ? DROPS.map((at) => canvasCentre(at, width, height)) : [];
  return [
    ...base.filter(({ key }) => !CELL_KEY.test(key)),
    ...GRIDS.flatMap((group) => gridStops(group, cellsOf(group, base), context)),
    ...pointsOf("belt", targets.belt),
    ...drops
      .filter((at) => context.isWorldAt(...at))
      .slice(0, 1)
      .map(([x, y]) => ({ key: "drop", x, y })),
  ];
}
