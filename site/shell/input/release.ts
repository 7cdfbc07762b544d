/** The release of a pointer button completes what its press began. */

import { releaseFrontEnd } from "../front-end/front-end-pointer.ts";
import { releaseMessageLog } from "../hud/messages.ts";
import { releaseNpcScreen } from "../npc/dialog.ts";
import { endControlsPress, releaseControls } from "../panels/configure-controls.ts";
import { topDialog } from "../panels/dialogs.ts";
import { releaseGameMenu } from "../panels/game-menu.ts";
import { NOWHERE } from "../picking/pointer-owners.ts";
import { onPurpose } from "../picking/surfaces.ts";
import { endWorldHold } from "../picking/world-press.ts";
import { releaseTrade } from "../social/trade.ts";
import { BUTTON_SLOTS, releaseButton } from "../state/buttons.ts";
import { isByFinger, type PointerInput, type ReleaseOwner } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";

/** A press whose release was lost may still be armed beside this pointer's own, so all of them are asked. */
const releaseButtons: ReleaseOwner = (shell, release) =>
  BUTTON_SLOTS.map((slot) => releaseButton(shell, slot, release)).includes(true);

/** In a game, for a release over the canvas or of a pointer that it has captured. */
const CANVAS_RELEASE_OWNERS: readonly ReleaseOwner[] = [releaseNpcScreen, releaseControls];

/** For every release on the page, after the list above, whoever took it there. */
const WINDOW_RELEASE_OWNERS: readonly ReleaseOwner[] = [
  releaseTrade,
  releaseMessageLog,
  releaseButtons,
  endControlsPress,
  releaseGameMenu,
];

function offer(shell: Shell, owners: readonly ReleaseOwner[], { event, ...point }: PointerInput): void {
  // A button that a dialog has covered since its press is let go as if the pointer had left it.
  const isCovered = topDialog(shell) !== shell.input.pressedDialog;
  const release = { event, ...(isCovered ? NOWHERE : point) };
  endWorldHold(shell, release);
  let isTaken = false;
  onPurpose(shell, () => {
    isTaken = owners.some((owner) => owner(shell, release));
  });
  if (!isTaken) return;
  shell.links.redraw();
  event.preventDefault();
}

export function releasedOnCanvas(shell: Shell, release: PointerInput): void {
  if (shell.screen === SCREEN.GAME) offer(shell, CANVAS_RELEASE_OWNERS, release);
  else onPurpose(shell, () => releaseFrontEnd(shell, release));
}

export function releasedAnywhere(shell: Shell, release: PointerInput): void {
  shell.chrome.gameCursor?.noteInput();
  offer(shell, WINDOW_RELEASE_OWNERS, release);
  shell.input.byFinger = isByFinger(release);
}
