/** Gives every pointer press on the canvas to exactly one owner; the last one is the world. */

import { bindDeathRules } from "../../joined/realm-death.ts";
import { LEFT_BUTTON, RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import { catchUpLevelMusic } from "../audio/area-music.ts";
import { pressFrontEnd } from "../front-end/front-end-pointer.ts";
import { syncAltHold, syncPointerShift } from "../game/held-functions.ts";
import { isBetweenGames, leaveFailedGame } from "../game/session-lifecycle.ts";
import { topDialog } from "../panels/dialogs.ts";
import { isShown, SIDE_PANEL_NAMES } from "../panels/side-panels.ts";
import { onPurpose } from "../picking/surfaces.ts";
import { noteAim, pressPanelBackground, pressWorld } from "../picking/world-press.ts";
import { type ClickRecord, noteClick } from "../state/click-record.ts";
import { clientView } from "../state/client-view.ts";
import { sceneIsShown } from "../state/current-game.ts";
import type { PointerInput, Press, PressOwner } from "../state/owners.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { DIALOG_PRESSES, HUD_PRESSES, PANEL_PRESSES } from "./press-owners.ts";
import { swallowUnseenPress } from "./seen.ts";

/** The owners of a press in a game: what is drawn over the rest comes first. One that acts on release calls `armButton`. */
const GAME_PRESS_OWNERS: readonly PressOwner[] = [
  leaveFailedGame,
  swallowUnseenPress,
  pressDialog,
  levelMusicPress,
  ...HUD_PRESSES.flatMap(([, ...press]) => press),
  pressPanel,
  pressItems,
  noteAim,
  pressPanelBackground,
  pressWorld,
];

function pressPanel(shell: Shell, press: Press): boolean {
  const owners = SIDE_PANEL_NAMES.filter((name) => isShown(shell, name)).flatMap((name) =>
    PANEL_PRESSES[name].flatMap(([, ...press]) => press),
  );
  return owners.some((owner) => owner(shell, press));
}

function pressDialog(shell: Shell, press: Press): boolean {
  const dialog = topDialog(shell);
  shell.input.pressedDialog = dialog;
  if (dialog) DIALOG_PRESSES[dialog][1](shell, press);
  return dialog !== null;
}

function levelMusicPress(shell: Shell): boolean {
  catchUpLevelMusic(shell);
  return false;
}

function pressItems(shell: Shell, press: Press): boolean {
  const { event, x, y } = press;
  if (event.button !== LEFT_BUTTON && event.button !== RIGHT_BUTTON) return false;
  if (!clientView(shell).commands.panelClick(press)) return false;
  shell.input.pointer = { x, y };
  return true;
}

const heroIsDown = (shell: Shell): boolean =>
  sceneIsShown(shell) && bindDeathRules(engineOf(shell)).heroIsDown(shell.game.snapshot?.mode);

function offer(shell: Shell, press: Press): void {
  if (shell.screen !== SCREEN.GAME) swallowUnseenPress(shell, press) || pressFrontEnd(shell, press);
  else GAME_PRESS_OWNERS.some((owner) => owner(shell, press));
}

export function pointerPressed(shell: Shell, { event, x, y }: PointerInput): void {
  shell.chrome.gameCursor?.noteInput();
  // A made-up press knows nothing of the keyboard, and a controller may hold the key.
  if (event.isTrusted) syncAltHold(shell, event.altKey);
  syncPointerShift(shell, event);
  const record = noteClick(shell, x, y, event.button);
  const press = { event, x, y, record };
  event.__q9ClickRecord = record;
  event.preventDefault();
  const isInGame = shell.screen === SCREEN.GAME;
  if (isInGame && isBetweenGames(shell)) record.spent = "loading";
  else if (isInGame && heroIsDown(shell)) record.spent = "dead";
  else onPurpose(shell, () => offer(shell, press));
  if (record.spent !== "dead") shell.page.canvas.focus();
}

declare global {
  interface PointerEvent {
    /** For the listeners that run after the shell's, such as the click sound. */
    __q9ClickRecord?: ClickRecord;
  }
}
