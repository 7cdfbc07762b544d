/** Canvases made of decoded frames: single ones, and full-screen backgrounds that are stored in tiles. */

import type { Dc6Frame, Dc6Sprite } from "../formats/dc6.ts";
import { type DatPalette, dc6FrameToRgba, type IndexedPixels } from "../formats/palette.ts";
import { onFirstUse } from "../lib/memo.ts";
import { SCENE } from "../lib/scene.ts";

/** Where new canvases come from: the page's document, or what a test has in its place. */
export interface CanvasSource {
  createElement(tag: "canvas"): HTMLCanvasElement;
}

/** What a frame is drawn on, and the canvas's size. */
export interface DrawTarget {
  readonly ctx: CanvasRenderingContext2D;
  readonly w: number;
  readonly h: number;
}

export interface IndexedFrame extends IndexedPixels {
  readonly width: number;
  readonly height: number;
}

export interface TilePlacement {
  /** Frame index. */
  readonly i: number;
  readonly frame: Dc6Frame;
  readonly left: number;
  readonly top: number;
}

export interface TiledBackground {
  readonly canvas: HTMLCanvasElement;
  readonly width: number;
  readonly height: number;
  readonly rows: number;
  readonly columns: number;
  readonly dc6: Dc6Sprite;
  readonly placements: readonly TilePlacement[];
}

const TILE = 256;

/** Settings for a canvas whose pixels are read back, which the browser then keeps in main memory. */
export const READ_BACK = { willReadFrequently: true } as const;

/** An empty canvas and its 2D context. */
export function createCanvas(
  source: CanvasSource,
  width: number,
  height: number,
  settings?: CanvasRenderingContext2DSettings,
) {
  const canvas = source.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  return { canvas, context: canvas.getContext("2d", settings) as CanvasRenderingContext2D };
}

/** A canvas of the frame's size that holds the frame; a frame without pixels gives a clear pixel. */
export function frameCanvas(
  frame: IndexedFrame,
  palette: DatPalette,
  documentObject: CanvasSource = document,
): HTMLCanvasElement {
  const { width, height } = frame;
  if (width === 0 || height === 0) return createCanvas(documentObject, 1, 1).canvas;
  const { canvas, context } = createCanvas(documentObject, width, height);
  const image = context.createImageData(width, height);
  image.data.set(dc6FrameToRgba(frame, palette));
  context.putImageData(image, 0, 0);
  return canvas;
}

/** What is only drawn, and never painted on again. As a bitmap it takes less than half of a canvas's memory. */
export type Picture = ImageBitmap | HTMLCanvasElement;

/** For caches that count bytes. */
export const pictureBytes = ({ width, height }: Picture): number => width * height * 4;

const easel = onFirstUse(() => new OffscreenCanvas(1, 1));

/**
 * Makes a picture of the pixels that `paint` sets; one without a size gets a clear pixel. In Node, where tests run, it
 * is a canvas.
 */
export function paintPicture(
  width: number,
  height: number,
  paint: (image: ImageData) => void,
  documentObject: CanvasSource,
): Picture {
  const canvas = globalThis.OffscreenCanvas ? easel() : documentObject.createElement("canvas");
  Object.assign(canvas, { width: width || 1, height: height || 1 });
  const context = canvas.getContext("2d", READ_BACK) as CanvasRenderingContext2D;
  const image = context.createImageData(canvas.width, canvas.height);
  paint(image);
  context.putImageData(image, 0, 0);
  return "transferToImageBitmap" in canvas ? canvas.transferToImageBitmap() : canvas;
}

export const framePicture = (frame: IndexedFrame, palette: DatPalette, documentObject: CanvasSource): Picture =>
  paintPicture(frame.width, frame.height, ({ data }) => data.set(dc6FrameToRgba(frame, palette)), documentObject);

/** Where the tiles of a background land: each row's bottom on a multiple of 256, the last row's on the screen's. */
export function tiledPlacements(
  dc6: Dc6Sprite,
  columns: number,
  screenHeight: number = SCENE.height,
): { readonly rows: number; readonly placements: readonly TilePlacement[] } {
  const rows = Math.ceil(dc6.frames.length / columns);
  const placements = dc6.frames.map((frame, i) => {
    const row = Math.floor(i / columns);
    const anchor = row === rows - 1 ? screenHeight - 1 : TILE * (row + 1);
    const left = TILE * (i % columns) + frame.offsetX;
    return { i, frame, left, top: anchor + frame.offsetY - frame.height + 1 };
  });
  return { rows, placements };
}

export function composeTiled(
  dc6: Dc6Sprite,
  palette: DatPalette,
  columns: number,
  documentObject: CanvasSource = document,
): TiledBackground {
  const { rows, placements } = tiledPlacements(dc6, columns);
  const { canvas, context } = createCanvas(documentObject, SCENE.width, SCENE.height);
  for (const { frame, left, top } of placements) {
    context.drawImage(frameCanvas(frame, palette, documentObject), left, top);
  }
  return { canvas, ...SCENE, rows, columns, dc6, placements };
}
