/** The two ways out of an online session: back to the login screen, and back to the title menu. */
import { exitToTitle } from "../front-end/title-flow.ts";
import { releaseRealmFlow } from "../joined/connection/release.ts";
import { clear } from "../state/lazy.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { IDLE_TRANSPORT } from "../state/slices/connection-state.ts";
import { dropLobby } from "../state/slices/online-state.ts";

function dropRealmScreens(shell: Shell): void {
  shell.saves.realmSelect = false;
  shell.saves.realmCreate = false;
  dropLobby(shell);
}

export function returnToLogin(shell: Shell): void {
  dropRealmScreens(shell);
  shell.screen = SCREEN.SKAR_LOGIN;
  shell.online.skarLogin.object?.reset();
}

/** The realm's session is gone; the login screen says why. */
export function showSessionLost(shell: Shell, error: unknown): void {
  returnToLogin(shell);
  shell.online.skarLogin.object?.fail(error);
  shell.links.redraw();
}

/** Closes every connection and forgets the account. */
export function leaveRealmLogin(shell: Shell): void {
  const { connection, online } = shell;
  connection.realmTransport = IDLE_TRANSPORT;
  online.realmCharacters = [];
  void releaseRealmFlow(shell);
  dropRealmScreens(shell);
  clear(online.skarLogin);
  exitToTitle(shell);
}
