/** What lies under a finger on the panels and dialogs of a game. Each probe runs the hit test that a click runs. */

import { ITEM_PAGE } from "../../engine/values.ts";
import { bodyLocAt, distanceTo, INVENTORY_PANEL_RECT, weaponTabHit } from "../../items/inventory-layout.ts";
import { inventoryItemAt } from "../../items/inventory-panel.ts";
import { gridItemAt } from "../../items/item-grid.ts";
import { type StashGeometry, storageGrid } from "../../items/stash-geometry.ts";
import type { Point, TargetMap } from "../../lib/scene.ts";
import { inRect } from "../../panel-basics/grid-cell.ts";
import { viewScale } from "../../panel-basics/hud-origin.ts";
import { hirelingCloseAt } from "../../panels/hireling/hireling-panel.ts";
import { canvasSize } from "../hero/panel-kit.ts";
import { isOverQuestControl } from "../hero/quest-log.ts";
import { isOverSkillButton, skillButtonTargets } from "../hero/skill-buttons.ts";
import { isOverSkillTreeControl, skillTreeUnder } from "../hero/skill-tree.ts";
import { waypointTargets } from "../hero/waypoint-menu.ts";
import { beltBoxAt } from "../hud/belt.ts";
import { isOverHelpClose } from "../hud/help-screen.ts";
import { goldCoinAt, goldControlAt } from "../items/gold-dialog.ts";
import { openCube, openInventory, openStash, panelPoint, stashPagesArt } from "../items/layouts.ts";
import { openNpcScreen } from "../npc/dialog.ts";
import { type DialogName, topDialog } from "../panels/dialogs.ts";
import { isShown, type SidePanelName } from "../panels/side-panels.ts";
import { openPanelAt } from "../picking/pointer-owners.ts";
import { partyControlAt } from "../social/party-screen.ts";
import { isOverTradeControl, tradeAnswerAt, tradeGrids } from "../social/trade.ts";
import { clientView } from "../state/client-view.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { shownControls, shownGameMenu } from "../state/slices/menus-state.ts";
import { npcTargets } from "./npc-probes.ts";

const inGame = ({ screen }: Shell) => screen === SCREEN.GAME;
const inLiveGame = (shell: Shell) => inGame(shell) && clientView(shell).live !== null;
const cubeBesideInventory = (shell: Shell) => (isShown(shell, "inventory") ? openCube(shell) : null);

export const touchProbes = (shell: Shell) => ({
  /** Whether the point is on a button of the dialog that is up; null while none is. */
  touchControlAt(x: number, y: number): boolean | null {
    const dialog = topDialog(shell);
    return dialog && DIALOG_CONTROLS[dialog](shell, x, y);
  },
  /** Whether the point is on a button of the panel there; null where no panel with such buttons lies. */
  touchPanelControlAt(x: number, y: number): boolean | null {
    if (!inGame(shell)) return null;
    if (isOverSkillButton(shell, x, y)) return true;
    const panel = openPanelAt(shell, x, y);
    return (panel && PANEL_CONTROLS[panel]?.(shell, x, y)) ?? null;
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

type HitTest = (shell: Shell, x: number, y: number) => boolean;

const DIALOG_CONTROLS: Readonly<Record<DialogName, HitTest>> = {
  controls: (shell, x, y) => shownControls(shell)?.isOverControl(x, y, ...canvasSize(shell)) ?? false,
  gameMenu: (shell, x, y) => shownGameMenu(shell)?.hitAt(x, y, ...canvasSize(shell)) ?? false,
  help: isOverHelpClose,
  // A press anywhere ends it.
  objectSpeech: () => true,
  goldDialog: (shell, x, y) => goldControlAt(shell, x, y) !== null,
  tradeRequest: (shell, x, y) => tradeAnswerAt(shell, x, y) !== null,
  conversation: (shell, x, y) => openNpcScreen(shell)?.isOverControl([x, y]) ?? false,
};

/** Null: the rules of `site/touch/snap-aim.ts` find the panel's buttons by its layout or by the other probes. */
const PANEL_CONTROLS: Readonly<Record<SidePanelName | "hud", HitTest | null>> = {
  hud: null,
  messageLog(shell, x, y) {
    const log = shell.chrome.messageLogRenderer;
    const point = [x, y, ...canvasSize(shell)] as const;
    return log !== null && (log.hitClose(...point) || log.hitScroll(...point) !== null);
  },
  hire: null,
  character: null,
  hireling: (shell, x, y) => hirelingCloseAt(x, y, ...canvasSize(shell)),
  quest: isOverQuestControl,
  party: (shell, x, y) => partyControlAt(shell, x, y) !== null,
  waypoint: null,
  shop: null,
  cube: null,
  stash: null,
  trade: isOverTradeControl,
  skills: isOverSkillTreeControl,
  inventory: null,
};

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
  const { shopTabs: tabs, shopButtons: buttons } = npcTargets(shell);
  const { waypoint } = waypointTargets(shell, ...size);
  const { skillSelect } = skillButtonTargets(shell, ...size);
  return {
    shop: tabs && buttons ? { tabs, buttons } : null,
    waypoint: waypoint ? waypointGroups(waypoint) : null,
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
