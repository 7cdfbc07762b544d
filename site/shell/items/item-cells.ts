/** Which cell or body slot of the open item panels lies at a canvas point, and the item in it. */
import type { ItemPresentation } from "../../engine/parsers/item-presentations.ts";
import { ITEM_PAGE } from "../../engine/values.ts";
import { bodyLocAt, type InventoryLayout, weaponTabHit } from "../../items/inventory-layout.ts";
import { gridItemAt } from "../../items/item-grid.ts";
import { storageGrid, transmuteRect } from "../../items/storage-layout.ts";
import { wornAt } from "../../items/worn-items.ts";
import { type GridGeometry, gridCellAt, inRect, onGrid } from "../../panel-basics/grid-cell.ts";
import { isShown } from "../panels/side-panels.ts";
import { tradeGrids } from "../social/trade.ts";
import { clientView } from "../state/client-view.ts";
import type { ControlAt } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";
import { expectedThings } from "./expected.ts";
import { openCube, openInventory, openStash, panelPoint } from "./layouts.ts";
import { stashPageButtonAt } from "./stash-pages.ts";

interface ItemCell {
  /** With an item in it, the cell goes by the item, which may cover several. */
  readonly name: string;
  readonly item: ItemPresentation | null;
}

function shownGrids(shell: Shell): readonly (readonly [page: number, grid: GridGeometry | null | undefined])[] {
  const [cube, stash] = [openCube(shell), openStash(shell)];
  const offers = isShown(shell, "trade") ? tradeGrids(shell) : null;
  return [
    [ITEM_PAGE.cube, cube && storageGrid(cube.geometry)],
    [ITEM_PAGE.stash, stash && storageGrid(stash.geometry)],
    [ITEM_PAGE.ownOffer, offers && storageGrid(offers.own)],
    [ITEM_PAGE.partnerOffer, offers && storageGrid(offers.theirs)],
    [ITEM_PAGE.inventory, openInventory(shell)?.grid],
  ];
}

const itemsOnScreen = ({ game }: Shell): readonly ItemPresentation[] => game.snapshot.items;

export function itemCellAt(shell: Shell, px: number, py: number, itemsOf = itemsOnScreen): ItemCell | null {
  const [x, y] = panelPoint(shell, px, py);
  const cellOf = (place: string, empty: unknown, item: ItemPresentation | null): ItemCell => ({
    name: `${place} ${item?.id ?? empty}`,
    item,
  });
  const [page = 0, grid] = shownGrids(shell).find(([, grid]) => grid && onGrid(grid, x, y)) ?? [];
  const cell = grid && gridCellAt(grid, x, y);
  if (cell) return cellOf(`page ${page}`, [cell.x, cell.y], gridItemAt(grid, page, itemsOf(shell), x, y));
  const inventory = openInventory(shell);
  const slot = inventory && bodyLocAt(inventory, x, y);
  return slot === null ? null : cellOf("slot", slot, wornAt(itemsOf(shell), slot));
}

const WEAPON_TAB = "weapon tab";

/** Only a hero of the expansion has a second set of weapons. */
export const isOnWeaponTab = (shell: Shell, layout: InventoryLayout, x: number, y: number): boolean =>
  clientView(shell).commands.canSwapWeapons() && weaponTabHit(layout, x, y);

/** Also the buttons among the cells. */
export const itemControlAt: ControlAt = (shell, px, py) => {
  const point = panelPoint(shell, px, py);
  const [cube, inventory] = [openCube(shell), openInventory(shell)];
  if (inventory && isOnWeaponTab(shell, inventory, ...point)) return WEAPON_TAB;
  if (cube && inRect(transmuteRect(cube.geometry), ...point)) return "transmute";
  // What a press does depends on what will lie there when the server gets to it.
  const cell = itemCellAt(shell, px, py, (shell) => expectedThings(shell).items);
  return stashPageButtonAt(shell, ...point) ?? cell?.name ?? null;
};
