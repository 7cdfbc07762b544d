/** Which panels are open. A script may set the flags; only the hireling screen and the quest log then close others. */
import { toggleHireling, toggleQuest } from "../panels/toggles.ts";
import type { Shell } from "../state/shell.ts";

export function panelFlagProbes(shell: Shell) {
  const { panels } = shell;
  return {
    /** The Clear Screen key closes the panels; nothing hides the HUD. */
    clearScreen: false as boolean,
    get inventoryVisible() {
      return panels.inventoryVisible;
    },
    set inventoryVisible(open: boolean) {
      panels.inventoryVisible = open;
    },
    get characterVisible() {
      return panels.characterVisible;
    },
    set characterVisible(open: boolean) {
      panels.characterVisible = open;
    },
    get skillsVisible() {
      return panels.skillsVisible;
    },
    set skillsVisible(open: boolean) {
      panels.skillsVisible = open;
    },
    get messageVisible() {
      return panels.messageVisible;
    },
    set messageVisible(open: boolean) {
      panels.messageVisible = open;
    },
    get hirelingVisible() {
      return panels.hirelingVisible;
    },
    set hirelingVisible(open: boolean) {
      if (open !== panels.hirelingVisible) toggleHireling(shell);
      shell.links.redraw();
    },
    get questVisible() {
      return panels.questVisible;
    },
    set questVisible(open: boolean) {
      if (open !== panels.questVisible) toggleQuest(shell);
    },
    get helpVisible() {
      return panels.helpVisible;
    },
  };
}
