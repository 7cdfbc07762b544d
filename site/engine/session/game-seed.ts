/** The map seed of a new game, derived from the clocks in wrapping 32-bit arithmetic. */

export interface ClockInputs {
  /** Monotonic clock in microseconds. */
  readonly qpcLow: number;
  /** Seconds since 1970. */
  readonly timeSec: number;
  /** Monotonic clock in milliseconds. */
  readonly tickMs: number;
}

const MIX = Object.freeze({ factor: 0x2f490a95, offset: 0x2e330917, mask: 0x7fffffff });
const ROLL = Object.freeze({ factor: 0x6ac690c5, highWord: 666 });

export function clockInputs(): ClockInputs {
  const now = performance.now();
  return { qpcLow: (now * 1000) >>> 0, timeSec: (Date.now() / 1000) >>> 0, tickMs: now >>> 0 };
}

export const seedGetRandomValue = (n: number, timeSec: number, tickMs: number): number =>
  (Math.imul(MIX.factor, timeSec + n + tickMs) - MIX.offset) & MIX.mask;

export function gameInitSeed({ qpcLow, timeSec, tickMs }: ClockInputs): number {
  const low = seedGetRandomValue(qpcLow, timeSec, tickMs);
  const roll = (Math.imul(ROLL.factor, low) + ROLL.highWord) >>> 0;
  return seedGetRandomValue(roll, timeSec, tickMs);
}
