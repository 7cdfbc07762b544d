/** What the HUD drew in the last frame. */
import { helpMenuSeen, resetHelpMenu } from "../hud/help-seen.ts";
import { wornBelt } from "../hud/hud-reads.ts";
import type { Shell } from "../state/shell.ts";

const copyOf = <T extends object>(record: T | null): T | null => record && { ...record };

export const hudProbes = (shell: Shell) => ({
  read: {
    controlPanelEvidence: () => copyOf(shell.hud.controlPanelEvidence),
    hudTip: () => shell.hud.hudTip,
    orbReadoutEvidence: () => shell.hud.orbReadoutEvidence,
    beltEvidence: () => copyOf(shell.hud.beltEvidence),
    beltTooltipEvidence: () => shell.hud.beltTooltipEvidence,
    beltHudBoxes: () => wornBelt(shell)?.beltHudBoxes ?? null,
    wideFrameEvidence: () => shell.hud.wideFrameEvidence,
    widemantle() {
      const { widemantleArt, widemantleError: error } = shell.hud;
      return widemantleArt || error ? { ready: widemantleArt !== null, error } : null;
    },
    deathScreenEvidence: () => ({ ...shell.hud.deathScreenEvidence, error: shell.hud.deathScreen.error }),
    hudHelpEvidence: () => copyOf(shell.hud.hudHelpEvidence),
    hudHelpError: () => shell.hud.hudHelpError,
    groundLabelError: () => shell.hud.groundLabelError,
    helpMenuSeen: () => helpMenuSeen(shell),
  },
  resetHelpMenu: () => resetHelpMenu(shell),
});
