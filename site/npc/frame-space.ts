/** Converts between the canvas and the centred 800 × 600 frame that the shop and the hire window are laid out in. */
import { hudOrigin } from "../hud/hud-origin.ts";
import type { Box, Point } from "../lib/scene.ts";

export interface Size {
  readonly width: number;
  readonly height: number;
}

export function toFrame([x, y]: Point, canvas: Size): Point {
  const origin = hudOrigin(canvas.width, canvas.height);
  return [(x - origin.x) / origin.scale, (y - origin.y) / origin.scale];
}

/** The box in whole canvas pixels. */
export function toCanvasBox(box: Box, canvas: Size): Box {
  const { x, y, scale } = hudOrigin(canvas.width, canvas.height);
  const [width, height] = [Math.round(box.width * scale), Math.round(box.height * scale)];
  return { x: Math.round(x + box.x * scale), y: Math.round(y + box.y * scale), width, height };
}

export function drawInFrame(ctx: CanvasRenderingContext2D, draw: () => void): void {
  const { x, y, scale } = hudOrigin(ctx.canvas.width, ctx.canvas.height);
  ctx.save();
  try {
    ctx.transform(scale, 0, 0, scale, Math.round(x), Math.round(y));
    ctx.imageSmoothingEnabled = scale < 1;
    draw();
  } finally {
    ctx.restore();
  }
}
