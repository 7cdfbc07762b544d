/** Which side panels are open, and which halves of the screen they cover. */
import { isShop } from "../../npc/conversation.ts";
import type { Shell } from "../state/shell.ts";

export const panelFlags = ({ panels, npc, social }: Shell) => ({
  character: panels.characterVisible || panels.hirelingVisible,
  quest: panels.questVisible,
  stash: panels.stashOpen,
  cube: panels.cubeOpen,
  waypoint: panels.waypointMenu !== null,
  skills: panels.skillsVisible,
  inventory: panels.inventoryVisible,
  vendor: isShop(npc.realmNpc?.view() ?? null),
  trade: social.trade?.open ?? false,
});

export function panelSides(shell: Shell): [left: boolean, right: boolean] {
  const { character, quest, stash, cube, waypoint, vendor, trade, skills, inventory } = panelFlags(shell);
  return [character || quest || stash || cube || waypoint || vendor || trade, skills || inventory];
}

/** Whether to paint a panel. A script can hide open panels to look at the world behind them. */
export const panelShown = (open: boolean): boolean => open && !window.__q9HidePanel;

declare global {
  interface Window {
    __q9HidePanel?: boolean;
  }
}
