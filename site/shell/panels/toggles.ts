/** The panels that the player opens and closes. None opens under the game menu. */
import { findHireling } from "../hero/hireling-screen.ts";
import { beginQuestLogVisit } from "../hero/quest-log.ts";
import { markHelpMenuSeen } from "../hud/help-seen.ts";
import { isConnected } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import { shownGameMenu } from "../state/slices/menus-state.ts";
import { dismissPanel, isShown, openPanel, type SidePanelName } from "./side-panels.ts";

/** Returns whether it has opened the panel. */
function toggle(shell: Shell, name: SidePanelName): boolean {
  if (shownGameMenu(shell)) return false;
  const opens = !isShown(shell, name);
  if (opens) openPanel(shell, name);
  else dismissPanel(shell, name);
  return opens;
}

export const toggleCharacter = (shell: Shell) => void toggle(shell, "character");
export const toggleInventory = (shell: Shell) => void toggle(shell, "inventory");
export const toggleSkills = (shell: Shell) => void toggle(shell, "skills");

/** Without a hireling nothing has to make room. */
export function toggleHireling(shell: Shell): void {
  if (shownGameMenu(shell)) return;
  if (isShown(shell, "hireling") || findHireling(shell)) toggle(shell, "hireling");
}

export function toggleQuest(shell: Shell): void {
  if (toggle(shell, "quest")) beginQuestLogVisit(shell);
}

/** Returns false without a game server, where there is no party. */
export function toggleParty(shell: Shell): boolean {
  if (!isConnected(shell)) return false;
  toggle(shell, "party");
  return true;
}

export function toggleMessage(shell: Shell): void {
  if (toggle(shell, "messageLog")) shell.messages.messageScroll = 0;
}

export function toggleHelp(shell: Shell): void {
  if (shownGameMenu(shell)) return;
  shell.panels.helpVisible = !shell.panels.helpVisible;
  markHelpMenuSeen(shell);
}
