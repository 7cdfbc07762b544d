/** Draws a line one pixel wide without smoothing, as a few rectangles. */

export type LineRect = [left: number, top: number, width: number, height: number];

/** The pixels of the line from (0, 0) to (dx, dy), with straight stretches merged. */
export function lineRects(dx: number, dy: number): LineRect[] {
  const steps = Math.max(Math.abs(dx), Math.abs(dy));
  let rect: LineRect = [0, 0, 1, 1];
  const rects = [rect];
  for (let i = 1; i <= steps; i++) {
    const x = Math.floor((dx * i) / steps + 0.5);
    const y = Math.floor((dy * i) / steps + 0.5);
    const [left, top, width, height] = rect;
    if (x === left && y === top + height) {
      rect[3]++;
    } else if (y === top && (x === left + width || x === left - 1)) {
      rect[0] = Math.min(left, x);
      rect[2]++;
    } else {
      rect = [x, y, 1, 1];
      rects.push(rect);
    }
  }
  return rects;
}

const MAX_DX = 4;
const MAX_DY = 10;

/** The shapes of ordinary raindrops, by dy and then by dx from the left. */
const RAIN_LINE_RECTS = Array.from({ length: MAX_DY + 1 }, (_, dy) =>
  Array.from({ length: 2 * MAX_DX + 1 }, (_, column) => lineRects(column - MAX_DX, dy)),
);

/** Fills the line, both ends included, with the context's fill colour. */
export function plotRainLine(ctx: CanvasRenderingContext2D, x0: number, y0: number, x1: number, y1: number): void {
  const rects = RAIN_LINE_RECTS[y1 - y0]?.[x1 - x0 + MAX_DX] ?? lineRects(x1 - x0, y1 - y0);
  for (const rect of rects) ctx.fillRect(x0 + rect[0], y0 + rect[1], rect[2], rect[3]);
}
