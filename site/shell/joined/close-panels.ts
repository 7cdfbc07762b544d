/** Closes panels by name, when a game starts or the hero dies. */

import type { DeathPanel } from "../../joined/realm-death.ts";
import { hideStash } from "../items/storage-windows.ts";
import type { Shell } from "../state/shell.ts";

/** The NPC menu, the shop and the trade are missing on purpose: the server's packets close them. */
const CLOSERS: Readonly<Partial<Record<DeathPanel, (shell: Shell) => unknown>>> = {
  inventory: ({ panels }) => (panels.inventoryVisible = false),
  character: ({ panels }) => (panels.characterVisible = false),
  skillTree: ({ panels }) => (panels.skillsVisible = false),
  chat: ({ messages }) => (messages.chat = null),
  gameMenu: ({ menus }) => menus.gameMenu.object?.close(),
  automap: ({ chrome }) => chrome.automapOverlay?.isOpen && chrome.automapOverlay.toggle(),
  quests: ({ panels }) => (panels.questVisible = false),
  party: ({ panels }) => (panels.partyVisible = false),
  messageLog: ({ panels }) => (panels.messageVisible = false),
  stash: hideStash,
  cube: ({ panels }) => (panels.cubeOpen = false),
  waypoint: ({ panels }) => (panels.waypointMenu = null),
  help: ({ panels }) => (panels.helpVisible = false),
  hireling: ({ panels }) => (panels.hirelingVisible = false),
};

export function closeRealmPanels(shell: Shell, names: readonly DeathPanel[]): void {
  for (const name of names) CLOSERS[name]?.(shell);
}
