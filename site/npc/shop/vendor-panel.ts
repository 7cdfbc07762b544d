/** A townsperson's shop: tabs over a grid of offers, and the buttons for selling and repairing. */

import { actArt } from "../../drawing/act-art.ts";
import { createCanvas } from "../../drawing/frame-canvas.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import { createItemTooltip } from "../../items/item-tooltip.ts";
import type { ItemLines } from "../../joined/item-lines.ts";
import { type Box, inBox, type Point } from "../../lib/scene.ts";
import { cellsRect, type GridGeometry, inRect, itemRect, onGrid } from "../../panel-basics/grid-cell.ts";
import { type CanvasSize, canvasCentre, drawInFrame, framePoint, hudOrigin } from "../../panel-basics/hud-origin.ts";
import { createItemArt } from "../../panel-basics/item-art.ts";
import { celAt } from "../../panel-basics/item-cel-place.ts";
import { BORDER_LEFT, CHROME_ART, createPanelChrome } from "../../panel-basics/panel-chrome.ts";
import { fillBox, type NpcArtSource } from "../menu/box-art.ts";
import { isTooDear, type ShopHit, type ShopState, type ShopWindow, type VendorItem } from "./shop-window.ts";
import { drawTradeBackground, TRADE_ART } from "./trade-background.ts";
import { buttonsOf, GOLD_PLATE, NAME_PLATE, PANEL, rectBox, STASH_PLATE, TABS } from "./vendor-layout.ts";

export const GOLD_STRING = 3346;
const COST_STRING = 3329;

/** An empty cell of the background, which the grid is tiled with. */
const CELL_IN_BACKGROUND = [20 + 29, 40 + 29, 29, 29] as const;
/** Covers the two small grids of the background. */
const WELL: Box = { x: 97, y: 96, width: 296, height: 340 };
const PAINT = {
  well: "#08090b",
  plate: "#15171b",
  litPlate: "#33373f",
  edge: "#41464f",
  litEdge: "#a58a52",
  offer: "rgba(24,24,96,0.35)",
  hoveredOffer: "rgba(24,112,24,0.35)",
  tooDear: "rgba(128,16,16,0.35)",
} as const;

type Context = CanvasRenderingContext2D;

function drawPlate(ctx: Context, box: Box, inner: string, edge: string): void {
  fillBox(ctx, box, edge);
  fillBox(ctx, { x: box.x + 1, y: box.y + 1, width: box.width - 2, height: box.height - 2 }, inner);
}

/** Throws when a file is missing. */
export function createVendorPanel({ read, documentObject, string }: NpcArtSource, grid: GridGeometry): ShopWindow {
  const art = actArt(read, documentObject);
  const chrome = createPanelChrome(read, documentObject);
  const itemArt = createItemArt(read, documentObject);
  const tooltip = createItemTooltip(read, documentObject);
  for (const path of [TRADE_ART, CHROME_ART.close]) art.frames(path);
  const grounds = new Map<number, HTMLCanvasElement>();
  let chosenTab: number | null = null;

  /** Until the player picks one, the first tab with stock, which may still be arriving. */
  const shownTab = ({ items }: ShopState) =>
    chosenTab ?? TABS.find(({ page }) => items.some(({ invPage }) => invPage === page))?.page ?? 0;

  function shownOffers(state: ShopState): readonly VendorItem[] {
    const tab = shownTab(state);
    return state.items.filter(({ invPage }) => invPage === tab);
  }

  /** Everything that never changes, as one picture. */
  function paintGround(act: number): HTMLCanvasElement {
    const { canvas, context: ctx } = createCanvas(documentObject, PANEL.width, PANEL.height);
    ctx.translate(-PANEL.x, -PANEL.y);
    drawTradeBackground(ctx, art, act, PANEL.x, PANEL.y);
    drawPlate(ctx, WELL, PAINT.well, PAINT.edge);
    drawPlate(ctx, STASH_PLATE, PAINT.plate, PAINT.edge);
    const source = art.image(act, art.frames(TRADE_ART)[0]!);
    for (let cell = 0; cell < grid.columns * grid.rows; cell++) {
      const { left, top, width, height } = cellsRect(grid, cell % grid.columns, Math.floor(cell / grid.columns), 1, 1);
      ctx.drawImage(source, ...CELL_IN_BACKGROUND, left, top, width, height);
    }
    return canvas;
  }

  function label(ctx: Context, act: number, text: string, box: Box, colour: number): void {
    const left = box.x + ((box.width - chrome.measure(act, text)) >> 1);
    chrome.textIn(ctx, act, text, left, box.y + (box.height >> 1) + 6, colour);
  }

  function hitAt(point: Point, canvas: CanvasSize, state: ShopState): ShopHit | null {
    const at = framePoint(...point, canvas.width, canvas.height);
    if (!inBox(PANEL, ...at)) return null;
    const tab = TABS.find(({ box }) => inBox(box, ...at));
    if (tab) return { kind: "tab", tab: tab.page };
    const button = buttonsOf(state.smith).find(({ box }) => inBox(box, ...at));
    if (button) return { kind: "button", button: button.name };
    const item = shownOffers(state).find((offer) => inRect(itemRect(grid, offer), ...at));
    if (item) return { kind: "offer", item };
    return { kind: onGrid(grid, ...at) ? "shelf" : "window" };
  }

  const hovered = (ctx: Context, state: ShopState) => state.pointer && hitAt(state.pointer, ctx.canvas, state);

  function drawTabs(ctx: Context, state: ShopState): void {
    for (const { page, box, label: text } of TABS) {
      const isShown = page === shownTab(state);
      const idle = state.items.some(({ invPage }) => invPage === page) ? TEXT_COLOUR.white : TEXT_COLOUR.grey;
      drawPlate(ctx, box, isShown ? PAINT.litPlate : PAINT.plate, isShown ? PAINT.litEdge : PAINT.edge);
      label(ctx, state.act, text, box, isShown ? TEXT_COLOUR.gold : idle);
    }
  }

  function drawOffers(ctx: Context, state: ShopState): void {
    const hit = hovered(ctx, state);
    for (const item of shownOffers(state)) {
      const rect = itemRect(grid, item);
      const affordable = hit?.kind === "offer" && hit.item === item ? PAINT.hoveredOffer : PAINT.offer;
      fillBox(ctx, rectBox(rect), isTooDear(state, item) ? PAINT.tooDear : affordable);
      itemArt.draw(ctx, state.act, item, (frame) => celAt(rect.left, rect.top, frame));
    }
  }

  function offerTip(state: ShopState, item: VendorItem): ItemLines {
    const { lines, colours } = state.describe(item.id);
    return {
      lines: [`${string(COST_STRING)}${state.priceOf(item.id) ?? "?"}`, ...lines],
      colours: [isTooDear(state, item) ? TEXT_COLOUR.red : TEXT_COLOUR.white, ...colours],
    };
  }

  return {
    hitAt,
    reset() {
      chosenTab = null;
    },
    setTab(tab) {
      chosenTab = tab;
    },
    draw(ctx, state) {
      const { act } = state;
      if (!grounds.has(act)) grounds.set(act, paintGround(act));
      drawInFrame(ctx, hudOrigin(ctx.canvas.width, ctx.canvas.height), () => {
        chrome.border(ctx, act, BORDER_LEFT);
        ctx.drawImage(grounds.get(act)!, PANEL.x, PANEL.y);
        label(ctx, act, state.name, NAME_PLATE, TEXT_COLOUR.gold);
        label(ctx, act, `${string(GOLD_STRING) || "Gold:"} ${state.gold}`, GOLD_PLATE, TEXT_COLOUR.white);
        label(ctx, act, `In the stash: ${state.stashGold}`, STASH_PLATE, TEXT_COLOUR.white);
        drawTabs(ctx, state);
        drawOffers(ctx, state);
        for (const { name, frame, box } of buttonsOf(state.smith)) {
          const shown = frame + Number(state.downButtons.includes(name));
          chrome.cel(ctx, act, CHROME_ART.close, shown, box.x, box.y + box.height - 1);
        }
      });
    },
    drawOverlay(ctx, state) {
      const hit = hovered(ctx, state);
      if (hit?.kind === "offer") tooltip.draw(ctx, state.act, itemRect(grid, hit.item), offerTip(state, hit.item));
      if (hit?.kind !== "button") return;
      const { box, hint } = buttonsOf(state.smith).find(({ name }) => name === hit.button)!;
      const lines = { lines: [hint], colours: [TEXT_COLOUR.white] };
      tooltip.draw(ctx, state.act, { ...box, left: box.x, top: box.y }, lines);
    },
    targets(canvas, state) {
      const centres = (parts: readonly { name: string | number; box: Box }[]) =>
        Object.fromEntries(parts.map(({ name, box }) => [name, canvasCentre(box, canvas.width, canvas.height)]));
      const offers = shownOffers(state).map((item) => ({ name: item.id, box: rectBox(itemRect(grid, item)) }));
      return { tabs: centres(TABS), buttons: centres(buttonsOf(state.smith)), offers: centres(offers) };
    },
  };
}
