/** The geometry of the belt and the item panels in a joined game, from the data tables. */

import { BELT_COLUMNS, NO_BELT } from "../../engine/values.ts";
import type { BeltBox, BeltTable, InventoryTable } from "../tables/panels.ts";

export interface BeltReads {
  /** The worn belt's record in the belt table. */
  readonly beltIndex: number;
  readonly beltBoxCount: number;
  readonly beltBoxes: readonly BeltBox[] | null;
  /** The bottom row, and what is on screen while the popup is open. */
  readonly beltHudBoxes: readonly BeltBox[] | null;
  readonly beltPopupBoxes: readonly BeltBox[] | null;
}

type Grid = readonly number[] | null;

/** Rows of the inventory table at 800×600; a grid is twelve numbers in the order of `INVENTORY_COLUMNS`. */
export interface PanelRows {
  readonly inventory: {
    readonly row: number;
    readonly grid: Grid;
    readonly components: readonly number[] | null;
  } | null;
  readonly stash: Grid;
  readonly cube: Grid;
  readonly trade: { readonly theirs: Grid; readonly own: Grid } | null;
}

/** Records of the inventory table. */
export const CUBE_RECORD = 9;
export const BIG_STASH_RECORD = 12;

/** How many rows the open belt shows above the bottom one. */
const beltPopupRows = (record: number, boxCount: number): number =>
  record === NO_BELT ? 0 : Math.max(0, Math.floor(boxCount / BELT_COLUMNS) - 1);

export function beltReads(table: Pick<BeltTable, "boxes">, beltIndex: number): BeltReads {
  const boxes = table.boxes(beltIndex) ?? [];
  const lowest = Math.max(...boxes.map(({ bottom }) => bottom));
  const bottomRow = boxes.length > 0 ? boxes.filter(({ bottom }) => bottom === lowest) : null;
  const popupRows = beltPopupRows(beltIndex, boxes.length);
  return {
    beltIndex,
    beltBoxCount: boxes.length,
    beltBoxes: boxes.length > 0 ? boxes : null,
    beltHudBoxes: bottomRow,
    beltPopupBoxes: popupRows > 0 ? boxes.slice(0, BELT_COLUMNS * (popupRows + 1)) : bottomRow,
  };
}

export function panelRows(table: InventoryTable, playerClass: number): PanelRows {
  const name = table.playerRow(playerClass);
  const theirs = table.grid("Trade Page 1-2");
  const own = table.grid("Trade Page 2-2");
  return {
    inventory: name ? { row: playerClass, grid: table.grid(name), components: table.components(name) } : null,
    stash: table.gridAt(BIG_STASH_RECORD),
    cube: table.gridAt(CUBE_RECORD),
    trade: theirs && own && { theirs, own },
  };
}
