/** Opens and closes the panels over a game. Those that share the left half of the screen close each other. */
import { beginQuestLogVisit } from "../hero/quest-log.ts";
import { markHelpMenuSeen } from "../hud/help-seen.ts";
import type { Shell } from "../state/shell.ts";
import { inJoinedGame } from "../state/slices/connection-state.ts";

type LeftPanel = "characterVisible" | "hirelingVisible" | "questVisible" | "partyVisible";

/** Returns whether the panel is open now. */
function toggleLeftPanel({ panels }: Shell, flag: LeftPanel): boolean {
  const opens = !panels[flag];
  if (opens) {
    panels.characterVisible = false;
    panels.hirelingVisible = false;
    panels.questVisible = false;
  }
  panels[flag] = opens;
  return opens;
}

export function toggleCharacter(shell: Shell): void {
  toggleLeftPanel(shell, "characterVisible");
}

export function toggleHireling(shell: Shell): void {
  toggleLeftPanel(shell, "hirelingVisible");
}

export function toggleQuest(shell: Shell): void {
  if (toggleLeftPanel(shell, "questVisible")) beginQuestLogVisit(shell);
}

/** Returns false without a game server, where there is no party. */
export function toggleParty(shell: Shell): boolean {
  if (!inJoinedGame(shell)) return false;
  toggleLeftPanel(shell, "partyVisible");
  return true;
}

export function toggleInventory({ panels }: Shell): void {
  panels.inventoryVisible = !panels.inventoryVisible;
}

export function toggleSkills({ panels }: Shell): void {
  panels.skillsVisible = !panels.skillsVisible;
}

export function toggleMessage({ panels, messages }: Shell): void {
  panels.messageVisible = !panels.messageVisible;
  if (panels.messageVisible) messages.messageScroll = 0;
}

export function toggleHelp(shell: Shell): void {
  shell.panels.helpVisible = !shell.panels.helpVisible;
  markHelpMenuSeen(shell);
}
