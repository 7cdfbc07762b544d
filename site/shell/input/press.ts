/** Gives every pointer press on the canvas to exactly one owner; the last one is the world. */

import { bindDeathRules } from "../../joined/realm-death.ts";
import { catchUpLevelMusic } from "../audio/area-music.ts";
import { syncAltHold, syncCtrlHold } from "../game/held-functions.ts";
import { isBetweenGames, leaveFailedGame } from "../game/session-lifecycle.ts";
import { topDialog } from "../panels/dialogs.ts";
import { onPurpose } from "../picking/recently-shown.ts";
import { noteAim, pressPanelBackground, pressWorld } from "../picking/world-press.ts";
import { type ClickRecord, noteClick } from "../state/click-record.ts";
import { sceneIsShown } from "../state/current-game.ts";
import type { PointerInput, Press, PressOwner } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { rememberPoint } from "./move.ts";
import { controlsNow } from "./press-owners.ts";
import { swallowUnseenPress } from "./seen.ts";

/** In this order; the first one that returns true has taken the press. One that acts on release calls `armButton`. */
const PRESS_OWNERS: readonly PressOwner[] = [
  leaveFailedGame,
  swallowUnseenPress,
  pressControl,
  noteAim,
  pressPanelBackground,
  pressWorld,
];

/** A dialog has every press, also one beside its controls. */
function pressControl(shell: Shell, press: Press): boolean {
  catchUpLevelMusic(shell);
  const dialog = topDialog(shell);
  shell.input.pressedDialog = dialog;
  const isTaken = controlsNow(shell).some(([, , ...owners]) => owners.some((owner) => owner(shell, press)));
  return isTaken || dialog !== null;
}

const heroIsDown = (shell: Shell): boolean =>
  shell.screen === SCREEN.GAME &&
  sceneIsShown(shell) &&
  bindDeathRules(engineOf(shell)).heroIsDown(shell.game.snapshot.mode);

export function pointerPressed(shell: Shell, input: PointerInput): void {
  const { event, x, y } = input;
  shell.chrome.gameCursor?.noteInput();
  // A press that a script or the controller makes doesn't say which keys are held.
  if (event.isTrusted) {
    syncAltHold(shell, event.altKey);
    syncCtrlHold(shell, event.ctrlKey);
  }
  rememberPoint(shell, input);
  const record = noteClick(shell, x, y, event.button);
  const press = { event, x, y, record };
  event.__q9ClickRecord = record;
  event.preventDefault();
  if (isBetweenGames(shell)) record.spent = "loading";
  else if (heroIsDown(shell)) record.spent = "dead";
  else onPurpose(shell, () => void PRESS_OWNERS.some((owner) => owner(shell, press)));
  if (record.spent !== "dead") shell.page.canvas.focus();
}

declare global {
  interface PointerEvent {
    /** For the listeners that run after the shell's, such as the click sound. */
    __q9ClickRecord?: ClickRecord;
  }
}
