/** What the world pass queues for each thing that stands in the world. */

import { orNull } from "../../lib/errors.ts";
import type { Point } from "../../lib/scene.ts";
import type { OrderedSprite } from "../../world/sprites/unit-draw-order.ts";
import type { WorldSprite } from "../../world/terrain/draw-order.ts";

/** Ranked by the engine's room lists, then drawn by the terrain pass among the walls. */
export type FrameSprite = WorldSprite & OrderedSprite;

/** Returns a renderer's record, or null when it drew nothing. Damaged art costs its own picture, never the frame. */
export function tryDraw<Result>(draw: () => Result | undefined): Result | null {
  return orNull(() => draw() ?? null);
}

/** Marks a unit that there is no art for. */
export function drawDot(
  ctx: CanvasRenderingContext2D,
  [x, y]: Point,
  { radius, colour }: { readonly radius: number; readonly colour: string },
): void {
  ctx.fillStyle = colour;
  ctx.beginPath();
  ctx.arc(x, y, radius, 0, 2 * Math.PI);
  ctx.fill();
}
