/** What stands in the world where a picture is missing or damaged. */
import { orNull } from "../../lib/errors.ts";
import type { Point } from "../../lib/scene.ts";

/** Returns a renderer's record, or null when it drew nothing. Damaged art costs its own picture, never the frame. */
export function tryDraw<Result>(draw: () => Result | undefined): Result | null {
  return orNull(() => draw() ?? null);
}

const DOTS = {
  hero: { radius: 7, colour: "#d9b85c" },
  hostile: { radius: 5, colour: "#b33b2e" },
  neutral: { radius: 5, colour: "#958968" },
} as const;

/** Marks a unit that there is no art for. */
export function drawDot(ctx: CanvasRenderingContext2D, [x, y]: Point, unit: keyof typeof DOTS): void {
  const { radius, colour } = DOTS[unit];
  ctx.fillStyle = colour;
  ctx.beginPath();
  ctx.arc(x, y, radius, 0, 2 * Math.PI);
  ctx.fill();
}
