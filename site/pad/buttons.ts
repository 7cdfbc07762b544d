/** The buttons of the standard gamepad mapping, and which of them went down since the last poll. */

export const BUTTON = Object.freeze({
  A: 0,
  B: 1,
  X: 2,
  Y: 3,
  LB: 4,
  RB: 5,
  LT: 6,
  RT: 7,
  BACK: 8,
  START: 9,
  L3: 10,
  R3: 11,
  DPAD_UP: 12,
  DPAD_DOWN: 13,
  DPAD_LEFT: 14,
  DPAD_RIGHT: 15,
});

export interface PadButton {
  readonly pressed: boolean;
  /** From 0 to 1. */
  readonly value: number;
}

/** One gamepad's state. The browser's `Gamepad` is one. */
export interface GamepadReport {
  readonly id: string;
  readonly index: number;
  /** "standard", or empty for a pad that the browser doesn't know. */
  readonly mapping: string;
  readonly connected?: boolean;
  readonly timestamp?: number;
  /** From -1 to 1; left and up are negative. */
  readonly axes: readonly number[];
  readonly buttons: readonly PadButton[];
}

/** Returns a function that takes each poll's buttons and returns those that have just gone down. */
export function makePressDetector(): (buttons: readonly Pick<PadButton, "pressed">[]) => Set<number> {
  let before: readonly boolean[] = [];
  return (buttons) => {
    const now = buttons.map((button) => button.pressed);
    const presses = new Set(now.flatMap((down, button) => (down && !before[button] ? [button] : [])));
    before = now;
    return presses;
  };
}
