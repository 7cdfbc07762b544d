/**
 * Turns a click on the inventory, the stash, the cube or the own trade offer into at most one request to the server.
 * Nothing moves until the server replies. Points are in the 800 × 600 frame.
 */
import type { ItemPresentation } from "../engine/parsers/item-presentations.ts";
import { ITEM_MODE, ITEM_PAGE } from "../engine/values.ts";
import type { RealmInput } from "../joined/actions/realm-input.ts";
import { type GridGeometry, heldCellAt, inRect, onGrid, type Rect } from "../panel-basics/grid-cell.ts";
import { decideGridPlace, fitsSocket, type HeldItem, isCube } from "./grid-place.ts";
import { bodyLocAt, INVENTORY_PANEL_RECT, type InventoryLayout, weaponTabHit } from "./inventory-layout.ts";
import { inventoryItemAt } from "./inventory-panel.ts";
import { gridItemAt } from "./item-grid.ts";
import { type StashGeometry, storageGrid, transmuteRect } from "./storage-layout.ts";
import { wornAt } from "./worn-items.ts";

/** An open storage window. */
export interface StorageWindow {
  readonly panel: Rect;
  readonly geometry: StashGeometry;
}

export interface ItemClick {
  readonly x: number;
  readonly y: number;
  /** The left button; else the right one. */
  readonly primary: boolean;
  readonly shift: boolean;
  readonly items: readonly ItemPresentation[];
  readonly held: HeldItem | null;
  /** Null while the inventory is closed. */
  readonly inventory: InventoryLayout | null;
  readonly input: Pick<
    RealmInput,
    "lift" | "putInGrid" | "swapGrid" | "combine" | "equip" | "unequip" | "swapBody" | "useItem" | "useOnItem"
  >;
  /** Tells the player why his click does nothing. */
  refuse(reason: string): void;
}

export interface StorageClick extends ItemClick {
  readonly stash: StorageWindow | null;
  readonly cube: StorageWindow | null;
  /** The geometry is that of the own offer; `press` gets the clicks on the rest of the panel. */
  readonly trade: (StorageWindow & { press(): void }) | null;
  transmute(): void;
  shiftToBelt(item: number): void;
}

export interface InventoryClick extends ItemClick {
  /** The id of the item whose spell waits for a target; 0 for none. */
  readonly armed: number;
  swapWeapons(): void;
}

function clickGrid({ x, y, items, held, input }: ItemClick, grid: GridGeometry, page: number): void {
  if (!held) {
    const item = gridItemAt(grid, page, items, x, y);
    // The storage windows show nothing of an item without art, so it can't be picked there.
    if (item && (item.invFile !== "" || page === ITEM_PAGE.inventory)) input.lift(item.id);
    return;
  }
  const cell = heldCellAt(grid, held, x, y);
  if (!cell) return;
  const { action, item } = decideGridPlace(items, page, cell.x, cell.y, held);
  if (action === "put") input.putInGrid(held.id, cell.x, cell.y, page);
  else if (action === "swap") input.swapGrid(held.id, item.id, cell.x, cell.y);
  else if (item) input.combine(action, held.id, item.id);
}

/** Nothing can be used in the stash, but who keeps his cube there expects it to open. */
function rightClickStorage({ x, y, items, held, stash, cube, refuse }: StorageClick): boolean {
  const item = stash && !cube && !held && gridItemAt(storageGrid(stash.geometry), ITEM_PAGE.stash, items, x, y);
  if (!item || !isCube(item)) return false;
  refuse("The cube opens only in your pack.");
  return true;
}

/** Returns whether the click was the storage windows'. */
export function realmStorageClick(click: StorageClick): boolean {
  const { x, y, trade, cube, stash, inventory } = click;
  if (!click.primary) return rightClickStorage(click);
  if (trade && inRect(trade.panel, x, y)) {
    const grid = storageGrid(trade.geometry);
    if (onGrid(grid, x, y)) clickGrid(click, grid, ITEM_PAGE.ownOffer);
    else trade.press();
    return true;
  }
  if (cube && inventory && inRect(cube.panel, x, y)) {
    if (inRect(transmuteRect(cube.geometry), x, y)) click.transmute();
    else clickGrid(click, storageGrid(cube.geometry), ITEM_PAGE.cube);
    return true;
  }
  if (stash && inRect(stash.panel, x, y)) {
    clickGrid(click, storageGrid(stash.geometry), ITEM_PAGE.stash);
    return true;
  }
  if (!click.shift || click.held || !inventory) return false;
  const item = gridItemAt(inventory.grid, ITEM_PAGE.inventory, click.items, x, y);
  if (item) click.shiftToBelt(item.id);
  return item !== null;
}

/** Returns whether the click was the inventory's. */
export function realmInventoryClick(click: InventoryClick): boolean {
  const { x, y, inventory } = click;
  if (!inventory || !inRect(INVENTORY_PANEL_RECT, x, y)) return false;
  if (click.primary) leftClickInventory(click, inventory);
  else rightClickInventory(click, inventory);
  return true;
}

function rightClickInventory({ x, y, items, held, input }: InventoryClick, layout: InventoryLayout): void {
  const item = inventoryItemAt(layout, items, x, y);
  if (item && !held) input.useItem(item.id);
}

function leftClickInventory(click: InventoryClick, layout: InventoryLayout): void {
  const { x, y, items, held, armed, input } = click;
  const item = inventoryItemAt(layout, items, x, y);
  const bodyLoc = bodyLocAt(layout, x, y);
  if (weaponTabHit(layout, x, y)) {
    click.swapWeapons();
  } else if (armed && !held) {
    if (item) input.useOnItem(item.id, armed);
  } else if (held && bodyLoc !== null) {
    const worn = wornAt(items, bodyLoc);
    if (worn && fitsSocket(held, worn)) click.refuse("Take that off to fill its sockets.");
    else if (worn) input.swapBody(held.id, bodyLoc);
    else input.equip(held.id, bodyLoc);
  } else if (!held && item?.mode === ITEM_MODE.worn) {
    input.unequip(item.bodyLoc);
  } else {
    clickGrid(click, layout.grid, ITEM_PAGE.inventory);
  }
}
