/** A gamepad for tests. */
import type { GamepadReport } from "../buttons.ts";

export const padWith = (down: readonly number[], axes: readonly number[] = [0, 0, 0, 0]): GamepadReport => ({
  id: "test",
  index: 0,
  mapping: "standard",
  axes,
  buttons: Array.from({ length: 16 }, (_, i) => ({ pressed: down.includes(i), value: Number(down.includes(i)) })),
});
