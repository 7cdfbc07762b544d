/** What lies under a finger on the panels and dialogs of a game. Each probe runs the hit test that a click runs. */

import { ITEM_PAGE } from "../../engine/values.ts";
import { bodyLocAt, distanceTo, INVENTORY_PANEL_RECT, weaponTabHit } from "../../items/inventory-layout.ts";
import { inventoryItemAt } from "../../items/inventory-panel.ts";
import { gridItemAt } from "../../items/item-grid.ts";
import { type StashGeometry, storageGrid } from "../../items/stash-geometry.ts";
import type { Point, TargetMap } from "../../lib/scene.ts";
import { inRect } from "../../panel-basics/grid-cell.ts";
import { viewScale } from "../../panel-basics/hud-origin.ts";
import { canvasSize } from "../hero/panel-kit.ts";
import { isOverQuestControl } from "../hero/quest-log.ts";
import { skillButtonTargets } from "../hero/skill-buttons.ts";
import { isOverSkillTreeControl, skillTreeUnder } from "../hero/skill-tree.ts";
import { waypointTargets } from "../hero/waypoint-menu.ts";
import { beltBoxAt } from "../hud/belt.ts";
import { isOverHelpClose } from "../hud/help-screen.ts";
import { goldCoinAt, goldControlAt } from "../items/gold-dialog.ts";
import { openCube, openInventory, openStash, panelPoint, stashPagesArt } from "../items/layouts.ts";
import { openNpcScreen } from "../npc/dialog.ts";
import { isShown } from "../panels/side-panels.ts";
import { tradeGrids } from "../social/trade.ts";
import { clientView } from "../state/client-view.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { shownControls, shownGameMenu } from "../state/slices/menus-state.ts";
import { npcTargets } from "./npc-probes.ts";

const inGame = ({ screen }: Shell) => screen === SCREEN.GAME;
const inLiveGame = (shell: Shell) => inGame(shell) && clientView(shell).live !== null;
const cubeBesideInventory = (shell: Shell) => (isShown(shell, "inventory") ? openCube(shell) : null);

export const touchProbes = (shell: Shell) => ({
  /** Whether the point is on a button of the topmost dialog; null when none is up. */
  touchControlAt(x: number, y: number): boolean | null {
    if (!inGame(shell)) return null;
    for (const dialog of DIALOGS) {
      const onButton = dialog(shell, x, y);
      if (onButton != null) return onButton;
    }
    return null;
  },
  /** In frame pixels. */
  touchPanelLayout() {
    if (!inLiveGame(shell)) return null;
    const stash = openStash(shell) && { coffrel: stashPagesArt(shell) !== null, gold: shell.stashPages.cfg.sharedGold };
    return structuredClone({ stash, cube: cubeBesideInventory(shell) });
  },
  touchPanelTargets: () => (inLiveGame(shell) ? panelTargets(shell) : null),
  touchItemAt: (x: number, y: number) => (inLiveGame(shell) ? (itemAt(shell, ...panelPoint(shell, x, y))?.id ?? 0) : 0),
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
      tab: weaponTabHit(layout, ...point),
      slot: bodyLocAt(layout, ...point) !== null,
      gap: gap * viewScale(...canvasSize(shell)),
    };
  },
});

/** Returns whether the point is on one of its buttons, or nothing while it isn't up. */
type Dialog = (shell: Shell, x: number, y: number) => boolean | null | undefined;

const npcBox: Dialog = (shell, x, y) => {
  const box = openNpcScreen(shell)?.box();
  return box && Boolean(box.entryAt(x, y));
};

const messageLog: Dialog = (shell, x, y) => {
  const log = isShown(shell, "messageLog") ? shell.chrome.messageLogRenderer : null;
  const point = [x, y, ...canvasSize(shell)] as const;
  return log && (log.hitClose(...point) || Boolean(log.hitScroll(...point)));
};

/** From top to bottom. */
const DIALOGS: readonly Dialog[] = [
  (shell, x, y) => (openNpcScreen(shell)?.confirmOpen ? npcBox(shell, x, y) : null),
  (shell, x, y) => (shell.items.stashGoldDialog ? goldControlAt(shell, x, y) !== null : null),
  npcBox,
  (shell, x, y) => shownControls(shell)?.isOverControl(x, y, ...canvasSize(shell)),
  (shell, x, y) => shownGameMenu(shell)?.hitAt(x, y, ...canvasSize(shell)),
  (shell, x, y) => (shell.panels.helpVisible && shell.chrome.helpRenderer ? isOverHelpClose(shell, x, y) : null),
  messageLog,
  isOverQuestControl,
  isOverSkillTreeControl,
];

/** Takes a point of the frame. The topmost panel there answers, even with an empty cell. */
function itemAt(shell: Shell, x: number, y: number) {
  const items = clientView(shell).snapshot?.items ?? [];
  const [cube, stash, inventory] = [cubeBesideInventory(shell), openStash(shell), openInventory(shell)];
  if (cube && inRect(cube.panel, x, y)) return gridItemAt(storageGrid(cube.geometry), ITEM_PAGE.cube, items, x, y);
  if (stash && inRect(stash.panel, x, y)) return gridItemAt(storageGrid(stash.geometry), ITEM_PAGE.stash, items, x, y);
  if (inventory && inRect(INVENTORY_PANEL_RECT, x, y)) return inventoryItemAt(inventory, items, x, y);
  const offers = isShown(shell, "trade") ? tradeGrids(shell) : null;
  if (!offers) return null;
  const offered = (grid: StashGeometry, page: number) => gridItemAt(storageGrid(grid), page, items, x, y);
  return offered(offers.own, ITEM_PAGE.ownOffer) ?? offered(offers.theirs, ITEM_PAGE.partnerOffer);
}

function panelTargets(shell: Shell) {
  const size = canvasSize(shell);
  const { shopTabs: tabs, shopButtons: buttons, npcMenu } = npcTargets(shell);
  const { waypoint } = waypointTargets(shell, ...size);
  const { skillSelect } = skillButtonTargets(shell, ...size);
  return {
    shop: tabs && buttons ? { tabs, buttons } : null,
    waypoint: waypoint ? waypointGroups(waypoint) : null,
    npc: npcMenu ?? null,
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
