/** A finger that has left goes on pointing at what it was on, such as an item whose first tap asks for its description. */
import { isOnHud } from "../hud/hud-cover.ts";
import { topDialog } from "../panels/dialogs.ts";
import { shownOn } from "../panels/side-panels.ts";
import { isByFinger, type PointerInput } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";

/** Another value when something else may have come under the pointer. */
function sceneAtPointer(shell: Shell): string {
  const { screen, page, input, connection } = shell;
  const { x, y } = input.pointer;
  if (isOnHud(shell, x, y)) return `${screen} hud`;
  const [left, right] = [shownOn(shell, "left"), shownOn(shell, "right")];
  const panel = x < page.canvas.width / 2 ? left : right;
  // A panel moves the world beside it.
  const world = [left, right, connection.reassignFade.journey];
  return [screen, topDialog(shell), panel ?? world].join(" ");
}

export function noteTouch(shell: Shell, pointer: PointerInput): void {
  shell.input.touched = isByFinger(pointer) ? sceneAtPointer(shell) : null;
}

/** Whether a panel, a dialog or a journey has brought something else to where the finger was. */
export const isTouchOver = (shell: Shell): boolean =>
  shell.input.touched !== null && shell.input.touched !== sceneAtPointer(shell);
