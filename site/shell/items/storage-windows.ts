/** Closes the stash and the cube: once the game has been told, or because it says so. */
import { WINDOW_BUTTON } from "../../engine/packets/client-packets.ts";
import { dropButton } from "../state/buttons.ts";
import { commandButton } from "../state/client-view.ts";
import type { Shell } from "../state/shell.ts";

export function closeStashGold(shell: Shell): void {
  shell.social.trade?.goldClosed();
  shell.items.stashGoldDialog = null;
  dropButton(shell, "gold-dialog");
}

/** Closes the stash without telling the game. Its inventory goes with it, unless the cube still needs that. */
export function hideStash(shell: Shell): void {
  const { panels } = shell;
  if (panels.stashOpen) panels.inventoryVisible = panels.cubeOpen;
  panels.stashOpen = false;
  closeStashGold(shell);
}

/** Returns whether the stash was open. It stays so, with its inventory, when the request doesn't go out. */
export function closeStashFromInventory(shell: Shell): boolean {
  if (!shell.panels.stashOpen) return false;
  if (commandButton(shell, WINDOW_BUTTON.closeStash)) hideStash(shell);
  return true;
}

/** The same for the cube, which leaves the inventory open. */
export function closeCubeWindow(shell: Shell): boolean {
  if (!shell.panels.cubeOpen) return false;
  if (commandButton(shell, WINDOW_BUTTON.closeCube)) shell.panels.cubeOpen = false;
  return true;
}
