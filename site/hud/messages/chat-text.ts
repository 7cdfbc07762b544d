/** What the message log, the chat bar, the speech bubbles and the Help screen share for drawing text over the game. */
import { drawInFrame, hudOrigin } from "../../panel-basics/hud-origin.ts";

export const CHAT_FONT = "fontingamechat";
export const DIM_ALPHA = 0.5;

/** The right and bottom edges lie outside it. */
export type Edges = readonly [left: number, top: number, right: number, bottom: number];

/** Draws in the centred 800 × 600 frame. */
export function drawTextSheet<T>(ctx: CanvasRenderingContext2D, width: number, height: number, draw: () => T): T {
  return drawInFrame(ctx, hudOrigin(width, height), draw);
}

/** Darkens what is drawn there by half. */
export function dimBox(ctx: CanvasRenderingContext2D, [left, top, right, bottom]: Edges): void {
  ctx.save();
  ctx.fillStyle = `rgba(0, 0, 0, ${DIM_ALPHA})`;
  ctx.fillRect(left, top, right - left, bottom - top);
  ctx.restore();
}
