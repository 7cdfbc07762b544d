/** The game menu and the key binding panel. */
import type { Shell } from "../state/shell.ts";

export const menuProbes = ({ menus: { gameMenu, configureControls } }: Shell) => ({
  read: {
    gameMenuEvidence: () => ({ open: false, ...gameMenu.object?.evidence, error: gameMenu.error }),
    optionsEvidence() {
      const menu = gameMenu.object?.evidence;
      return { open: menu?.open === true && menu.page === "options" };
    },
    configureControlsEvidence: () => ({
      open: false,
      ...configureControls.object?.evidence,
      error: configureControls.error,
    }),
    configureControls: () => configureControls.object,
  },
});
