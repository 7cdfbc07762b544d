/** The inventory panel and the item on the cursor. Hit tests take points of the 800 × 600 frame. */
import { actArt } from "../drawing/act-art.ts";
import type { CanvasSource, DrawTarget } from "../drawing/frame-canvas.ts";
import type { ItemPresentation } from "../engine/parsers/item-presentations.ts";
import { ITEM_MODE, ITEM_PAGE } from "../engine/values.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import type { Point } from "../lib/scene.ts";
import { panelCloseLayout } from "../panel-basics/close-buttons.ts";
import { itemRect, type Rect } from "../panel-basics/grid-cell.ts";
import { drawInFrame, hudOrigin, viewScale } from "../panel-basics/hud-origin.ts";
import { createItemArt } from "../panel-basics/item-art.ts";
import { cursorCelAt } from "../panel-basics/item-cel-place.ts";
import { BORDER_RIGHT, CHROME_ART, createPanelChrome } from "../panel-basics/panel-chrome.ts";
import { drawCloseButton, PANEL_QUARTERS, RIGHT_HALF } from "../panel-basics/side-panel.ts";
import { bodyLocAt, INVENTORY_GOLD_ANCHOR, type InventoryLayout } from "./inventory-layout.ts";
import { drawItemGrid, gridItemAt, type PointedItem } from "./item-grid.ts";
import { createItemTooltip, type ItemTipFields, itemTooltipSpec } from "./item-tooltip.ts";
import { drawWornItems, type WornState, wornAt, wornTipCell } from "./worn-items.ts";

const PANEL_ART = "data\\global\\ui\\PANEL\\invchar6.DC6";
const PANEL_FRAMES = 8;
/** The first four frames are the character's panel. */
const FIRST_FRAME = 4;
const GOLD_TEXT = { x: 508, bottom: 468 } as const;
/** The cursor keeps its colours from act to act. */
const CURSOR_ACT = 1;
/** How far a held item hangs above its shadow. */
const LIFT = 6;

export interface InventoryState extends WornState {
  readonly act: number;
  readonly layout: InventoryLayout;
  readonly gold: number;
  readonly goldPressed: boolean;
  readonly closePressed: boolean;
}

/** Returns the carried or worn item at the point. */
export const inventoryItemAt = <Item extends ItemPresentation>(
  layout: InventoryLayout,
  items: readonly Item[],
  x: number,
  y: number,
): Item | null => gridItemAt(layout.grid, ITEM_PAGE.inventory, items, x, y) ?? wornAt(items, bodyLocAt(layout, x, y));

function tipCell(layout: InventoryLayout, item: ItemPresentation): Rect {
  const slot = item.mode === ITEM_MODE.worn && layout.slots[item.bodyLoc];
  return slot ? wornTipCell(slot, item) : itemRect(layout.grid, item);
}

export type InventoryPanelRenderer = ReturnType<typeof createInventoryPanelRenderer>;
export type InventoryDraw = ReturnType<InventoryPanelRenderer["draw"]>;

export function createInventoryPanelRenderer(read: ReadAsset, documentObject: CanvasSource) {
  if (actArt(read, documentObject).frames(PANEL_ART).length < PANEL_FRAMES) {
    throw new Error("unexpected retail invchar6 frame set");
  }
  const chrome = createPanelChrome(read, documentObject);
  const art = createItemArt(read, documentObject);
  const tooltip = createItemTooltip(read, documentObject);

  function drawPanel(ctx: CanvasRenderingContext2D, state: InventoryState) {
    const { act, layout, items, hover, gold } = state;
    const painter = { ctx, act, art, chrome };
    const pointed = inventoryItemAt(layout, items, ...hover.pointer);
    for (const [i, x, y] of PANEL_QUARTERS) chrome.cel(ctx, act, PANEL_ART, FIRST_FRAME + i, x + RIGHT_HALF, y);
    const worn = drawWornItems(painter, layout.slots, state, hover.cursorItem ? null : pointed);
    const carried = drawItemGrid(painter, layout.grid, ITEM_PAGE.inventory, items, hover);

    chrome.text(ctx, act, String(gold), GOLD_TEXT.x, GOLD_TEXT.bottom);
    const { x, bottom } = INVENTORY_GOLD_ANCHOR;
    const coin = chrome.cel(ctx, act, CHROME_ART.gold, Number(state.goldPressed), x, bottom);
    const close = panelCloseLayout("inventory");
    drawCloseButton(chrome, ctx, act, state.closePressed, [close.x, close.y + close.height - 1]);
    chrome.border(ctx, act, BORDER_RIGHT);
    return {
      items: [...worn.items, ...carried.items],
      boxes: [...worn.boxes, ...carried.boxes],
      // Without art for the coin, `blit` is null, and the coin takes no press.
      gold: { amount: gold, blit: coin?.drawn ?? null },
      /** Also while another item is held. */
      pointed: pointed && { item: pointed, cell: tipCell(layout, pointed) },
    };
  }

  return {
    /** Why the last item picture that failed did so. */
    get error(): string {
      return art.error;
    },
    draw: (ctx: CanvasRenderingContext2D, width: number, height: number, state: InventoryState) =>
      drawInFrame(ctx, hudOrigin(width, height), () => drawPanel(ctx, state)),

    /** Serves every item grid. A call of its own, so that the tooltip can lie over all that is drawn after the panels. */
    drawTooltip(ctx: CanvasRenderingContext2D, act: number, { item, cell }: PointedItem, fields: ItemTipFields) {
      const drawn = tooltip.draw(ctx, act, cell, itemTooltipSpec(fields, item.itemFlags));
      return drawn && { id: item.id, ...drawn };
    },

    /**
     * Centres the item on a canvas point, or its shadow, since a finger's or a pad's pointer rests in the middle of a
     * slot, where the item would look worn. Returns null for an item without art.
     */
    drawCursorItem({ ctx, w, h }: DrawTarget, item: ItemPresentation, [px, py]: Point, hovers = false) {
      const scale = viewScale(w, h);
      const lift = hovers ? LIFT : 0;
      const onWholePixel = (pointer: number, offset: number) => Math.round(pointer + offset * scale) / scale;
      const cel = drawInFrame(ctx, { scale, x: 0, y: 0 }, () => {
        const shadow = lift * scale;
        if (lift) Object.assign(ctx, { shadowColor: "black", shadowOffsetX: shadow, shadowOffsetY: shadow });
        return art.draw(ctx, CURSOR_ACT, item, (frame) => {
          const { left, top } = cursorCelAt(-lift, -lift, frame.width, frame.height, frame);
          return { left: onWholePixel(px, left), top: onWholePixel(py, top) };
        });
      });
      if (!cel) return null;
      const { left, top, ...picture } = cel;
      return { id: item.id, x: Math.round(left * scale), y: Math.round(top * scale), ...picture };
    },
  };
}
