/** Which panels are open. A script may open and close them, with all that follows from it. */
import { closePanel, type FlaggedPanel, openPanel } from "../panels/side-panels.ts";
import { toggleHireling, toggleQuest } from "../panels/toggles.ts";
import type { Shell } from "../state/shell.ts";

export function panelFlagProbes(shell: Shell) {
  const { panels } = shell;
  const set = (name: FlaggedPanel, open: boolean) => (open ? openPanel(shell, name) : closePanel(shell, name));
  return {
    /** The Clear Screen key closes the panels; nothing hides the HUD. */
    clearScreen: false as boolean,
    get inventoryVisible() {
      return panels.inventoryVisible;
    },
    set inventoryVisible(open: boolean) {
      set("inventory", open);
    },
    get characterVisible() {
      return panels.characterVisible;
    },
    set characterVisible(open: boolean) {
      set("character", open);
    },
    get skillsVisible() {
      return panels.skillsVisible;
    },
    set skillsVisible(open: boolean) {
      set("skills", open);
    },
    get messageVisible() {
      return panels.messageVisible;
    },
    set messageVisible(open: boolean) {
      set("messageLog", open);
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
