/** Draws the items of one grid page with their boxes. The inventory, the stash, the cube and a trade all use it. */
import type { ItemPresentation } from "../engine/parsers/item-presentations.ts";
import { type GridGeometry, gridCellAt, heldCellAt, itemRect, type Rect } from "../panel-basics/grid-cell.ts";
import type { DrawnItemCel, ItemArt } from "../panel-basics/item-art.ts";
import type { ItemBox } from "../panel-basics/item-box-colour.ts";
import { type CelPlace, celAt } from "../panel-basics/item-cel-place.ts";
import type { PanelChrome } from "../panel-basics/panel-chrome.ts";
import { type BoxStateRead, heldItemBox, itemBoxState, placedItemBox } from "./grid-highlight.ts";
import { type GridItem, type HeldItem, isStoredOn, overlappedItems } from "./grid-place.ts";

const SOCKET_ART = "data\\global\\ui\\panel\\gemsocket.dc6";

export interface GridHover {
  /** In the 800 × 600 frame. */
  readonly pointer: readonly [x: number, y: number];
  readonly cursorItem: HeldItem | null;
  readonly itemBoxState: BoxStateRead | null;
}

/** What one draw of an item panel paints with. */
export interface ItemPainter {
  readonly ctx: CanvasRenderingContext2D;
  readonly act: number;
  readonly art: ItemArt;
  readonly chrome: PanelChrome;
}

export interface DrawnItem extends DrawnItemCel {
  readonly id: number;
}

export interface DrawnSocket {
  readonly x: number;
  readonly y: number;
  /** The art of what fills it; "" for an empty one. */
  readonly gem: string;
}

/** An item under the pointer, and the cells that its tooltip stands on. */
export interface PointedItem {
  readonly item: ItemPresentation;
  readonly cell: Rect;
}

export interface DrawnGrid {
  readonly items: readonly DrawnItem[];
  /** The box where a held item would land has no id. */
  readonly boxes: readonly (ItemBox & { readonly id?: number })[];
}

/** Returns the item of the page at a frame point; of two, the one that is drawn last. */
export function gridItemAt<Item extends GridItem>(
  grid: GridGeometry,
  page: number,
  items: readonly Item[],
  x: number,
  y: number,
): Item | null {
  const cell = gridCellAt(grid, x, y);
  return (cell && overlappedItems(items, page, cell, [1, 1]).at(-1)) ?? null;
}

/** `corner` is that of the item's first cell. */
export function drawSockets(
  { ctx, act, art, chrome }: ItemPainter,
  { sockets }: ItemPresentation,
  corner: CelPlace,
  cellHeight: number,
): DrawnSocket[] {
  const placed =
    sockets?.off.map(([dx, dy], i) => ({ x: corner.left + dx, y: corner.top + dy, gem: sockets.gem[i] ?? "" })) ?? [];
  for (const { x, y, gem } of placed) {
    chrome.cel(ctx, act, SOCKET_ART, 0, x - 1, y);
    art.draw(ctx, act, { invFile: gem }, () => ({ left: x, top: y - cellHeight + 1 }));
  }
  return placed;
}

export interface DrawnItemGrid extends DrawnGrid {
  readonly sockets: readonly DrawnSocket[];
  /** Also while another item is held. */
  readonly pointed: PointedItem | null;
}

export function drawItemGrid(
  painter: ItemPainter,
  grid: GridGeometry,
  page: number,
  items: readonly ItemPresentation[],
  { pointer, cursorItem, itemBoxState: engineRead }: GridHover,
): DrawnItemGrid {
  const { ctx, act, art } = painter;
  const stored = items.filter((item) => isStoredOn(item, page) && item.invFile !== "");
  const pointed = gridItemAt(grid, page, stored, ...pointer);
  const hovered = cursorItem ? null : pointed;
  const boxes = stored.map((item) => ({
    id: item.id,
    ...placedItemBox(grid, item, itemBoxState(item, engineRead), item === hovered),
  }));
  art.boxes(ctx, act, boxes);
  const drawn = stored.flatMap((item) => {
    const { left, top } = itemRect(grid, item);
    const cel = art.draw(ctx, act, item, (frame) => celAt(left, top, frame));
    return cel ? [{ id: item.id, ...cel }] : [];
  });
  const sockets = hovered ? drawSockets(painter, hovered, itemRect(grid, hovered), grid.cellHeight) : [];

  const cell = heldCellAt(grid, cursorItem, ...pointer);
  const landing = cursorItem && cell ? [heldItemBox(grid, items, page, cell, cursorItem)] : [];
  art.boxes(ctx, act, landing);
  return {
    items: drawn,
    boxes: [...boxes, ...landing],
    sockets,
    pointed: pointed && { item: pointed, cell: itemRect(grid, pointed) },
  };
}
