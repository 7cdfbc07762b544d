/** The length of the game's tick, in which engine, server, sounds and data tables all count time. */

export const TICKS_PER_SECOND = 25;
export const TICK_MS = 1000 / TICKS_PER_SECOND;
