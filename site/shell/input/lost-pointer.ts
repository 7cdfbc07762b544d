/** Drops presses and holds without acting, when the page loses a pointer or the keyboard. */

import { releaseAllConfiguredHolds } from "../game/held-functions.ts";
import { cancelMessagePress } from "../hud/messages.ts";
import { cancelControlsPress } from "../panels/configure-controls.ts";
import { BUTTON_SLOTS, dropButton } from "../state/buttons.ts";
import type { CancelHandler } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";
import { dropWorldHolds } from "../state/slices/input-state.ts";

const CANCEL_HANDLERS: readonly CancelHandler[] = [
  cancelControlsPress,
  cancelMessagePress,
  ...BUTTON_SLOTS.map(
    (slot): CancelHandler =>
      (shell, pointerId) =>
        dropButton(shell, slot, pointerId),
  ),
];

function dropPresses(shell: Shell, pointerId?: number): void {
  const dropped = CANCEL_HANDLERS.filter((cancel) => cancel(shell, pointerId));
  dropWorldHolds(shell);
  if (dropped.length > 0) shell.links.redraw();
}

/** The browser also reports this after every release of a captured pointer. */
export const captureLost = (shell: Shell, { pointerId }: PointerEvent): void => dropPresses(shell, pointerId);

/** The browser has taken the pointer for a gesture of its own. */
export function pointerCancelled(shell: Shell, event: PointerEvent): void {
  shell.online.skarInput?.dragEnd(event);
  captureLost(shell, event);
  if (!shell.input.gestures.cancel(event.pointerId)) return;
  shell.links.redraw();
  shell.page.canvas.focus();
}

/** The releases that would end the presses go to another window. */
export function pageHidden(shell: Shell): void {
  dropPresses(shell);
  releaseAllConfiguredHolds(shell);
}

export function focusLost(shell: Shell): void {
  pageHidden(shell);
  shell.input.commands.keys.clear();
}
