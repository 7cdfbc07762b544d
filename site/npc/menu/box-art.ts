/** What the townspeople's boxes are drawn with: a darkened ground, an iron frame and Font16 in four colours. */
import { actArt, celCorner } from "../../drawing/act-art.ts";
import type { BitmapFont } from "../../drawing/bitmap-font.ts";
import { recordDc6 } from "../../drawing/drawlist.ts";
import { type CanvasSource, frameCanvas } from "../../drawing/frame-canvas.ts";
import { loadFont } from "../../drawing/load-font.ts";
import { type DatPalette, decodeDatPalette } from "../../formats/palette.ts";
import { textColourPalette } from "../../formats/pl2.ts";
import { getOrCreate } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import type { Box } from "../../lib/scene.ts";
import { BOX_ART, type Corners } from "../../panel-basics/box-frame.ts";
import type { CelPiece } from "../../panel-basics/panel-chrome.ts";

export const NPC_MENU_ASSETS = Object.freeze({
  palette: "data\\global\\palette\\Units\\pal.dat",
  ...BOX_ART,
});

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

/** Each text colour's number, and the tint that stands in for it when the act's tables can't be read. */
const INKS = {
  red: { colour: 1, tint: [0xff, 0x4d, 0x4d] },
  blue: { colour: 3, tint: [0x69, 0x69, 0xff] },
  gold: { colour: 4, tint: [0xc7, 0xb3, 0x77] },
} as const;
export type Ink = keyof typeof INKS | "white";

const FONT = "font16";
const HALF_OPAQUE = 1;

export type BoxArt = ReturnType<typeof createBoxArt>;

/** Throws when a file is missing. */
export function createBoxArt({ read, documentObject }: NpcArtSource) {
  const art = actArt(read, documentObject);
  const palette = decodeDatPalette(read(NPC_MENU_ASSETS.palette));
  const white = loadFont(read, FONT, palette, documentObject);
  const fonts = new Map<string, BitmapFont>();
  let black = { indices: new Uint8Array(), opaque: new Uint8Array() };

  function inkPalette(act: number, ink: keyof typeof INKS): DatPalette {
    const { colour, tint } = INKS[ink];
    try {
      return textColourPalette(art.tables(act), art.palette(act), colour);
    } catch {
      return palette.map((value, i) => Math.round((value * (tint[i % 4] ?? 255)) / 255));
    }
  }

  function font(act: number, ink: Ink): BitmapFont {
    if (ink === "white") return white;
    const load = () => loadFont(read, FONT, inkPalette(act, ink), documentObject, INKS[ink].colour);
    return getOrCreate(fonts, `${act} ${ink}`, load);
  }

  function celDrawer(path: string) {
    const cels = art.frames(path).map((frame) => ({ frame, image: frameCanvas(frame, palette, documentObject) }));
    return (ctx: CanvasRenderingContext2D, pieces: readonly CelPiece[]): void => {
      for (const [index, x, bottom] of pieces) {
        const cel = cels[index];
        if (!cel) continue;
        const [left, top] = celCorner(cel.frame, x, bottom);
        ctx.drawImage(cel.image, left, top);
        recordDc6(path, index, cel.frame, left, top);
      }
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
        art.blender(act)(ctx, { ...black, width, height }, x, y, HALF_OPAQUE);
      } catch {
        fillBox(ctx, box, HALF_BLACK);
      }
    },
  };
}
