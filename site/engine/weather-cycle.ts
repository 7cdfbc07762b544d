/** How hard it rains: rain rises, holds, falls and stays away for random lengths of game time. */

/** Returns a function that gives the next random whole number below its argument. */
export function createWeatherRandom(seed: number): (below: number) => number {
  let state = seed >>> 0;
  return (below) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return below > 0 ? (state >>> 8) % below : 0;
  };
}

export interface WeatherState {
  /** 0 dry, 1 rising, 2 full, 3 falling. */
  phase: number;
  /** The length of the phase and what is left of it, in game ticks. */
  total: number;
  remaining: number;
  /** The peak intensity of this rain. */
  target: number;
}

const RISING = 1;
const FULL = 2;
const FALLING = 3;
const PHASE_TICKS = [
  { base: 7500, span: 7500 },
  { base: 250, span: 250 },
  { base: 3000, span: 3000 },
  { base: 125, span: 50 },
] as const;
const LIGHTEST_RAIN = 32;
const HEAVIEST_RAIN = 255;

/** A new cycle begins in the heaviest rain. */
export function createWeatherCycle(seed = 0x1f2e3d4c) {
  const random = createWeatherRandom(seed);
  const state: WeatherState = { phase: FULL, total: 0, remaining: 0, target: HEAVIEST_RAIN };

  function beginPhase(phase: number): void {
    state.phase = phase;
    if (phase === RISING) state.target = LIGHTEST_RAIN + random(HEAVIEST_RAIN + 1 - LIGHTEST_RAIN);
    const { base, span } = PHASE_TICKS[phase]!;
    state.total = base + random(span);
    state.remaining = state.total;
  }

  beginPhase(FULL);
  return {
    state,
    /** 0 to 255. */
    get intensity() {
      const { phase, total, remaining, target } = state;
      if (phase === RISING) return Math.floor((target * (total - remaining)) / total);
      if (phase === FALLING) return Math.floor((target * remaining) / total);
      return phase === FULL ? target : 0;
    },
    tick(n = 1): void {
      for (let i = 0; i < n; i++) if (--state.remaining <= 0) beginPhase((state.phase + 1) % PHASE_TICKS.length);
    },
    /** Puts the cycle into a known state, for automation. */
    set(phase: number, total: number, remaining: number, target: number): void {
      Object.assign(state, { phase, total, remaining, target });
    },
  };
}
