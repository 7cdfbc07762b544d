/** The clock of a portrait's idle animation. */
import { frontEndTicks } from "../front-end-clock.ts";

/** An animation's speed is in 1/256 frames a draw. */
const SPEED_UNIT = 256;

/** How many front-end draws, 25 a second, fall between two of the page's updates. */
export const drawsSince = (tick: number, start: number): number => frontEndTicks(Math.max(0, tick - start));

/** The frame shown after so many draws. The last frame closes the loop and is never shown. */
export function tnFrame(draws: number, speed: number, count: number): number {
  if (count <= 1 || speed <= 0) return 0;
  const period = Math.ceil(((count - 1) * SPEED_UNIT) / speed);
  return Math.floor(((draws % period) * speed) / SPEED_UNIT);
}
