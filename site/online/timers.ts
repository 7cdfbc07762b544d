/** The timer functions that a test can replace. */

export type Timer = ReturnType<typeof setTimeout>;

export interface Timers {
  readonly setTimer?: (callback: () => void, ms: number) => Timer;
  readonly clearTimer?: (timer: Timer | undefined) => void;
}
