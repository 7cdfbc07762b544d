/** Day and night: how far the day has come, and how bright it is then. */
import { TICKS_PER_SECOND } from "../../site/lib/game-tick.ts";

/** The four periods, as the game's ambience knows them. */
const PERIOD = Object.freeze({ day: 0, dusk: 1, night: 2, dawn: 3 });

const DAY_TICKS = TICKS_PER_SECOND * 60 * 24;

/** Start of each period as a fraction of the day, and the light level then. */
const PERIODS = [
  { from: 0, period: PERIOD.day, light: 230 },
  { from: 0.5, period: PERIOD.dusk, light: 230 },
  { from: 0.6, period: PERIOD.night, light: 110 },
  { from: 0.9, period: PERIOD.dawn, light: 110 },
  { from: 1, period: PERIOD.day, light: 230 },
] as const;

const timeOfDay = (tick: number) => (tick % DAY_TICKS) / DAY_TICKS;
const indexAt = (time: number) => PERIODS.findLastIndex(({ from }) => from <= time);

export const periodOfDay = (tick: number): number => PERIODS[indexAt(timeOfDay(tick))]?.period ?? PERIOD.day;

/** 0 to 255, under the open sky. */
export function daylight(tick: number): number {
  const time = timeOfDay(tick);
  const now = PERIODS[indexAt(time)];
  const next = PERIODS[indexAt(time) + 1];
  if (!now || !next) return 0;
  return Math.round(now.light + ((next.light - now.light) * (time - now.from)) / (next.from - now.from));
}
