/** Which panels are open. A script may open and close them, with all that follows from it. */
import { dismissPanel, isOpen, openPanel, type SidePanelName } from "../panels/side-panels.ts";
import { toggleHireling, toggleQuest } from "../panels/toggles.ts";
import type { Shell } from "../state/shell.ts";

export function panelFlagProbes(shell: Shell) {
  const show = (name: SidePanelName, open: boolean) => void (open ? openPanel : dismissPanel)(shell, name);
  return {
    read: {
      helpVisible: () => shell.panels.helpVisible,
      inventoryVisible: () => isOpen(shell, "inventory"),
      characterVisible: () => isOpen(shell, "character"),
      skillsVisible: () => isOpen(shell, "skills"),
      messageVisible: () => isOpen(shell, "messageLog"),
      hirelingVisible: () => isOpen(shell, "hireling"),
      questVisible: () => isOpen(shell, "quest"),
    },
    write: {
      inventoryVisible: (open: boolean) => show("inventory", open),
      characterVisible: (open: boolean) => show("character", open),
      skillsVisible: (open: boolean) => show("skills", open),
      messageVisible: (open: boolean) => show("messageLog", open),
      hirelingVisible(open: boolean) {
        if (open !== isOpen(shell, "hireling")) toggleHireling(shell);
        shell.links.redraw();
      },
      questVisible(open: boolean) {
        if (open !== isOpen(shell, "quest")) toggleQuest(shell);
      },
    },
    /** The Clear Screen key closes the panels; nothing hides the HUD. */
    clearScreen: false as boolean,
  };
}
