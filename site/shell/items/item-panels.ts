/** Builds and draws the inventory, the stash and the cube. */

import { ITEM_PAGE } from "../../engine/values.ts";
import { pageLabel } from "../../items/coffrel-settings.ts";
import { createStashGoldRenderer } from "../../items/gold-dialog-renderer.ts";
import { createInventoryPanelRenderer } from "../../items/inventory-panel.ts";
import type { PointedItem } from "../../items/item-grid.ts";
import type { StorageWindow } from "../../items/realm-storage-input.ts";
import { createStashPanelRenderer } from "../../items/storage-panel.ts";
import { liveSet } from "../../saves/stash-pages.ts";
import type { GameFrame } from "../display/game-frame.ts";
import { langIdx, langStr, snapOr } from "../display/snap-or.ts";
import { pressedToken } from "../state/buttons.ts";
import { clientView } from "../state/client-view.ts";
import { clear, ensure } from "../state/lazy.ts";
import { engineOf, gameText, readerOf, type Shell } from "../state/shell.ts";
import { attemptDraw } from "../state/slices/frame-state.ts";
import { drawSlot } from "../state/slices/items-state.ts";
import { gridBoxHover } from "./held-item.ts";
import { itemTip } from "./item-tips.ts";
import { openCube, openInventory, openStash, stashPagesArt, syncInventoryLayout } from "./layouts.ts";

export function buildInventoryPanel(shell: Shell, fresh: boolean): void {
  const { items, page } = shell;
  if (!fresh && items.inventoryPanelRenderer) return;
  items.inventoryPanelRenderer = createInventoryPanelRenderer(readerOf(shell), page.document);
  items.inventoryLayout = null;
}

function stashPageLabel(shell: Shell) {
  const { pages, cfg } = shell.stashPages;
  return stashPagesArt(shell) && pageLabel(pages?.showShared ?? false, pages ? liveSet(pages).shown : 0, cfg);
}

/** The most gold that the stash can hold; 0 when unknown. */
function stashLimit(shell: Shell): number {
  const engine = engineOf(shell);
  return engine.has("q9_session_stash_gold") ? engine.call("q9_session_stash_gold", 1) : 0;
}

/** A failed build leaves its text in the slot; the game goes on without that window. */
export function buildStoragePanels(shell: Shell, fresh: boolean): void {
  const { stash, cube, gold } = shell.items;
  const { document } = shell.page;
  const read = readerOf(shell);
  for (const slot of [stash, cube, gold]) if (fresh || !slot.object) clear(slot);
  ensure(stash, () =>
    createStashPanelRenderer(read, document, {
      string: (index) => langIdx(shell, index),
      stashGold: () => ({ balance: clientView(shell).stashBalance(), limit: stashLimit(shell) }),
      pageLabel: () => stashPageLabel(shell),
    }),
  );
  ensure(cube, () =>
    createStashPanelRenderer(read, document, {
      page: ITEM_PAGE.cube,
      transmute: gameText(shell, "Transmute") || "Transmute",
    }),
  );
  ensure(gold, () => createStashGoldRenderer(read, document, (key) => langStr(shell, key)));
}

/** A failure costs this panel alone: the frame goes on. */
export function drawInventory(shell: Shell, frame: GameFrame): void {
  shell.items.inventoryPanelEvidence = null;
  try {
    drawInventoryPanel(shell, frame);
    shell.items.inventoryPanelError = "";
  } catch (error) {
    shell.items.inventoryPanelError = String(error);
  }
}

function drawInventoryPanel(shell: Shell, { ctx, w, h, view, snapshot, live }: GameFrame): void {
  const { items } = shell;
  if (!items.inventoryPanelRenderer) return;
  syncInventoryLayout(shell);
  const layout = openInventory(shell);
  if (!layout) return;
  items.inventoryPanelEvidence = items.inventoryPanelRenderer.draw(ctx, w, h, {
    act: snapshot.act,
    layout,
    items: snapshot.items,
    weaponSet: view.weaponSet(),
    weaponHands: view.weaponHands(),
    hover: gridBoxHover(shell),
    gold: live ? snapOr(shell, "playerGold", view.playerGold) : 0,
    goldPressed: pressedToken(shell) === "inventory-gold",
    closePressed: pressedToken(shell) === "inventory-close",
  });
}

function pointedItem({ items, social }: Shell): PointedItem | null {
  const offers = social.tradePanel.drawn?.panel;
  const panels = [items.cube.drawn, offers?.own, offers?.theirs, items.stash.drawn, items.inventoryPanelEvidence];
  return panels.find((drawn) => drawn?.pointed)?.pointed ?? null;
}

export function drawItemTooltip(shell: Shell, { ctx, snapshot }: GameFrame): void {
  const { items } = shell;
  items.tooltip = null;
  const [renderer, pointed] = [items.inventoryPanelRenderer, pointedItem(shell)];
  if (!renderer || !pointed) return;
  const draw = () => renderer.drawTooltip(ctx, snapshot.act, pointed, itemTip(shell, pointed.item));
  items.tooltip = attemptDraw(draw).drawn;
}

function drawStorage(
  shell: Shell,
  frame: GameFrame,
  name: "stash" | "cube",
  open: (shell: Shell) => StorageWindow | null,
): void {
  const { ctx, w, h, snapshot } = frame;
  drawSlot(shell.items[name], (renderer) => {
    const geometry = open(shell)?.geometry;
    if (!geometry) return null;
    const { items, act } = snapshot;
    const closePressed = pressedToken(shell) === `${name}-close`;
    return renderer.draw(ctx, w, h, { geometry, items, act, closePressed, hover: gridBoxHover(shell) });
  });
}

export const drawStash = (shell: Shell, frame: GameFrame): void => drawStorage(shell, frame, "stash", openStash);
export const drawCube = (shell: Shell, frame: GameFrame): void => drawStorage(shell, frame, "cube", openCube);
