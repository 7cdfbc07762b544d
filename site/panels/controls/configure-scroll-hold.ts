/** The repeat of a held scroll arrow. The draw polls it, so a late frame never makes up for lost steps. */
import { isDown, LEFT_BUTTON } from "../../lib/mouse-buttons.ts";

export type ScrollDirection = 1 | -1;

const REPEAT_MS = 50;

export function createConfigureScrollHold() {
  let hold: { readonly pointerId: number; readonly direction: ScrollDirection; inside: boolean } | null = null;
  let lastStepAt = 0;

  /** While one pointer holds an arrow, the others are ignored. */
  const accepts = (pointerId: number) => !hold || hold.pointerId === pointerId;

  /** Ends this pointer's hold, or any. Returns whether there was one. */
  function cancel(pointerId?: number): boolean {
    if (!hold || (pointerId !== undefined && hold.pointerId !== pointerId)) return false;
    hold = null;
    return true;
  }

  return {
    accepts,
    cancel,
    /** `direction` is that of the arrow under the pointer, if any. */
    down(pointerId: number, direction: ScrollDirection | null, button: number): void {
      if (button === LEFT_BUTTON && accepts(pointerId)) hold = direction && { pointerId, direction, inside: true };
    },
    move(pointerId: number, direction: ScrollDirection | null, buttons: number): void {
      if (hold?.pointerId !== pointerId) return;
      // A release outside the page may never arrive.
      if (isDown(buttons, LEFT_BUTTON)) hold.inside = direction === hold.direction;
      else hold = null;
    },
    release: (pointerId: number, button: number): boolean => button === LEFT_BUTTON && cancel(pointerId),
    /** Returns the lines to scroll now. */
    poll(now: number): ScrollDirection | 0 {
      if (!hold?.inside || now - lastStepAt <= REPEAT_MS) return 0;
      lastStepAt = now;
      return hold.direction;
    },
  };
}
