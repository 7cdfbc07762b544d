/** The loading screen of a game: its keys, and what becomes of a game whose world doesn't come. */
import { createJoinLoadingArt } from "../../front-end/loading-screen.ts";
import { REASON_DISCONNECTED, reasonString } from "../../online/game-end-reasons.ts";
import { clientView } from "../state/client-view.ts";
import { runsHere, sceneIsShown } from "../state/current-game.ts";
import { ensure } from "../state/lazy.ts";
import type { KeyPress } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";
import { sceneSource } from "./front-end-screen.ts";

/** A player who skips a film or rises from the dead presses Escape more than once, and doesn't mean the game that loads. */
const REPEATED_UPDATES = 120;

/** Escape leaves an online game that is loading, and a local one whose world hasn't come in time. */
export function loadingKey(shell: Shell, { code, repeat }: KeyPress): boolean {
  const { joined, connection } = shell;
  const isRepeated = joined.realmAnimationFrame > 0 && connection.joinLoading.steps < REPEATED_UPDATES;
  const isLoadingHere = runsHere(shell) && connection.joinLoading.shown;
  if (code !== "Escape" || repeat || isRepeated || isLoadingHere) return false;
  void clientView(shell).commands.saveAndExit();
  return true;
}

/** Files may take minutes on a slow line. The time limit is for the server alone, which has sent its world by then. */
export const waitsForFiles = (shell: Shell): boolean =>
  sceneIsShown(shell) || shell.joined.levelAhead?.isRead === false;

/** An online game whose world never came is left, so that the lobby under the notice has a realm again. */
export function giveUpLoading(shell: Shell): void {
  shell.connection.joinLoading.fail();
  if (!runsHere(shell)) void shell.online.flows?.leaveRealmGame(shell, reasonString(REASON_DISCONNECTED, false));
}

/** False when the loading screen isn't up, or its art can't be read. */
export function drawLoadingScreen(shell: Shell): boolean {
  const { joinLoading, joinLoadingArt } = shell.connection;
  const { width, height } = shell.page.canvas;
  const art = joinLoading.shown ? ensure(joinLoadingArt, () => createJoinLoadingArt(sceneSource(shell))) : null;
  art?.draw(shell.page.context, width, height, joinLoading.steps, joinLoading.bar());
  return art !== null;
}
