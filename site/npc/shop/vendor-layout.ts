/** Where the parts of the shop lie in the 800 × 600 frame. */
import type { InventoryGridLayout } from "../../engine/records/panels.ts";
import type { Box } from "../../lib/scene.ts";
import type { GridGeometry, Rect } from "../../panel-basics/grid-cell.ts";
import type { ShopButton } from "./shop-window.ts";

export const PANEL: Box = { x: 80, y: 61, width: 320, height: 432 };
/** The two plates at the top of the background. */
export const NAME_PLATE: Box = { x: 99, y: 74, width: 120, height: 17 };
export const GOLD_PLATE: Box = { x: 228, y: 74, width: 162, height: 17 };
export const STASH_PLATE: Box = { x: 100, y: 415, width: 290, height: 18 };

export const BUILT_IN_GRID: GridGeometry = {
  left: 100,
  top: 123,
  columns: 10,
  rows: 10,
  cellWidth: 29,
  cellHeight: 29,
};

export function vendorLayoutFromEngine(layout: InventoryGridLayout): GridGeometry {
  const { gridLeft: left, gridTop: top, columns, rows, boxWidth: cellWidth, boxHeight: cellHeight } = layout;
  return { left, top, columns, rows, cellWidth, cellHeight };
}

export const rectBox = ({ left, top, width, height }: Rect): Box => ({ x: left, y: top, width, height });

/** In the order of the stock's pages. */
export const TABS = [
  { name: "armor", label: "Armor" },
  { name: "weapons", label: "Weapons" },
  { name: "moreWeapons", label: "Weapons 2" },
  { name: "misc", label: "Goods" },
].map((tab, page) => ({ ...tab, page, box: { x: 100 + 73 * page, y: 99, width: 71, height: 22 } }));

interface ButtonLayout {
  readonly name: ShopButton;
  /** Its frame when idle; the next one shows it held. */
  readonly frame: number;
  readonly hint: string;
  readonly smithOnly?: true;
}

const BUTTONS: readonly ButtonLayout[] = [
  { name: "exit", frame: 10, hint: "Close" },
  { name: "sell", frame: 4, hint: "Sell" },
  { name: "repair", frame: 6, hint: "Repair", smithOnly: true },
  { name: "repairAll", frame: 8, hint: "Repair everything", smithOnly: true },
];

/** From right to left. */
export const buttonsOf = (smith: boolean) =>
  BUTTONS.filter(({ smithOnly }) => smith || !smithOnly).map((button, i) => ({
    ...button,
    box: { x: 355 - 52 * i, y: 445, width: 32, height: 32 },
  }));
