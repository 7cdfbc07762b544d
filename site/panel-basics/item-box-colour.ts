/** Paints item boxes: each colour is blended into what lies under it by a table of the act's palette. */
import { createColourIndex, nearestColour, packedColours } from "../drawing/colour-index.ts";
import type { DatPalette } from "../formats/palette.ts";
import { PL2_ALPHA_75 } from "../formats/pl2.ts";
import type { Rect } from "./grid-cell.ts";

export type BoxColour = "red" | "green" | "blue" | "yellow" | "brown";

export interface ItemBox extends Rect {
  readonly colour: BoxColour;
}

const BOX_RGB: Readonly<Record<BoxColour, readonly [number, number, number]>> = {
  red: [128, 0, 0],
  green: [0, 128, 0],
  blue: [0, 0, 128],
  yellow: [128, 128, 0],
  brown: [128, 64, 64],
};

const RGB = 0xffffff;

export interface BoxTables {
  /** Returns the function that tints a pixel. One that is no palette colour stays as it is, unless `nearest` is set. */
  tint(colour: BoxColour, nearest: boolean): (pixel: number) => number;
}

export function boxTables(palette: DatPalette, pl2: Uint8Array): BoxTables {
  const colours = packedColours(palette);
  const indexOf = createColourIndex(colours);
  return {
    tint(colour, nearest) {
      const [red, green, blue] = BOX_RGB[colour];
      const column = PL2_ALPHA_75 + nearestColour(colours, red | (green << 8) | (blue << 16));
      return (pixel) => {
        const under = indexOf(pixel);
        if (!nearest && (colours[under]! ^ pixel) & RGB) return pixel;
        return (pixel & ~RGB) | (colours[pl2[column + under * 256]!]! & RGB);
      };
    },
  };
}

/** Paints boxes given in the context's coordinates, with a single read-back for all of them. */
export function paintBoxes(ctx: CanvasRenderingContext2D, tables: BoxTables, boxes: readonly ItemBox[]): void {
  if (boxes.length === 0) return;
  const { a: scaleX, d: scaleY, e: shiftX, f: shiftY } = ctx.getTransform();
  // A shrunken panel is smoothed, which leaves few of its pixels exact palette colours.
  const isSmoothed = scaleX < 1;
  const areas = boxes.map(({ left, top, width, height, colour }) => ({
    x0: Math.round(shiftX + left * scaleX),
    y0: Math.round(shiftY + top * scaleY),
    x1: Math.round(shiftX + (left + width) * scaleX),
    y1: Math.round(shiftY + (top + height) * scaleY),
    tint: tables.tint(colour, isSmoothed),
  }));
  const left = Math.min(...areas.map(({ x0 }) => x0));
  const top = Math.min(...areas.map(({ y0 }) => y0));
  const width = Math.max(...areas.map(({ x1 }) => x1)) - left;
  const height = Math.max(...areas.map(({ y1 }) => y1)) - top;
  if (width <= 0 || height <= 0) return;

  const image = ctx.getImageData(left, top, width, height);
  const pixels = new Uint32Array(image.data.buffer, image.data.byteOffset, width * height);
  for (const { x0, y0, x1, y1, tint } of areas) {
    for (let y = y0; y < y1; y++) {
      const row = (y - top) * width - left;
      for (let x = x0; x < x1; x++) pixels[row + x] = tint(pixels[row + x]!);
    }
  }
  ctx.putImageData(image, left, top);
}
