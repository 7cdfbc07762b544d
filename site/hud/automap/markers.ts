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

export interface MarkerName {
  readonly text: string;
  readonly centre: Xy;
  readonly font: BitmapFont;
}

/** Draws each name over its marker, or above the names that it would lie on. */
export function drawNames(ctx: CanvasRenderingContext2D, names: readonly MarkerName[]): void {
  const placed: { readonly left: number; readonly right: number; readonly bottom: number }[] = [];
  for (const { text, centre, font } of names.toSorted((a, b) => b.centre.y - a.centre.y)) {
    const width = font.measure(text);
    const left = centre.x - Math.trunc(width / 2);
    const right = left + width;
    let bottom = centre.y - NAME_LIFT;
    const covered = () =>
      placed.find((name) => left < name.right && name.left < right && Math.abs(bottom - name.bottom) < font.lineHeight);
    for (let name = covered(); name; name = covered()) bottom = name.bottom - font.lineHeight;
    placed.push({ left, right, bottom });
    font.drawAnchored(ctx, text, left, bottom);
  }
}
