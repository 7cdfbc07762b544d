/** What lies under a finger on the panels and dialogs of a game. Each probe runs the hit test that a click runs. */

import { skillTreeUnder } from "../hero/skill-tree.ts";
import { beltBoxAt } from "../hud/belt.ts";
import { pressTargetAt } from "../input/press-target.ts";
import { cubeBesideInventory, itemCellAt } from "../items/item-cells.ts";
import { openStash, stashPagesArt } from "../items/layouts.ts";
import { openNpcScreen } from "../npc/dialog.ts";
import { topDialog } from "../panels/dialogs.ts";
import { openPanelAt } from "../picking/pointer-owners.ts";
import { clientView } from "../state/client-view.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";

const inGame = ({ screen }: Shell) => screen === SCREEN.GAME;
const inLiveGame = (shell: Shell) => inGame(shell) && clientView(shell).live !== null;

export const touchProbes = (shell: Shell) => ({
  /** Whether a press at the point lands on a control of any screen, dialog, panel or the control panel. */
  isOnPressTarget: (x: number, y: number): boolean => pressTargetAt(shell, x, y) !== null,
  /** What lies over the world at the point. A dialog and a screen of the front end have every press. */
  coverAt(x: number, y: number): "modal" | "panel" | "hud" | null {
    if (!inGame(shell) || topDialog(shell)) return "modal";
    const panel = openPanelAt(shell, x, y);
    return panel === null || panel === "hud" ? panel : "panel";
  },
  /** In frame pixels. */
  touchPanelLayout() {
    if (!inLiveGame(shell)) return null;
    const stash = openStash(shell) && { coffrel: stashPagesArt(shell) !== null, gold: shell.stashPages.cfg.sharedGold };
    return structuredClone({ stash, cube: cubeBesideInventory(shell) });
  },
  touchItemAt: (x: number, y: number) => (inLiveGame(shell) ? (itemCellAt(shell, x, y)?.item?.id ?? 0) : 0),
  touchBeltItemAt: (x: number, y: number) => (inGame(shell) ? (beltBoxAt(shell, x, y)?.item?.id ?? 0) : 0),
  touchSkillAt: (x: number, y: number) => (inLiveGame(shell) ? (skillTreeUnder(shell, x, y)?.skill?.id ?? 0) : 0),
  touchShopItemAt: (x: number, y: number) => openNpcScreen(shell)?.offerAt([x, y]) ?? 0,
});
