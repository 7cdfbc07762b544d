/** Draws an item page in the left panel: the stash, the cube, or one side of a trade. */

import { actArt } from "../drawing/act-art.ts";
import { actPalettePath } from "../drawing/act-palette.ts";
import { recordDc6 } from "../drawing/drawlist.ts";
import type { CanvasSource } from "../drawing/frame-canvas.ts";
import type { ItemPresentation } from "../engine/parsers/item-presentations.ts";
import { ITEM_PAGE } from "../engine/values.ts";
import { decodeDc6 } from "../formats/dc6.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import type { Rect } from "../panel-basics/grid-cell.ts";
import { drawInFrame, hudOrigin } from "../panel-basics/hud-origin.ts";
import { createItemArt } from "../panel-basics/item-art.ts";
import { BORDER_LEFT, BORDER_RIGHT, CHROME_ART, createPanelChrome } from "../panel-basics/panel-chrome.ts";
import { drawCloseButton } from "../panel-basics/side-panel.ts";
import { drawItemGrid, type GridHover, type ItemPainter } from "./item-grid.ts";
import {
  CUBE_CLOSE,
  STASH_GOLD_COIN_ANCHOR,
  type StashGeometry,
  storageGrid,
  transmuteRect,
} from "./storage-layout.ts";

export const STASH_ART = "data\\global\\ui\\PANEL\\TradeStash.dc6";
export const CUBE_ART = "data\\global\\ui\\panel\\supertransmogrifier.dc6";
/** The string "… %d" that names the stash's gold limit. */
const GOLD_LIMIT_TEXT = 4051;
const GOLD_TEXT = { x: 245, bottom: 100 } as const;
const LIMIT_TEXT = { x: 158, bottom: 125 } as const;

export interface StashPanelOptions {
  /** The `ITEM_PAGE` to show; by default the stash. */
  readonly page?: number;
  /** Returns a text of the string tables. */
  readonly string?: (index: number) => string;
  /** The gold in the stash, and the most that it can hold, 0 when unknown. Without it there is no gold line. */
  readonly stashGold?: () => { readonly balance: number; readonly limit: number };
  /** Returns the name of an extra stash page, which takes the place of the gold limit. */
  readonly pageLabel?: () => { readonly text: string; readonly colour: number } | null;
  /** The label of the cube's button. */
  readonly transmute?: string;
  /** The archive path of another panel picture. */
  readonly art?: string;
  /** Only the items and their boxes: a second grid on a panel that another renderer has drawn. */
  readonly bare?: boolean;
  readonly close?: boolean;
}

export interface StorageState {
  readonly geometry: StashGeometry;
  readonly items: readonly ItemPresentation[];
  readonly act: number;
  readonly closePressed: boolean;
  readonly hover: GridHover;
}

export type StashPanelRenderer = ReturnType<typeof createStashPanelRenderer>;
export type StorageDraw = ReturnType<StashPanelRenderer["draw"]>;

export function createStashPanelRenderer(
  read: ReadAsset,
  documentObject: CanvasSource,
  options: StashPanelOptions = {},
) {
  const { page = ITEM_PAGE.stash, string, stashGold, transmute, bare = false, close = true } = options;
  const cels = actArt(read, documentObject);
  const chrome = createPanelChrome(read, documentObject);
  const art = createItemArt(read, documentObject);
  let artFile: Uint8Array | null = null;
  const path = options.art ?? (page === ITEM_PAGE.cube ? CUBE_ART : STASH_ART);
  let frames = cels.frames(path);

  /** Four frames make a picture of two by two; of any other number only the first is used. */
  const pieces = () => (frames.length === 4 ? frames : frames.slice(0, 1));

  function panelRect({ left, top }: StashGeometry): Rect {
    const [first, right, below] = pieces();
    const width = (first?.width ?? 0) + (right?.width ?? 0);
    return { left, top, width, height: (first?.height ?? 0) + (below?.height ?? 0) };
  }

  function drawBackground({ ctx, act }: ItemPainter, { left, top }: StashGeometry): void {
    for (const [i, frame] of pieces().entries()) {
      const corner = [left + (i % 2) * frames[0]!.width, top + (i >> 1) * frames[0]!.height] as const;
      ctx.drawImage(cels.image(act, frame), ...corner);
      recordDc6(path, i, frame, ...corner);
    }
  }

  function drawGoldLine(
    { ctx, act }: ItemPainter,
    { balance, limit }: ReturnType<NonNullable<typeof stashGold>>,
  ): void {
    chrome.cel(ctx, act, CHROME_ART.gold, 0, STASH_GOLD_COIN_ANCHOR.x, STASH_GOLD_COIN_ANCHOR.bottom);
    chrome.text(ctx, act, String(balance), GOLD_TEXT.x, GOLD_TEXT.bottom);
    const label = options.pageLabel?.();
    if (label?.colour) chrome.textIn(ctx, act, label.text, LIMIT_TEXT.x, LIMIT_TEXT.bottom, label.colour);
    else if (label) chrome.text(ctx, act, label.text, LIMIT_TEXT.x, LIMIT_TEXT.bottom);
    else if (string && limit > 0) {
      chrome.text(ctx, act, string(GOLD_LIMIT_TEXT).replace("%d", String(limit)), LIMIT_TEXT.x, LIMIT_TEXT.bottom);
    }
  }

  function drawButton({ ctx, act }: ItemPainter, label: string, { left, top, width, height }: Rect): void {
    ctx.fillStyle = "rgba(40, 30, 20, 0.85)";
    ctx.fillRect(left, top, width, height);
    ctx.strokeStyle = "rgb(138, 122, 82)";
    ctx.lineWidth = 1;
    ctx.strokeRect(left + 0.5, top + 0.5, width - 1, height - 1);
    chrome.text(ctx, act, label, left + 8, top + 18);
  }

  function drawPanel(ctx: CanvasRenderingContext2D, { geometry, items, act, closePressed, hover }: StorageState) {
    const painter = { ctx, act, art, chrome };
    if (!bare) drawBackground(painter, geometry);
    const drawn = drawItemGrid(painter, storageGrid(geometry), page, items, hover);
    if (stashGold) drawGoldLine(painter, stashGold());
    if (transmute) drawButton(painter, transmute, transmuteRect(geometry));
    if (close && !bare) {
      const bottom = CUBE_CLOSE.top + CUBE_CLOSE.height - 1;
      drawCloseButton(chrome, ctx, act, closePressed, [CUBE_CLOSE.left, bottom]);
    }
    if (!bare) chrome.border(ctx, act, [...BORDER_LEFT, ...BORDER_RIGHT]);
    // A bare grid has no picture.
    const picture = { palette: actPalettePath(act), frames: bare ? 0 : frames.length };
    return { page, geometry, panel: panelRect(geometry), ...picture, ...drawn };
  }

  return {
    text: { measure: chrome.measure, draw: chrome.text },
    panelRect,
    /** Replaces the panel's picture by this cel file, unless it is that already. */
    setArt(bytes: Uint8Array): void {
      if (bytes !== artFile) frames = decodeDc6(bytes).frames;
      artFile = bytes;
    },
    get evidence() {
      return { frames: frames.length, sizes: frames.map(({ width, height }) => [width, height]), error: art.error };
    },
    draw: (ctx: CanvasRenderingContext2D, width: number, height: number, state: StorageState) =>
      drawInFrame(ctx, hudOrigin(width, height), () => drawPanel(ctx, state)),
  };
}
