/** What lies under a finger on the panels and dialogs of a game. Each probe runs the hit test that a click runs. */

import { bodyLocAt } from "../../items/inventory-layout.ts";
import type { Point, TargetMap } from "../../lib/scene.ts";
import { distanceTo } from "../../panel-basics/grid-cell.ts";
import { viewScale } from "../../panel-basics/hud-origin.ts";
import { questControlAt } from "../hero/quest-log.ts";
import { isOnSkillIcon, skillButtonTargets } from "../hero/skill-buttons.ts";
import { skillTreeControlAt, skillTreeUnder } from "../hero/skill-tree.ts";
import { waypointTargets } from "../hero/waypoint-menu.ts";
import { beltBoxAt } from "../hud/belt.ts";
import { messageLogControlAt } from "../hud/messages.ts";
import { pressTargetAt } from "../input/press-owners.ts";
import { goldCoinAt } from "../items/gold-dialog.ts";
import { isOnWeaponTab, itemCellAt } from "../items/item-cells.ts";
import { openCube, openInventory, openStash, panelPoint, stashPagesArt } from "../items/layouts.ts";
import { openNpcScreen } from "../npc/conversation-screen.ts";
import { topDialog } from "../panels/dialogs.ts";
import { isShown } from "../panels/side-panels.ts";
import { openPanelAt } from "../picking/pointer-owners.ts";
import { clientView } from "../state/client-view.ts";
import { SCREEN } from "../state/screens.ts";
import { canvasSize, type Shell } from "../state/shell.ts";
import { npcTargets } from "./npc-probes.ts";

const inGame = ({ screen }: Shell) => screen === SCREEN.GAME;
const inLiveGame = (shell: Shell) => inGame(shell) && clientView(shell).live !== null;

/** The panels that `touchControlAt` knows. Where two are open, it answers for the first. */
const PROBED_PANELS = [
  ["messageLog", messageLogControlAt],
  ["quest", questControlAt],
  ["skills", skillTreeControlAt],
] as const;

export const touchProbes = (shell: Shell) => ({
  /** Whether a press at the point lands on a control of any screen, dialog, panel or the control panel. */
  isOnPressTarget: (x: number, y: number): boolean => pressTargetAt(shell, x, y) !== null,
  /** For scripts: the same for the dialog that is up, or else for one of `PROBED_PANELS`; null while none is open. */
  touchControlAt(x: number, y: number): boolean | null {
    if (!inGame(shell)) return null;
    const controlAt = topDialog(shell) ? pressTargetAt : PROBED_PANELS.find(([name]) => isShown(shell, name))?.[1];
    return controlAt ? controlAt(shell, x, y) !== null : null;
  },
  /** What lies over the world at the point. A screen of the front end, a dialog and a skill's icon have every press. */
  coverAt(x: number, y: number): "modal" | "panel" | "hud" | null {
    if (!inGame(shell) || topDialog(shell) || isOnSkillIcon(shell, { x, y })) return "modal";
    const panel = openPanelAt(shell, x, y);
    return panel === null || panel === "hud" ? panel : "panel";
  },
  /** In frame pixels. The page doesn't call it. */
  touchPanelLayout() {
    if (!inLiveGame(shell)) return null;
    const stash = openStash(shell) && { coffrel: stashPagesArt(shell) !== null, gold: shell.stashPages.cfg.sharedGold };
    return structuredClone({ stash, cube: isShown(shell, "inventory") ? openCube(shell) : null });
  },
  touchPanelTargets: () => (inLiveGame(shell) ? panelTargets(shell) : null),
  touchItemAt: (x: number, y: number) => (inLiveGame(shell) ? (itemCellAt(shell, x, y)?.item?.id ?? 0) : 0),
  touchBeltItemAt: (x: number, y: number) => (inGame(shell) ? (beltBoxAt(shell, x, y)?.item?.id ?? 0) : 0),
  touchSkillAt: (x: number, y: number) => (inLiveGame(shell) ? (skillTreeUnder(shell, x, y)?.skill?.id ?? 0) : 0),
  touchShopItemAt: (x: number, y: number) => openNpcScreen(shell)?.offerAt([x, y]) ?? 0,
  touchGoldAt: (x: number, y: number) => (inGame(shell) ? goldCoinAt(shell, x, y) : null),
  /** `gap` is the distance to the nearest equipment slot, in canvas pixels. */
  touchWeaponTabAt(x: number, y: number) {
    const layout = inGame(shell) && openInventory(shell);
    if (!layout) return null;
    const point = panelPoint(shell, x, y);
    const gap = Math.min(...Object.values(layout.slots).map((slot) => distanceTo(slot, ...point)));
    return {
      tab: isOnWeaponTab(shell, layout, ...point),
      slot: bodyLocAt(layout, ...point) !== null,
      gap: gap * viewScale(...canvasSize(shell)),
    };
  },
});

function panelTargets(shell: Shell) {
  const size = canvasSize(shell);
  const { shopTabs: tabs, shopButtons: buttons, npcMenu: npc = null } = npcTargets(shell);
  const { waypoint } = waypointTargets(shell, ...size);
  const { skillSelect } = skillButtonTargets(shell, ...size);
  return {
    shop: tabs && buttons ? { tabs, buttons } : null,
    waypoint: waypoint ? waypointGroups(waypoint) : null,
    npc,
    skills: skillSelect && shell.chrome.skillSelect?.open ? (skillSelect.skills as TargetMap) : null,
  };
}

/** Sorts the menu's "tab1", "row0" and "close" by kind. */
export function waypointGroups(targets: TargetMap) {
  const numbered = (kind: string) =>
    Object.entries(targets).flatMap(([name, at]) =>
      name.startsWith(kind) ? [[name.slice(kind.length), at] as const] : [],
    );
  return {
    tabs: Object.fromEntries(numbered("tab")) as TargetMap,
    close: targets.close as Point,
    rows: numbered("row").map(([, at]) => at),
  };
}
