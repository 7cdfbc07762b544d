/** The game menu and the key binding panel. */
import type { Shell } from "../state/shell.ts";

export const menuProbes = ({ menus: { gameMenu, configureControls } }: Shell) => ({
  get gameMenuEvidence() {
    return { open: false, ...gameMenu.object?.evidence, error: gameMenu.error };
  },
  get optionsEvidence() {
    const menu = gameMenu.object?.evidence;
    return { open: menu?.open === true && menu.page === "options" };
  },
  get configureControlsEvidence() {
    return { open: false, ...configureControls.object?.evidence, error: configureControls.error };
  },
  get configureControls() {
    return configureControls.object;
  },
});
