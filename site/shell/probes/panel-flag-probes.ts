/** Which panels are open. A script may open and close them, with all that follows from it. */
import { dismissPanel, isOpen, openPanel, type SidePanelName } from "../panels/side-panels.ts";
import { toggleHireling, toggleQuest } from "../panels/toggles.ts";
import type { Shell } from "../state/shell.ts";

export function panelFlagProbes(shell: Shell) {
  const set = (name: SidePanelName, open: boolean) => void (open ? openPanel : dismissPanel)(shell, name);
  return {
    /** The Clear Screen key closes the panels; nothing hides the HUD. */
    clearScreen: false as boolean,
    get inventoryVisible() {
      return isOpen(shell, "inventory");
    },
    set inventoryVisible(open: boolean) {
      set("inventory", open);
    },
    get characterVisible() {
      return isOpen(shell, "character");
    },
    set characterVisible(open: boolean) {
      set("character", open);
    },
    get skillsVisible() {
      return isOpen(shell, "skills");
    },
    set skillsVisible(open: boolean) {
      set("skills", open);
    },
    get messageVisible() {
      return isOpen(shell, "messageLog");
    },
    set messageVisible(open: boolean) {
      set("messageLog", open);
    },
    get hirelingVisible() {
      return isOpen(shell, "hireling");
    },
    set hirelingVisible(open: boolean) {
      if (open !== isOpen(shell, "hireling")) toggleHireling(shell);
      shell.links.redraw();
    },
    get questVisible() {
      return isOpen(shell, "quest");
    },
    set questVisible(open: boolean) {
      if (open !== isOpen(shell, "quest")) toggleQuest(shell);
    },
    get helpVisible() {
      return shell.panels.helpVisible;
    },
  };
}
