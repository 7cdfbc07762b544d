/** The front end animates at the game's 25 ticks a second, while the page updates it 60 times a second. */
import { TICKS_PER_SECOND } from "../lib/game-tick.ts";

const UPDATES_PER_SECOND = 60;

/** Whole front-end ticks in this many updates. */
export const frontEndTicks = (updates: number): number => Math.floor((updates * TICKS_PER_SECOND) / UPDATES_PER_SECOND);

/** Whether a tick begins with this update. */
export const startsTick = (updates: number): boolean => frontEndTicks(updates) > frontEndTicks(updates - 1);
