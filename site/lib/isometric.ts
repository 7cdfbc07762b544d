/** The isometric projection between world subtiles and screen pixels. One subtile is a diamond of 32 × 16 pixels. */

export interface Point {
  readonly x: number;
  readonly y: number;
}

const HALF_WIDTH = 16;
const HALF_HEIGHT = 8;
/** Offset of the engine's absolute screen space. */
const ORIGIN = 80;

/** The hero's feet are drawn this many pixels from the vertical centre of the view. */
export const UNIT_CENTRE_Y = -8;

export const worldToScreen = (x: number, y: number): Point => ({
  x: (x - y) * HALF_WIDTH - ORIGIN,
  y: (x + y) * HALF_HEIGHT + ORIGIN,
});

/** Converts a distance in pixels to one in subtiles. */
export const screenDeltaToWorld = (dx: number, dy: number): Point => ({
  x: dx / (2 * HALF_WIDTH) + dy / (2 * HALF_HEIGHT),
  y: dy / (2 * HALF_HEIGHT) - dx / (2 * HALF_WIDTH),
});
