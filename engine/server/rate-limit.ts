/** Limits how often something may happen: some times at once, and then in a steady pace. */
import { TICK_MS } from "../../site/lib/game-tick.ts";

export interface Pace {
  readonly atOnce: number;
  readonly everyMs: number;
}

/** Faster than anybody types, also with prepared lines. A program that talks would bury what all others do. */
export const CHAT_PACE: Pace = Object.freeze({ atOnce: 20, everyMs: 400 });

/**
 * What a player may send to his game. When his line has stalled, ten seconds of it come at once, most of them the orders
 * to walk that a held button repeats at each tick.
 */
export const PACKET_PACE: Pace = Object.freeze({ atOnce: 400, everyMs: TICK_MS / 24 });

/** Takes the time in milliseconds, and returns whether it may happen now; if so, that counts. */
export type RateLimit = (now: number) => boolean;

export function createRateLimit({ atOnce, everyMs }: Pace): RateLimit {
  /** When the steady pace would have reached all that has happened. */
  let paidAt = Number.NEGATIVE_INFINITY;
  return (now) => {
    const start = Math.max(paidAt, now);
    if (start - now > (atOnce - 1) * everyMs) return false;
    paidAt = start + everyMs;
    return true;
  };
}
