/** The inventory, the stash, the cube and the gold dialog: what they drew, and where their cells and controls are. */

import { STAT } from "../../engine/packets/server-packets.ts";
import { ITEM_PAGE } from "../../engine/values.ts";
import { buttonRect, extraButtons } from "../../items/coffrel-stash-ui.ts";
import { INVENTORY_PANEL_RECT } from "../../items/inventory-layout.ts";
import { itemTooltipSpec } from "../../items/item-tooltip.ts";
import { storageGrid, transmuteRect } from "../../items/storage-layout.ts";
import type { TargetMap } from "../../lib/scene.ts";
import { cellsRect, type GridGeometry, type Rect } from "../../panel-basics/grid-cell.ts";
import { canvasCentre } from "../../panel-basics/hud-origin.ts";
import { CHROME_ART } from "../../panel-basics/panel-chrome.ts";
import { expectedThings } from "../items/expected.ts";
import { itemCode, itemTip, tipFields } from "../items/item-tips.ts";
import { openCube, openInventory, openStash, stashPagesArt } from "../items/layouts.ts";
import { isOpen } from "../panels/side-panels.ts";
import { clientView } from "../state/client-view.ts";
import type { Shell } from "../state/shell.ts";
import type { ItemsState } from "../state/slices/items-state.ts";

export function itemProbes(shell: Shell) {
  const { items } = shell;
  const { stash, cube, gold } = items;
  return {
    read: {
      carriedItems() {
        const all = shell.game.snapshot.items;
        return all
          .filter(({ invPage }) => invPage !== ITEM_PAGE.none)
          .map((item) => {
            const { id, invPage, bodyLoc } = item;
            return { id, code: itemCode(item), invPage, bodyLoc, name: itemTip(shell, item).name };
          });
      },
      inventoryLayout: () => structuredClone(items.inventoryLayout),
      inventoryPanelRect: () => items.inventoryPanelRenderer && { ...INVENTORY_PANEL_RECT },
      inventoryPanelError: () => items.inventoryPanelError,
      inventoryPanelEvidence() {
        const drawn = items.inventoryPanelEvidence;
        return drawn && { ...drawn, tooltip: items.tooltip, error: items.inventoryPanelRenderer?.error };
      },
      stashGeometry: () => structuredClone(openStash(shell)?.geometry ?? null),
      stashPanelRect: () => structuredClone(openStash(shell)?.panel ?? null),
      stashEvidence() {
        const goldDrawn = (gold.drawn || stash.drawn) && {
          ...gold.object?.coins,
          coin: CHROME_ART.gold,
          bank: clientView(shell).goldStat(STAT.stashGold),
          modal: gold.drawn,
        };
        return structuredClone({
          open: isOpen(shell, "stash"),
          error: [stash.error, cube.error && `cube: ${cube.error}`].filter(Boolean).join(" "),
          drawn: stash.drawn,
          art: stash.object?.evidence ?? null,
          gold: { error: gold.error, drawn: goldDrawn, art: gold.object?.controls ?? null },
        });
      },
      cubeEvidence() {
        const geometry = openCube(shell)?.geometry ?? null;
        return structuredClone({ open: isOpen(shell, "cube"), error: cube.error, drawn: cube.drawn, geometry });
      },
      lastGridToBelt: () => items.lastGridToBelt,
      /** What the hero will hold once the server has answered all that was sent; 0 for nothing. */
      expectedHand: () => expectedThings(shell).held?.id ?? 0,
      /** A request that fills or empties the hand is under way. */
      handWaits: () => (expectedThings(shell).held?.id ?? 0) !== clientView(shell).cursorItem(),
    },
    write: {
      lastGridToBelt(move: ItemsState["lastGridToBelt"]) {
        items.lastGridToBelt = move;
      },
    },
    /** With a cost, the tooltip ends in that price in place of what a shop would pay. */
    tooltipSpec(id: number, cost = 0, code = "") {
      const item = shell.game.snapshot.items.find((one) => one.id === id);
      const fields = { ...tipFields(shell, id, code), ...(item && itemTip(shell, item)) };
      return itemTooltipSpec(cost > 0 ? { ...fields, sellLabel: fields.costLabel ?? "", sell: cost } : fields);
    },
  };
}

/** The cells by "column,row". */
export const cellRects = (grid: GridGeometry): Record<string, Rect> =>
  Object.fromEntries(
    Array.from({ length: grid.columns * grid.rows }, (_, i) => {
      const [column, row] = [i % grid.columns, Math.floor(i / grid.columns)];
      return [`${column},${row}`, cellsRect(grid, column, row, 1, 1)];
    }),
  );

function goldRects(shell: Shell): Record<string, Rect> | null {
  const renderer = shell.items.gold.object;
  if (!renderer) return null;
  if (shell.items.stashGoldDialog) return { ...renderer.controls, modal: { left: 0, top: 0, width: 800, height: 600 } };
  const { deposit, withdraw } = renderer.coins;
  const [inventory, stash] = [openInventory(shell), openStash(shell)];
  return (inventory || stash) && { ...(inventory && { deposit }), ...(stash && { withdraw }) };
}

/** The buttons of the extra stash pages. */
function stashButtons(shell: Shell): Record<string, Rect> {
  const names = stashPagesArt(shell) ? extraButtons(shell.stashPages.cfg) : [];
  return Object.fromEntries(names.map((name) => [name, buttonRect(name)]));
}

export function itemTargets(shell: Shell, w: number, h: number): Record<string, TargetMap> {
  const centre = (rect: Rect) => canvasCentre({ ...rect, x: rect.left, y: rect.top }, w, h);
  const centres = (rects: Readonly<Record<string, Rect>>): TargetMap =>
    Object.fromEntries(Object.entries(rects).map(([name, rect]) => [name, centre(rect)]));
  const [inventory, stash, gold] = [openInventory(shell), openStash(shell), goldRects(shell)];
  const cube = openCube(shell);
  return {
    ...(inventory && { inventoryGrid: centres(cellRects(inventory.grid)), inventorySlots: centres(inventory.slots) }),
    ...(stash && {
      stashGrid: centres(cellRects(storageGrid(stash.geometry))),
      stashButtons: centres(stashButtons(shell)),
    }),
    ...(cube && {
      cubeGrid: centres(cellRects(storageGrid(cube.geometry))),
      cubeButtons: centres({ transmute: transmuteRect(cube.geometry) }),
    }),
    ...(gold && { stashGold: centres(gold) }),
  };
}
