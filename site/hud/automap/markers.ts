/** The crosses and names that mark units on the automap. */
import type { BitmapFont } from "../../drawing/bitmap-font.ts";
import { cssColour } from "../../drawing/colour-index.ts";
import type { DatPalette } from "../../formats/palette.ts";
import type { Xy } from "../../lib/scene.ts";

/** Palette indices. */
export const CROSS_COLOUR = Object.freeze({ hero: 151, npc: 32 });
const NAME_LIFT = 10;

// biome-ignore format: a closed outline around the centre
const CROSS_OUTLINE: readonly (readonly [number, number])[] = [
  [0, -2], [4, -4], [8, -2], [4, 0], [8, 2], [4, 4], [0, 2], [-4, 4], [-8, 2], [-4, 0], [-8, -2], [-4, -4], [0, -2],
];

/** Bresenham's line, with both ends. */
function linePixels([x0, y0]: readonly [number, number], [x1, y1]: readonly [number, number]): Xy[] {
  const [dx, dy] = [Math.abs(x1 - x0), -Math.abs(y1 - y0)];
  const pixels = [{ x: x0, y: y0 }];
  for (let x = x0, y = y0, error = dx + dy; x !== x1 || y !== y1; pixels.push({ x, y })) {
    const doubled = 2 * error;
    if (doubled >= dy) [x, error] = [x + Math.sign(x1 - x0), error + dy];
    if (doubled <= dx) [y, error] = [y + Math.sign(y1 - y0), error + dx];
  }
  return pixels;
}

const CROSS_PIXELS = CROSS_OUTLINE.slice(1).flatMap((end, i) => linePixels(CROSS_OUTLINE[i]!, end));

/** The centre of the marker for a point of the map on the canvas. */
export const markerPoint = ({ x, y }: Xy): Xy => ({ x: Math.round(x) + 8, y: Math.round(y) - 7 });

export function drawCross(ctx: CanvasRenderingContext2D, centre: Xy, palette: DatPalette, colour: number): void {
  ctx.save();
  ctx.fillStyle = cssColour(palette, colour);
  ctx.beginPath();
  for (const { x, y } of CROSS_PIXELS) ctx.rect(centre.x + x, centre.y + y, 1, 1);
  ctx.fill();
  ctx.restore();
}

export function drawName(ctx: CanvasRenderingContext2D, centre: Xy, font: BitmapFont, name: string): void {
  font.drawAnchored(ctx, name, centre.x - Math.trunc(font.measure(name) / 2), centre.y - NAME_LIFT);
}
