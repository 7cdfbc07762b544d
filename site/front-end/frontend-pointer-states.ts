/** Tracks presses: one gesture per pointer, owned by the control that took the press. */

import { LEFT_BUTTON } from "../lib/mouse-buttons.ts";
import type { ControlToken, FrontEndControl } from "./front-end-control.ts";

/** A held picture shows only while the pointer is over the control that it pressed. */
export const isButtonHeldOverTarget = (armed: ControlToken | null, hovered: ControlToken | null): boolean =>
  armed !== null && armed === hovered;

export const isControlHeld = (
  pressed: ControlToken | null,
  token: ControlToken,
  hovered: ControlToken | null,
): boolean => pressed === token && isButtonHeldOverTarget(pressed, hovered);

interface Arm {
  readonly control: FrontEndControl;
  readonly token: ControlToken | null;
}

export interface ArmedPointer {
  readonly pointerId: number;
  readonly token: ControlToken | null;
}

export interface FrontendPointerStates {
  press(
    pointerId: number,
    control: FrontEndControl | null,
    x: number,
    y: number,
    w: number,
    h: number,
    button?: number,
  ): ControlToken | null;
  /** Acts when `current`, the control that owns the screen now, is the one that was pressed. */
  release(
    pointerId: number,
    current: FrontEndControl | null,
    x: number,
    y: number,
    w: number,
    h: number,
    button?: number,
  ): unknown;
  cancel(pointerId: number): ArmedPointer | null;
  readonly armed: readonly ArmedPointer[];
}

export function createFrontendPointerStates(): FrontendPointerStates {
  const arms = new Map<number, Arm>();
  return {
    press(pointerId, control, x, y, w, h, button = 0) {
      if (button !== LEFT_BUTTON) return null;
      arms.delete(pointerId);
      if (!control) return null;
      const token = control.press(x, y, w, h);
      arms.set(pointerId, { control, token });
      return token;
    },
    release(pointerId, current, x, y, w, h, button = 0) {
      const arm = arms.get(pointerId);
      if (button !== LEFT_BUTTON || !arm) return null;
      arms.delete(pointerId);
      if (arm.control !== current || arm.token === null) {
        arm.control.cancel();
        return null;
      }
      return arm.control.release(arm.token, x, y, w, h);
    },
    cancel(pointerId) {
      const arm = arms.get(pointerId);
      if (!arm) return null;
      arms.delete(pointerId);
      arm.control.cancel();
      return { pointerId, token: arm.token };
    },
    get armed() {
      return [...arms].map(([pointerId, { token }]) => ({ pointerId, token }));
    },
  };
}
