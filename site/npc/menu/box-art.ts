/** What the townspeople's boxes are drawn with: a darkened ground, an iron frame and Font16 in four colours. */
import { actArt, FIXED_PALETTES } from "../../drawing/act-art.ts";
import type { BitmapFont } from "../../drawing/bitmap-font.ts";
import { DRAW_MODE } from "../../drawing/drawlist.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import type { Box } from "../../lib/scene.ts";
import { BOX_ART, type Corners } from "../../panel-basics/box-frame.ts";
import { type CelPiece, createPanelChrome } from "../../panel-basics/panel-chrome.ts";
import { tintedFont } from "../../panel-basics/tinted-font.ts";

export const NPC_MENU_ASSETS = Object.freeze({ palette: FIXED_PALETTES.units, ...BOX_ART });

export interface NpcArtSource {
  readonly read: ReadAsset;
  readonly documentObject: CanvasSource;
  /** A text of the string tables, by index. */
  readonly string: (index: number) => string;
}

export const HALF_BLACK = "rgba(0,0,0,0.5)";

export function fillBox(ctx: CanvasRenderingContext2D, { x, y, width, height }: Box, paint: string): void {
  ctx.fillStyle = paint;
  ctx.fillRect(x, y, width, height);
}

export type Ink = "white" | "red" | "blue" | "gold";

const FONT = "font16";

export type BoxArt = ReturnType<typeof createBoxArt>;

/** Throws when a file is missing. */
export function createBoxArt({ read, documentObject }: NpcArtSource) {
  const art = actArt(read, documentObject);
  const chrome = createPanelChrome(read, documentObject);
  const white = art.font("units", FONT);
  const tinted = tintedFont(art, read, documentObject, FONT);
  let black = { indices: new Uint8Array(), opaque: new Uint8Array() };

  const font = (act: number, ink: Ink): BitmapFont => (ink === "white" ? white : tinted(act, TEXT_COLOUR[ink]));

  function celDrawer(path: string) {
    // Missing art fails the build, not each frame.
    art.frames(path);
    return (ctx: CanvasRenderingContext2D, pieces: readonly CelPiece[]): void => {
      for (const piece of pieces) chrome.cel(ctx, "units", path, ...piece);
    };
  }

  return {
    font,
    measure: (text: string) => white.measure(text),
    drawPieces: celDrawer(NPC_MENU_ASSETS.pieces),
    drawSlider: celDrawer(NPC_MENU_ASSETS.slider),
    drawCentred(ctx: CanvasRenderingContext2D, act: number, ink: Ink, text: string, box: Corners, bottom: number) {
      const left = box.x1 + Math.ceil((box.x2 - box.x1 - white.measure(text)) / 2) + 1;
      font(act, ink).drawAnchored(ctx, text, left, bottom);
    },
    /** Blends black over a box of whole canvas pixels. */
    darken(ctx: CanvasRenderingContext2D, act: number, box: Box): void {
      const { x, y, width, height } = box;
      const size = width * height;
      if (black.opaque.length < size) black = { indices: new Uint8Array(size), opaque: new Uint8Array(size).fill(1) };
      try {
        art.blender(act)(ctx, { ...black, width, height }, x, y, DRAW_MODE.half);
      } catch {
        fillBox(ctx, box, HALF_BLACK);
      }
    },
  };
}
