/** The two clocks of the page: 60 updates a second, and 25 game ticks taken out of the time they cover. */
import { TICK_MS } from "./game-tick.ts";

export const STEP = 1000 / 60;
export const GAME_STEP = TICK_MS;
/** A longer stall is dropped, not replayed. */
export const MAX_CATCHUP_UPDATES = 15;
/** A visible page whose last animation frame is this old gets none from the browser. */
const RAF_STARVED_MS = 200;

export function createGameClock() {
  let owed = 0;
  let phase = 0;
  const take = (length: number, from: number) => Math.floor(from / length + 1e-9);
  return {
    /** Whole updates owed by this many more milliseconds. */
    updatesFor(elapsed: number): number {
      owed = Math.min(owed + elapsed, MAX_CATCHUP_UPDATES * STEP);
      const updates = take(STEP, owed);
      owed = Math.max(0, owed - updates * STEP);
      return updates;
    },
    /** Whole game ticks owed by one more update. */
    ticksForUpdate(): number {
      phase += STEP;
      const ticks = take(GAME_STEP, phase);
      phase = Math.max(0, phase - ticks * GAME_STEP);
      return ticks;
    },
    /** Starts the tick phase anew; what is owed in updates stays. */
    reset(): void {
      phase = 0;
    },
  };
}

export const rafStarved = (now: number, rafAt: number, visible: boolean): boolean =>
  visible && now - rafAt >= RAF_STARVED_MS;
