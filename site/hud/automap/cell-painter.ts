/**
 * Paints the automap's cells. There can be thousands, and some are blended with the world under them, so the part of
 * the canvas that they cover is read back once, painted in memory, and written once.
 */
import { packedColours } from "../../drawing/colour-index.ts";
import type { IndexedFrame } from "../../drawing/frame-canvas.ts";
import type { DatPalette } from "../../formats/palette.ts";
import { PL2_ALPHA, PL2_ALPHA_25, PL2_ALPHA_75 } from "../../formats/pl2.ts";
import { blendTableAt, createBufferBlender, paintFrame, pixelBufferOf } from "../../world/pixel-buffer.ts";
import type { Bounds } from "./view.ts";

/** A frame with its top left corner on the canvas and its `DRAW_MODE`. */
export interface PlacedCell {
  readonly art: IndexedFrame;
  readonly x: number;
  readonly y: number;
  readonly mode: number;
}

export type CellPainter = (ctx: CanvasRenderingContext2D, cells: readonly PlacedCell[], clip: Bounds) => void;

function coveredPart(cells: readonly PlacedCell[], clip: Bounds) {
  let [left, top, right, bottom] = [clip.right + 1, clip.bottom + 1, clip.left, clip.top];
  for (const { art, x, y } of cells) {
    left = Math.min(left, x);
    top = Math.min(top, y);
    right = Math.max(right, x + art.width);
    bottom = Math.max(bottom, y + art.height);
  }
  left = Math.max(left, clip.left);
  top = Math.max(top, clip.top);
  return { left, top, width: Math.min(right, clip.right + 1) - left, height: Math.min(bottom, clip.bottom + 1) - top };
}

export function createCellPainter(palette: DatPalette, pl2: Uint8Array): CellPainter {
  const colours = packedColours(palette);
  const tablesByMode = [PL2_ALPHA_25, PL2_ALPHA, PL2_ALPHA_75].map((offset) => blendTableAt(pl2, offset, "under"));
  const blend = createBufferBlender(colours);

  return (ctx, cells, clip) => {
    const { left, top, width, height } = coveredPart(cells, clip);
    if (width <= 0 || height <= 0) return;
    const image = ctx.getImageData(left, top, width, height);
    const target = pixelBufferOf(image);
    for (const { art, x, y, mode } of cells) {
      const table = tablesByMode[mode];
      if (table) blend(target, art, x - left, y - top, table);
      else paintFrame(target, art, x - left, y - top, colours);
    }
    ctx.putImageData(image, left, top);
  };
}
