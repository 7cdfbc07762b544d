/** Chooses which of the connected gamepads is read. */
import type { GamepadReport } from "./buttons.ts";

/** A smaller device is no game controller. */
const MIN_AXES = 4;
const MIN_BUTTONS = 12;

const isUsable = (pad: GamepadReport | null): pad is GamepadReport =>
  !!pad && pad.connected !== false && pad.axes.length >= MIN_AXES && pad.buttons.length >= MIN_BUTTONS;

/** A standard pad goes before an unmapped one. The pad in use stays in use; else the last active one is taken. */
export function pickPad(pads: readonly (GamepadReport | null)[], current = -1): GamepadReport | null {
  const usable = pads.filter(isUsable);
  const mapping = usable.some((pad) => pad.mapping === "standard") ? "standard" : "";
  const candidates = usable.filter((pad) => pad.mapping === mapping);
  const inUse = candidates.find(({ index }) => index === current);
  return inUse ?? candidates.sort((a, b) => (b.timestamp ?? 0) - (a.timestamp ?? 0))[0] ?? null;
}
