/** A plain shop window for when the vendor panel can't be built: the stock scrolls in one grid, the hero's bag is the other. */

import { actArt } from "../../drawing/act-art.ts";
import { ITEM_PAGE } from "../../engine/values.ts";
import { type Box, inBox } from "../../lib/scene.ts";
import { coversCells, footprint } from "../../panel-basics/grid-cell.ts";
import { type CanvasSize, canvasBox } from "../../panel-basics/hud-origin.ts";
import { createItemArt } from "../../panel-basics/item-art.ts";
import { celAt } from "../../panel-basics/item-cel-place.ts";
import type { NpcArtSource } from "../menu/box-art.ts";
import { isTooDear, type ShopState, type ShopWindow, type VendorItem } from "./shop-window.ts";
import { drawTradeBackground, TRADE_ART } from "./trade-background.ts";

const WINDOW: Box = { x: 80, y: 60, width: 320, height: 432 };
/** Measured from the window's corner. */
const GRID = { x: 20, stockY: 41, playerY: 255, columns: 10, rows: 4, cell: 29 } as const;
const TEXT = { x: 186, goldY: 374, countY: 400 } as const;
const TOO_DEAR_OPACITY = 0.45;
const ACT = 1;

/** Only its corner follows the frame: the window is never scaled. */
const windowBox = (canvas: CanvasSize): Box => ({
  ...canvasBox(WINDOW, canvas.width, canvas.height),
  width: WINDOW.width,
  height: WINDOW.height,
});

const isOnGrid = (column: number, row: number) => column >= 0 && column < GRID.columns && row >= 0 && row < GRID.rows;
const rowsOf = (items: readonly VendorItem[]) => Math.max(0, ...items.map((item) => item.gridY + footprint(item)[1]));

/** The window has no tabs, so each page of the stock lies below the one before. */
function stackPages(items: readonly VendorItem[]): readonly VendorItem[] {
  const stacked: VendorItem[] = [];
  for (const page of new Set(items.map(({ invPage }) => invPage))) {
    const top = rowsOf(stacked);
    for (const item of items) if (item.invPage === page) stacked.push({ ...item, gridY: item.gridY + top });
  }
  return stacked;
}

const carried = ({ playerItems }: ShopState) =>
  playerItems.filter(({ invPage, gridX, gridY }) => invPage === ITEM_PAGE.inventory && isOnGrid(gridX, gridY));

/** Throws when a file is missing. */
export function createNpcPanel({ read, documentObject }: NpcArtSource): ShopWindow {
  const art = actArt(read, documentObject);
  const itemArt = createItemArt(read, documentObject);
  const font = art.font("units", "font16");
  art.frames(TRADE_ART);
  let scroll = 0;

  function shownOffers({ items }: ShopState): readonly VendorItem[] {
    const stacked = stackPages(items);
    scroll = Math.min(scroll, Math.max(0, rowsOf(stacked) - 1));
    const scrolled = stacked.map((item) => ({ ...item, gridY: item.gridY - scroll }));
    return scrolled.filter(({ gridX, gridY }) => isOnGrid(gridX, gridY));
  }

  const corner = ({ x, y }: Box, gridY: number, item: VendorItem) =>
    [x + GRID.x + GRID.cell * item.gridX, y + gridY + GRID.cell * item.gridY] as const;

  return {
    reset() {
      scroll = 0;
    },
    scrollBy(rows) {
      scroll = Math.max(0, scroll + rows);
    },
    draw(ctx, state) {
      const box = windowBox(ctx.canvas);
      const offers = shownOffers(state);
      const drawItem = (item: VendorItem, gridY: number) =>
        itemArt.draw(ctx, ACT, item, () => celAt(...corner(box, gridY, item)));
      drawTradeBackground(ctx, art, ACT, box.x, box.y);
      for (const item of offers) {
        ctx.globalAlpha = isTooDear(state, item) ? TOO_DEAR_OPACITY : 1;
        drawItem(item, GRID.stockY);
      }
      ctx.globalAlpha = 1;
      for (const item of carried(state)) drawItem(item, GRID.playerY);
      if (state.gold >= 0) font.draw(ctx, String(state.gold), box.x + TEXT.x, box.y + TEXT.goldY);
      if (offers.length === state.items.length) return;
      font.draw(ctx, `${offers.length}/${state.items.length}`, box.x + TEXT.x, box.y + TEXT.countY);
    },
    hitAt([x, y], canvas, state) {
      const box = windowBox(canvas);
      if (!inBox(box, x, y)) return null;
      const column = Math.floor((x - box.x - GRID.x) / GRID.cell);
      const rowOf = (gridY: number) => Math.floor((y - box.y - gridY) / GRID.cell);
      const find = (items: readonly VendorItem[], gridY: number) => {
        const row = rowOf(gridY);
        return isOnGrid(column, row) ? items.find((item) => coversCells(item, column, row)) : undefined;
      };
      const offer = find(shownOffers(state), GRID.stockY);
      if (offer) return { kind: "offer", item: offer };
      const mine = find(carried(state), GRID.playerY);
      if (mine) return { kind: "mine", item: mine };
      return { kind: isOnGrid(column, rowOf(GRID.stockY)) ? "shelf" : "window" };
    },
    targets(canvas, state) {
      const offers = shownOffers(state).map((item) => {
        const [x, y] = corner(windowBox(canvas), GRID.stockY, item);
        return [item.id, [x + (GRID.cell >> 1), y + (GRID.cell >> 1)]];
      });
      return { tabs: {}, buttons: {}, offers: Object.fromEntries(offers) };
    },
  };
}
