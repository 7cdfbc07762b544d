/** Tracks presses: one gesture per pointer, owned by the control that took the press. */

import { LEFT_BUTTON } from "../lib/mouse-buttons.ts";
import type { CanvasPoint } from "../lib/scene.ts";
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
  press(pointerId: number, control: FrontEndControl | null, at: CanvasPoint, button?: number): ControlToken | null;
  /** Acts when `current`, the control that owns the screen now, is the one that was pressed. */
  release(pointerId: number, current: FrontEndControl | null, at: CanvasPoint, button?: number): unknown;
  cancel(pointerId: number): ArmedPointer | null;
  readonly armed: readonly ArmedPointer[];
}

export function createFrontendPointerStates(): FrontendPointerStates {
  const arms = new Map<number, Arm>();
  return {
    press(pointerId, control, at, button = LEFT_BUTTON) {
      if (button !== LEFT_BUTTON) return null;
      arms.delete(pointerId);
      if (!control) return null;
      const token = control.press(...at);
      arms.set(pointerId, { control, token });
      return token;
    },
    release(pointerId, current, at, button = LEFT_BUTTON) {
      const arm = arms.get(pointerId);
      if (button !== LEFT_BUTTON || !arm) return null;
      arms.delete(pointerId);
      if (arm.control !== current || arm.token === null) {
        arm.control.cancel();
        return null;
      }
      return arm.control.release(arm.token, ...at);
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
