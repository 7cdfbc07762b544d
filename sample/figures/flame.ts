/** Flames as solid pictures: what is too cool to shine is clear. */
import { fireColour, heat } from "../art/fire.ts";
import { overlay, type Painting, paintColours, painting } from "../art/painting.ts";
import type { Photograph } from "../art/photograph.ts";

export interface Flame {
  /** The middle of its foot, in pixels from the anchor. */
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/**
 * `width` is half the span: the painting is twice as wide and a quarter taller than `height`, so
 * licks can rise past the nominal tip.
 */
function flamePainting({ width, height }: Flame, turn: number, seed: number): Painting {
  const result = painting(width * 2, Math.ceil(height * 1.25));
  paintColours(result, (column, row) => {
    // Sampled at pixel centres and counted from the bottom row: with a height of 40 there are 50
    // rows, and row 49 gives 0.0125.
    const up = (result.height - row - 0.5) / height;
    // Reaches 1 at the flame's edge, which narrows from 0.62 of `width` at the foot to 0.32 where
    // `up` is 1.
    const side = Math.abs(column + 0.5 - width) / (width * (0.62 - 0.3 * up));
    const foot = Math.min(1, up * 7 + 0.35);
    const body = (1.02 - 0.62 * up) * (1 - side * side * 0.8) * foot;
    const warmth = heat((column / width) * 1.7, (row / height) * 2.2, turn, body, seed);
    // Cells left undefined stay clear, so what lies beneath shows through.
    if (warmth < 0.16) return undefined;
    return fireColour(0.2 + warmth * 0.85);
  });
  return result;
}

/** Lays a flame over a picture of what it burns on. */
export function burn({ painting: under, left, top }: Photograph, flame: Flame, turn: number, seed = 1): Photograph {
  const fire = flamePainting(flame, turn, seed);
  const place = { left: Math.round(flame.x - flame.width), top: Math.round(flame.y) - fire.height };
  // The result covers both pictures, so a flame that sticks out is not cut off.
  const box = { left: Math.min(left, place.left), top: Math.min(top, place.top) };
  const right = Math.max(left + under.width, place.left + fire.width);
  const bottom = Math.max(top + under.height, place.top + fire.height);
  const result = painting(right - box.left, bottom - box.top);
  overlay(result, under, left - box.left, top - box.top);
  overlay(result, fire, place.left - box.left, place.top - box.top);
  return { painting: result, ...box };
}
