/** What every side panel is drawn with: cels, Font16 text and the gold border. All points are in the 800 × 600 frame. */
import { type ArtPalette, actArt, celCorner } from "../drawing/act-art.ts";
import { type DrawRecord, recordDc6 } from "../drawing/drawlist.ts";
import type { CanvasSource } from "../drawing/frame-canvas.ts";
import { onceHere, type ReadAsset } from "../lib/read-asset.ts";

export const CHROME_ART = Object.freeze({
  border: "data\\global\\ui\\PANEL\\800BorderFrame.dc6",
  close: "data\\global\\ui\\PANEL\\buysellbtn.dc6",
  gold: "data\\global\\ui\\PANEL\\goldcoinbtn.dc6",
});

export type CelPiece = readonly [frame: number, x: number, bottom: number];

// biome-ignore format: one line a side
export const BORDER_LEFT: readonly CelPiece[] = [[0, 0, 253], [1, 256, 63], [2, 0, 484], [3, 0, 553], [4, 256, 553]];
// biome-ignore format: one line a side
export const BORDER_RIGHT: readonly CelPiece[] = [[5, 400, 63], [6, 544, 253], [7, 713, 484], [8, 544, 553], [9, 400, 553]];

export interface DrawnCel extends DrawRecord {
  readonly requested: { readonly path: string; readonly frame: number; readonly anchor: { x: number; y: number } };
  /** `x` and `y` are the top left corner. */
  readonly drawn: { readonly path: string; readonly frame: number; x: number; y: number; w: number; h: number };
}

type Context = CanvasRenderingContext2D;

declare global {
  /** The widescreen frame was drawn around the open panels in this frame, in place of their own border. */
  var __q9WideFrame: boolean | undefined;
}

const FONT = "font16";

export type PanelChrome = ReturnType<typeof createPanelChrome>;

export function createPanelChrome(read: ReadAsset, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);
  // Without its font no panel can be built.
  art.font(1, FONT);

  /**
   * Draws a cel with its left column at x and its bottom row at y. A frame that the file lacks draws nothing, and neither
   * does a file that is on its way.
   */
  function cel(ctx: Context, act: ArtPalette, path: string, index: number, x: number, y: number): DrawnCel | undefined {
    const frame = onceHere(() => art.frames(path))?.[index];
    if (!frame) return undefined;
    const [left, top] = celCorner(frame, x, y);
    ctx.drawImage(art.image(act, frame), left, top);
    return Object.assign(recordDc6(path, index, frame, left, top), {
      requested: { path, frame: index, anchor: { x, y } },
      drawn: { path, frame: index, x: left, y: top, w: frame.width, h: frame.height },
    });
  }

  return {
    cel,
    /** White text with its bottom row at y. */
    text: (ctx: Context, act: number, text: string, x: number, y: number) =>
      void art.font(act, FONT).drawAnchored(ctx, text, x, y),
    textIn: (ctx: Context, act: number, text: string, x: number, y: number, colour: number) =>
      void art.font(act, FONT, colour).drawAnchored(ctx, text, x, y),
    measure: (act: number, text: string): number => art.font(act, FONT).measure(text),
    border(ctx: Context, act: number, pieces: readonly CelPiece[]): void {
      if (globalThis.__q9WideFrame) return;
      for (const piece of pieces) cel(ctx, act, CHROME_ART.border, ...piece);
    },
  };
}
