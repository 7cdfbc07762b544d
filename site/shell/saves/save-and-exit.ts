/** What Save and Exit does, in the game menu and wherever else a player leaves his game. */
import { isOnline } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import { closeMenus } from "../state/slices/menus-state.ts";

/** Resolves false when the hero could not be written; the game then goes on. */
export async function saveAndExit(shell: Shell): Promise<boolean> {
  if (!isOnline(shell)) return shell.links.saveAndExitGame();
  closeMenus(shell);
  // Leaving the server begins the way back to the lobby, unless the game was ending already.
  shell.connection.realmFlow?.q9gsLife?.saveAndExit();
  await shell.online.flows?.leaveRealmGame(shell);
  return true;
}
