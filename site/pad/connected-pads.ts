/** Chooses which of the connected gamepads is read. */
import { type GamepadReport, heldButtons } from "./buttons.ts";

/** A smaller device is no game controller. */
const MIN_AXES = 4;
const MIN_BUTTONS = 12;

const isUsable = (pad: GamepadReport | null): pad is GamepadReport =>
  !!pad && pad.connected !== false && pad.axes.length >= MIN_AXES && pad.buttons.length >= MIN_BUTTONS;

const isPressed = ({ buttons }: GamepadReport): boolean => heldButtons(buttons).size > 0;

/**
 * A standard pad goes before an unmapped one. The pad in use stays in use; else one with a button down is taken, or the
 * last active one. A browser shows all pads at the first press of one, and an untouched stick may report all the time.
 */
export function pickPad(pads: readonly (GamepadReport | null)[], current = -1): GamepadReport | null {
  const usable = pads.filter(isUsable);
  const mapping = usable.some((pad) => pad.mapping === "standard") ? "standard" : "";
  const candidates = usable.filter((pad) => pad.mapping === mapping);
  const inUse = candidates.find(({ index }) => index === current);
  return (
    inUse ?? candidates.find(isPressed) ?? candidates.sort((a, b) => (b.timestamp ?? 0) - (a.timestamp ?? 0))[0] ?? null
  );
}
