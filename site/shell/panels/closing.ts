/** The ways of closing several panels at once: Clear Screen, and the steps of Escape. Each step returns whether it applied. */
import type { Shell } from "../state/shell.ts";
import { closePanel, isOpen, type SidePanelName } from "./side-panels.ts";

const HERO_PANELS: readonly SidePanelName[] = ["inventory", "hireling", "character", "skills"];
const LOGS: readonly SidePanelName[] = ["messageLog", "quest"];

/** Returns whether any of them was open. */
function close(shell: Shell, names: readonly SidePanelName[]): boolean {
  const open = names.filter((name) => isOpen(shell, name));
  for (const name of open) closePanel(shell, name);
  return open.length > 0;
}

export function clearScreen(shell: Shell): void {
  close(shell, [...HERO_PANELS, ...LOGS, "party"]);
}

/** Help is a screen over the panels, and not one of them. */
export function closeHelp({ panels }: Shell): boolean {
  const wasOpen = panels.helpVisible;
  panels.helpVisible = false;
  return wasOpen;
}

export const closeParty = (shell: Shell): boolean => close(shell, ["party"]);
export const closeHeroPanels = (shell: Shell): boolean => close(shell, HERO_PANELS);
export const closeLogs = (shell: Shell): boolean => close(shell, LOGS);
