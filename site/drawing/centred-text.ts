/** Draws lines of text in the game's font outside the game's own screens. */

import { orNull } from "../lib/errors.ts";
import type { BitmapFont } from "./bitmap-font.ts";

type Font = BitmapFont | null | undefined;

export function drawCentredBitmap(
  context: CanvasRenderingContext2D,
  font: Font,
  text: string,
  cx: number,
  top: number,
): boolean {
  if (!font) return false;
  font.draw(context, text, Math.trunc(cx - font.measure(text) / 2), top);
  return true;
}

/** The page doesn't call it. */
export function drawLeftBitmap(
  context: CanvasRenderingContext2D,
  font: Font,
  text: string,
  x: number,
  top: number,
): boolean {
  if (!font) return false;
  font.draw(context, text, Math.trunc(x), Math.trunc(top));
  return true;
}

/** One message in the middle of a surface. */
export const drawCentredMessage = (
  context: CanvasRenderingContext2D,
  font: Font,
  text: string,
  w: number,
  h: number,
): boolean => drawCentredBitmap(context, font, text, w / 2, h / 2 - 8);

export function drawCentredLines(
  context: CanvasRenderingContext2D,
  font: Font,
  lines: readonly string[],
  cx: number,
  top: number,
  step = 16,
): boolean {
  lines.forEach((line, i) => drawCentredBitmap(context, font, line, cx, top + i * step));
  return Boolean(font);
}

/** Returns the font, loading it if needed. A font that can't be read yet is absent, not an error. */
export function ensureFont(current: Font, make: () => Font): BitmapFont | null {
  if (current) return current;
  return orNull(() => make() ?? null);
}
