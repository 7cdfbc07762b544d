/** What the HUD drew in the last frame. */
import { helpMenuSeen, resetHelpMenu } from "../hud/help-seen.ts";
import { wornBelt } from "../hud/hud-reads.ts";
import type { Shell } from "../state/shell.ts";

const copyOf = <T extends object>(record: T | null): T | null => record && { ...record };

export const hudProbes = (shell: Shell) => ({
  get controlPanelEvidence() {
    return copyOf(shell.hud.controlPanelEvidence);
  },
  get hudTip() {
    return shell.hud.hudTip;
  },
  get orbReadoutEvidence() {
    return shell.hud.orbReadoutEvidence;
  },
  get beltEvidence() {
    return copyOf(shell.hud.beltEvidence);
  },
  get beltTooltipEvidence() {
    return shell.hud.beltTooltipEvidence;
  },
  get beltHudBoxes() {
    return wornBelt(shell)?.beltHudBoxes ?? null;
  },
  get wideFrameEvidence() {
    return shell.hud.wideFrameEvidence;
  },
  get widemantle() {
    const { widemantleArt, widemantleError: error } = shell.hud;
    return widemantleArt || error ? { ready: widemantleArt !== null, error } : null;
  },
  get deathScreenEvidence() {
    return { ...shell.hud.deathScreenEvidence, error: shell.hud.deathScreen.error };
  },
  get hudHelpEvidence() {
    return copyOf(shell.hud.hudHelpEvidence);
  },
  get hudHelpError() {
    return shell.hud.hudHelpError;
  },
  get groundLabelError() {
    return shell.hud.groundLabelError;
  },
  get helpMenuSeen() {
    return helpMenuSeen(shell);
  },
  resetHelpMenu: () => resetHelpMenu(shell),
});
