/** The buttons of the standard gamepad mapping, and which of them are down or have just gone down. */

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

/** A trigger goes down at the first value and stays down above the second. */
const TRIGGER_PRESS = 0.5;
const TRIGGER_RELEASE = 0.3;

function isTriggerDown({ pressed, value }: PadButton, wasDown: boolean): boolean {
  const travel = value > 0 ? value : Number(pressed);
  return wasDown ? travel > TRIGGER_RELEASE : travel >= TRIGGER_PRESS;
}

const BUTTON_COUNT = Object.keys(BUTTON).length;

/**
 * `before` are the buttons that were down when the pad was last read. Those beyond the standard ones are left out: a
 * joystick has switches there that stay on.
 */
export function heldButtons(buttons: readonly PadButton[], before: ReadonlySet<number> = new Set()): Set<number> {
  const isDown = (button: PadButton, i: number) =>
    i === BUTTON.LT || i === BUTTON.RT ? isTriggerDown(button, before.has(i)) : button.pressed;
  return new Set(buttons.slice(0, BUTTON_COUNT).flatMap((button, i) => (isDown(button, i) ? [i] : [])));
}

export interface ButtonStates {
  readonly held: ReadonlySet<number>;
  /** The buttons that went down since the last poll. Who acts on one before the others deletes it. */
  readonly presses: Set<number>;
}

/** Returns a function that takes each poll's buttons. A pad has one, so that a press is seen once. */
export function makeButtonReader(): (buttons: readonly PadButton[]) => ButtonStates {
  let before: ReadonlySet<number> = new Set();
  return (buttons) => {
    const held = heldButtons(buttons, before);
    const presses = new Set([...held].filter((button) => !before.has(button)));
    before = held;
    return { held, presses };
  };
}
