/** The release of a pointer button completes what its press began. */

import { RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import { releaseFrontEnd } from "../front-end/front-end-pointer.ts";
import { releaseMessageLog } from "../hud/messages.ts";
import { releaseControls } from "../panels/configure-controls.ts";
import { topDialog } from "../panels/dialogs.ts";
import { NOWHERE } from "../picking/pointer-owners.ts";
import { onPurpose } from "../picking/recently-shown.ts";
import { endWorldHold } from "../picking/world-press.ts";
import { releaseTrade } from "../social/trade.ts";
import { BUTTON_SLOTS, releaseButton } from "../state/buttons.ts";
import { isByFinger, isPrimary, type PointerInput, type ReleaseOwner } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";

/** All of them get each release: a press whose own release was lost may still be armed. */
const RELEASE_OWNERS: readonly ReleaseOwner[] = [
  dropFrontEndPress,
  releaseControls,
  releaseTrade,
  releaseMessageLog,
  ...BUTTON_SLOTS.map(
    (slot): ReleaseOwner =>
      (shell, release) =>
        releaseButton(shell, slot, release),
  ),
];

/** A screen of the front end acts only on the releases over the canvas. */
export function releasedOnCanvas(shell: Shell, release: PointerInput): void {
  if (shell.screen !== SCREEN.GAME) onPurpose(shell, () => releaseFrontEnd(shell, release));
}

/** Drops a press on a front-end screen whose release came beside the canvas, or after a game had begun. */
function dropFrontEndPress({ input }: Shell, release: PointerInput): boolean {
  return isPrimary(release) && input.gestures.cancel(release.event.pointerId) !== null;
}

export function releasedAnywhere(shell: Shell, { event, ...point }: PointerInput): void {
  shell.chrome.gameCursor?.noteInput();
  // With a mouse's side buttons the browser would go back or forward, out of the game.
  if (shell.screen === SCREEN.GAME && event.button > RIGHT_BUTTON) event.preventDefault();
  // If a dialog has covered the pressed button, the button is released as if the pointer had left it.
  const isCovered = topDialog(shell) !== shell.input.pressedDialog;
  const release = { event, ...(isCovered ? NOWHERE : point) };
  endWorldHold(shell, release);
  onPurpose(shell, () => {
    const taken = RELEASE_OWNERS.filter((owner) => owner(shell, release));
    if (taken.length === 0) return;
    shell.links.redraw();
    event.preventDefault();
  });
  shell.input.byFinger = isByFinger(release);
}
