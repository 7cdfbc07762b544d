/** Fire: rising noise that repeats after one turn, and the colours of its heat. */
import { clamped } from "./easing.ts";
import { noise } from "./noise.ts";
import { type Rgb, tone } from "./palette.ts";

/**
 * How hot a place of a flame is. `x` counts across and `y` down, in tongues of flame; `turn` runs from 0
 * to 1 and ends where it began. `body` says how much fuel the place has: 1 burns white, 0 leaves a spark at most.
 */
export function heat(x: number, y: number, turn: number, body: number, seed: number): number {
  const sway = noise(x * 0.7, y * 0.5 + turn * PERIOD, seed + 7, PERIOD) - 0.5;
  const large = noise(x + sway, y + turn * PERIOD, seed, PERIOD);
  const small = noise(x * 2 + sway * 3, y * 2 + turn * PERIOD * 4, seed + 1, PERIOD * 2);
  const tongues = large * 0.65 + small * 0.35;
  return clamped(body * 1.55 - (1 - tongues) * 0.95);
}

/** Cells after which the noise repeats: it rises by as many in one turn. */
const PERIOD = 4;

/** The light of a heat from 0 to 1: black, deep red, orange, pale yellow. */
export function fireColour(warmth: number): Rgb {
  const [red, green, blue] = tone("ember", warmth);
  const fade = Math.min(1, warmth * 6);
  return [red * fade, green * fade, blue * fade];
}
