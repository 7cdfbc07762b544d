/**
 * Makes a pad that the browser doesn't map read like a standard one. Such pads report the d-pad (a "hat") and the
 * triggers as extra axes, which can only be told apart by the values that they have taken so far.
 */
import { BUTTON, type GamepadReport } from "./buttons.ts";

/** The axes before it are the two sticks. */
const HAT_FIRST_AXIS = 4;
/** An axis from here on is never a digital trigger. */
const TRIGGER_AXES_END = 6;
const HAT_HIT = 0.5;
/** The tolerance of a reading of -1, 0 or 1. */
const EXACT = 0.02;
/** A stick's axis rests near 0 once it has been there so often in a row. A trigger that is pulled only passes. */
const REST_READINGS = 10;

interface AxisHistory {
  /**
   * How often in a row it has been near 0; at `REST_READINGS` the count stays. Before that, it may be a trigger or a
   * wheel's pedal, which rests at -1 or 1.
   */
  readonly nearZero: number;
  readonly moved: boolean;
  /** It has been where no trigger goes. A hat on a single axis points nowhere at 9/7. */
  readonly outside: boolean;
  readonly analog: boolean;
  readonly exact: boolean;
}

/** An axis that is first seen near 0 rests there. */
const UNTOUCHED: AxisHistory = {
  nearZero: REST_READINGS - 1,
  moved: false,
  outside: false,
  analog: false,
  exact: true,
};

/** Only a stick's axis is counted anew: a hat may be pressed again before it has rested for long. */
function countNearZero(before: number, value: number, axis: number): number {
  if (before === REST_READINGS || Math.abs(value) < HAT_HIT) return Math.min(before + 1, REST_READINGS);
  return axis < HAT_FIRST_AXIS ? 0 : before;
}

const withReading = (
  { nearZero, moved, outside, analog, exact }: AxisHistory,
  value: number,
  axis: number,
): AxisHistory => ({
  nearZero: countNearZero(nearZero, value, axis),
  moved: moved || value !== 0,
  outside: outside || value < 0 || value > 1 + EXACT,
  analog: analog || (value > EXACT && value < 1 - EXACT),
  exact: exact && [-1, 0, 1].some((rest) => Math.abs(value - rest) <= EXACT),
});

type AxisKind = "stick" | "hat" | "trigger";

function kindOf({ nearZero, moved, outside, analog, exact }: AxisHistory, axis: number): AxisKind | null {
  if (nearZero < REST_READINGS) return null;
  if (axis < HAT_FIRST_AXIS) return "stick";
  const digital = exact && moved;
  if (digital && (outside || axis >= TRIGGER_AXES_END)) return "hat";
  return !outside && (analog || digital) ? "trigger" : null;
}

/** How far the extra axes push each standard button. */
function pushes([hatX = 0, hatY]: readonly number[], [left = 0, right = 0]: readonly number[]): Map<number, number> {
  const found = new Map<number, number>();
  if (left > HAT_HIT) found.set(BUTTON.LT, Math.min(1, left));
  if (right > HAT_HIT) found.set(BUTTON.RT, Math.min(1, right));
  if (hatY === undefined) return found;
  if (Math.abs(hatX) > HAT_HIT) found.set(hatX < 0 ? BUTTON.DPAD_LEFT : BUTTON.DPAD_RIGHT, 1);
  if (Math.abs(hatY) > HAT_HIT) found.set(hatY < 0 ? BUTTON.DPAD_UP : BUTTON.DPAD_DOWN, 1);
  return found;
}

export function createReportReader() {
  let padIndex: number | null = null;
  let histories: AxisHistory[] = [];

  function reset(): void {
    padIndex = null;
    histories = [];
  }

  function read(pad: GamepadReport | null): GamepadReport | null {
    if (!pad) reset();
    if (!pad || pad.mapping === "standard") return pad;
    if (pad.index !== padIndex) reset();
    padIndex = pad.index;

    const readings = pad.axes.map((value) => Number(value) || 0);
    histories = readings.map((value, i) => withReading(histories[i] ?? UNTOUCHED, value, i));
    const kinds = histories.map(kindOf);
    const readingsOf = (kind: AxisKind) => readings.filter((_, i) => kinds[i] === kind);
    const pushed = pushes(readingsOf("hat"), readingsOf("trigger"));
    const buttons = pad.buttons.map(({ pressed, value }, button) => ({
      pressed: Boolean(pressed) || pushed.has(button),
      value: Math.max(Number(value) || 0, pushed.get(button) ?? 0),
    }));
    const axes = readings.map((value, i) => (kinds[i] === "stick" ? value : 0));
    // A browser's pad keeps its fields on the prototype, so it can't be spread.
    const { id, index, mapping, connected = true, timestamp = 0 } = pad;
    return { id, index, mapping, connected, timestamp, axes, buttons };
  }

  return { reset, read };
}
