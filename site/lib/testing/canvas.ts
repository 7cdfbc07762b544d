/** Real canvases for tests that run without a browser. */

import { createCanvas } from "@napi-rs/canvas";

export const testCanvas = (width = 1, height = 1): HTMLCanvasElement =>
  createCanvas(width, height) as unknown as HTMLCanvasElement;

/** Stands in for the page's document where code only asks it for canvases. */
export const canvasDocument = { createElement: (_tag: "canvas") => testCanvas() };

export const contextOf = (canvas: HTMLCanvasElement): CanvasRenderingContext2D =>
  canvas.getContext("2d") as CanvasRenderingContext2D;

/** Red, green, blue and alpha of one pixel. */
export const pixelAt = (canvas: HTMLCanvasElement, x: number, y: number): number[] => [
  ...contextOf(canvas).getImageData(x, y, 1, 1).data,
];
