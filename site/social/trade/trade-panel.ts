/** Draws a trade: the request box, and the panel with both offers, their gold and the accept marks. */
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { ITEM_PAGE } from "../../engine/values.ts";
import type { StashGeometry } from "../../items/storage-layout.ts";
import { createStashPanelRenderer, type StorageState } from "../../items/storage-panel.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { TRADE_ART } from "../../npc/shop/trade-background.ts";
import { drawInFrame, hudOrigin } from "../../panel-basics/hud-origin.ts";
import { CHROME_ART, createPanelChrome } from "../../panel-basics/panel-chrome.ts";
import type { RealmTrade } from "./realm-trade.ts";
import { MARK_SIZE, TRADE_LAYOUT, TRADE_ORIGIN, TRADE_STR, tradeMarks } from "./trade-layout.ts";
import type { TradeRecord } from "./trade-record.ts";

const TINT = { red: "#ff5050", green: "#50ff50" } as const;
const MARKS = ["theirs", "accept", "cancel"] as const;

export interface TradeGrids {
  readonly theirs: StashGeometry;
  readonly own: StashGeometry;
}

export interface TradeView extends Pick<StorageState, "items" | "act" | "hover"> {
  readonly layout: TradeGrids | null;
  readonly ownName: string;
  string(index: number): string;
}

type Context = CanvasRenderingContext2D;

export type TradeRenderers = ReturnType<typeof createTradeRenderers>;

export function createTradeRenderers(read: ReadAsset, documentObject: CanvasSource) {
  const grid = (page: number, bare: boolean) =>
    createStashPanelRenderer(read, documentObject, { page, art: TRADE_ART, close: false, bare });
  const [own, theirs] = [grid(ITEM_PAGE.ownOffer, false), grid(ITEM_PAGE.partnerOffer, true)];
  const chrome = createPanelChrome(read, documentObject);

  function drawMarks(ctx: Context, act: number, trade: TradeRecord) {
    const marks = tradeMarks(trade);
    for (const name of MARKS) {
      const [x, bottom] = TRADE_LAYOUT.marks[name];
      const { frame, tint } = marks[name];
      chrome.cel(ctx, act, CHROME_ART.close, frame, x, bottom);
      if (!tint) continue;
      ctx.globalCompositeOperation = "multiply";
      ctx.fillStyle = TINT[tint];
      ctx.fillRect(x, bottom - MARK_SIZE + 1, MARK_SIZE, MARK_SIZE);
      ctx.globalCompositeOperation = "source-over";
    }
    return marks;
  }

  function drawNameAndGold(ctx: Context, { act, string }: TradeView, name: string, gold: number, row: number): void {
    const { nameX, nameMax, goldLabelCentre, goldRight } = TRADE_LAYOUT;
    const [label, figure] = [string(TRADE_STR.GOLD), String(gold)];
    let shown = name;
    while (chrome.measure(act, shown) > nameMax) shown = shown.slice(0, -1);
    chrome.text(ctx, act, shown, nameX, row);
    chrome.text(ctx, act, label, goldLabelCentre - Math.trunc(chrome.measure(act, label) / 2), row);
    chrome.text(ctx, act, figure, goldRight - chrome.measure(act, figure), row);
  }

  function drawPanel(ctx: Context, w: number, h: number, trade: TradeRecord, view: TradeView) {
    const { layout, items, act, hover } = view;
    if (!trade.panel || !layout) return null;
    const shared = { items, act, closePressed: false };
    const grids = {
      own: own.draw(ctx, w, h, { ...shared, geometry: layout.own, hover }),
      // A held item can't be put among the partner's, so it marks no cells there.
      theirs: theirs.draw(ctx, w, h, { ...shared, geometry: layout.theirs, hover: { ...hover, cursorItem: null } }),
    };
    return drawInFrame(ctx, hudOrigin(w, h), () => {
      ctx.translate(TRADE_ORIGIN.x, TRADE_ORIGIN.y);
      const marks = drawMarks(ctx, act, trade);
      drawNameAndGold(ctx, view, trade.partner ?? "", trade.theirGold, TRADE_LAYOUT.theirRow);
      drawNameAndGold(ctx, view, view.ownName, trade.ownGold, TRADE_LAYOUT.ownRow);
      return { ...grids, marks };
    });
  }

  return {
    measure: chrome.measure,
    panelRect: own.panelRect,
    /** Returns what it drew, and the layout of the request box that is up. */
    draw(ctx: Context, w: number, h: number, trade: RealmTrade, view: TradeView) {
      const panel = drawPanel(ctx, w, h, trade.state, view);
      const { state, partner, ownGold, theirGold } = trade.state;
      return { state, partner, ownGold, theirGold, panel, box: trade.boxLayout() };
    },
    drawRequest(ctx: Context, w: number, h: number, trade: RealmTrade, act: number): void {
      const box = trade.boxLayout();
      if (!box) return;
      drawInFrame(ctx, hudOrigin(w, h), () => {
        // It can lie over a panel, whose texts must not show through.
        ctx.fillStyle = "rgba(0, 0, 0, 0.85)";
        ctx.fillRect(box.x, box.y, box.width, box.height);
        for (const { text, x, y } of box.lines) chrome.text(ctx, act, text, x, y);
      });
    },
  };
}
