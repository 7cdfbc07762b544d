/** The ways of closing several panels at once: by a key of the player, or because the game says so. */
import type { DeathPanel } from "../../joined/realm-death.ts";
import type { Shell } from "../state/shell.ts";
import { closeMenus } from "../state/slices/menus-state.ts";
import { closePanel, dismissPanels, panelOf, SIDE_PANEL_NAMES } from "./side-panels.ts";

export const clearScreen = (shell: Shell): void => void dismissPanels(shell, SIDE_PANEL_NAMES);

/** Returns whether there was a panel for Escape to close. */
export function escapePanels(shell: Shell): boolean {
  const panelsOf = (step: number) => SIDE_PANEL_NAMES.filter((name) => panelOf(name).escape === step);
  return [0, 1, 2, 3, 4].some((step) => dismissPanels(shell, panelsOf(step)));
}

/** Help is a screen over the panels, and not one of them. */
export function closeHelp({ panels }: Shell): boolean {
  const wasOpen = panels.helpVisible;
  panels.helpVisible = false;
  return wasOpen;
}

/** What else the engine lists. The menu of a townsperson closes with the conversation. */
const CLOSERS: Readonly<Partial<Record<DeathPanel, (shell: Shell) => unknown>>> = {
  chat: ({ messages }) => (messages.chat = null),
  gameMenu: closeMenus,
  automap: ({ chrome }) => chrome.automapOverlay?.isOpen && chrome.automapOverlay.toggle(),
  help: closeHelp,
};

/** Closes what the engine lists when a game starts or the hero dies. */
export function closeListed(shell: Shell, listed: readonly DeathPanel[]): void {
  for (const name of listed) CLOSERS[name]?.(shell);
  for (const name of SIDE_PANEL_NAMES) {
    const { closesAtDeath } = panelOf(name);
    if (typeof closesAtDeath === "boolean" ? closesAtDeath : listed.includes(closesAtDeath)) closePanel(shell, name);
  }
}
