/** The ways of closing several panels at once: Clear Screen, and the steps of Escape. Each step returns whether it applied. */
import type { Shell } from "../state/shell.ts";

type PanelFlag = Extract<keyof Shell["panels"], `${string}Visible`>;

const HERO_PANELS: readonly PanelFlag[] = ["inventoryVisible", "hirelingVisible", "characterVisible", "skillsVisible"];
const LOGS: readonly PanelFlag[] = ["messageVisible", "questVisible"];

/** Returns whether any of them was open. */
function close({ panels }: Shell, flags: readonly PanelFlag[]): boolean {
  const anyOpen = flags.some((flag) => panels[flag]);
  for (const flag of flags) panels[flag] = false;
  return anyOpen;
}

export function clearScreen(shell: Shell): void {
  close(shell, [...HERO_PANELS, ...LOGS, "partyVisible"]);
}

export const closeHelp = (shell: Shell): boolean => close(shell, ["helpVisible"]);
export const closeParty = (shell: Shell): boolean => close(shell, ["partyVisible"]);
export const closeHeroPanels = (shell: Shell): boolean => close(shell, HERO_PANELS);
export const closeLogs = (shell: Shell): boolean => close(shell, LOGS);
