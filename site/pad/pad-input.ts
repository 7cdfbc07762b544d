/** The pad as one poll sees it. */
import type { Point } from "../lib/scene.ts";
import { BUTTON, type ButtonStates } from "./buttons.ts";
import { makeRepeater } from "./pad-hold.ts";

export interface PadInput extends ButtonStates {
  readonly now: number;
  /** The sticks after the player's settings; null while centred. */
  readonly left: Point | null;
  readonly right: Point | null;
  /** The buttons that a held Back or LT has taken for its own functions. */
  readonly masked: Set<number>;
  down(button: number): boolean;
  /** The button went down and is not masked. */
  edge(button: number): boolean;
}

const stick = (x = 0, y = 0): Point | null => (x === 0 && y === 0 ? null : [x, y]);

export function padInput(axes: readonly number[], { held, presses }: ButtonStates, now: number): PadInput {
  const masked = new Set<number>();
  return {
    now,
    left: stick(axes[0], axes[1]),
    right: stick(axes[2], axes[3]),
    masked,
    held,
    presses,
    down: (button) => held.has(button),
    edge: (button) => presses.has(button) && !masked.has(button),
  };
}

const DIRECTIONS = [
  { button: BUTTON.DPAD_LEFT, dx: -1, dy: 0 },
  { button: BUTTON.DPAD_RIGHT, dx: 1, dy: 0 },
  { button: BUTTON.DPAD_UP, dx: 0, dy: -1 },
  { button: BUTTON.DPAD_DOWN, dx: 0, dy: 1 },
] as const;

/** Beyond this the left stick acts like the d-pad. */
const HALF_TRAVEL = 0.5;

const isHeld = (input: PadInput, button: number) => input.down(button) && !input.masked.has(button);

export const isDpadHeld = (input: PadInput): boolean => DIRECTIONS.some(({ button }) => isHeld(input, button));

/** Returns a function that gives the directions in which a highlight steps in this poll. Held directions repeat. */
export function makeDirectionSteps() {
  const directions = DIRECTIONS.map((direction) => ({ ...direction, repeat: makeRepeater() }));
  return (input: PadInput, firstRepeatMs?: number) => {
    const [x, y] = input.left ?? [0, 0];
    return directions.filter(({ button, dx, dy, repeat }) =>
      repeat(isHeld(input, button) || x * dx + y * dy > HALF_TRAVEL, input.now, firstRepeatMs),
    );
  };
}
