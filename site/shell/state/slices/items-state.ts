/** The item panels of a game: the inventory, the stash, the cube and the gold dialog. Their open flags are in `panels`. */

import type { StashGoldDialogState, StashGoldRenderer } from "../../../items/gold-dialog-renderer.ts";
import type { InventoryLayout } from "../../../items/inventory-layout.ts";
import type { InventoryDraw, InventoryPanelRenderer } from "../../../items/inventory-panel.ts";
import { createItemPropertyCache } from "../../../items/item-property-cache.ts";
import type { DrawnTooltip } from "../../../items/item-tooltip.ts";
import type { StashGeometry } from "../../../items/storage-layout.ts";
import type { StashPanelRenderer, StorageDraw } from "../../../items/storage-panel.ts";
import type { createItemTips } from "../../../joined/item-tips.ts";
import type { TouchTextEntry } from "../../../phone/touch-text-entry.ts";
import { dropButton } from "../buttons.ts";
import { type Lazy, lazy, none } from "../lazy.ts";
import type { Shell } from "../shell.ts";

/** A renderer, why its build or its last draw failed, and what that draw did. */
interface PanelSlot<Renderer, Drawn> extends Lazy<Renderer> {
  drawn: Drawn | null;
}

/** Ends with the game. */
export const newGameItems = () => ({
  inventoryPanelEvidence: none<InventoryDraw>(),
  /** The layout of the hero whom `inventoryLayoutKey` names; null while it isn't known. */
  inventoryLayout: none<InventoryLayout>(),
  inventoryLayoutKey: "",
  /** As the engine gave them. */
  stashLayout: none<StashGeometry>(),
  cubeLayout: none<StashGeometry>(),
  /** Of the item under the pointer, on whichever panel. */
  tooltip: none<DrawnTooltip & { readonly id: number }>(),
  /** Null while it is closed. */
  stashGoldDialog: none<StashGoldDialogState>(),
  /** While an arrow of the dialog is held: returns what to add to the amount in this frame. */
  stashGoldSpinnerRepeat: none<(now: number) => number>(),

  /** The last Shift-click that sent an item to the belt. */
  lastGridToBelt: none<{ readonly itemId: number; readonly sent: boolean }>(),
  /** What the engine's session said about items. */
  propertyCache: createItemPropertyCache(),
  /** Words the items of a joined game; built on first use. */
  realmTips: none<ReturnType<typeof createItemTips>>(),
});

export const panelSlot = <Renderer, Drawn>(): PanelSlot<Renderer, Drawn> => ({ ...lazy<Renderer>(), drawn: null });

export const createItemsState = () => ({
  ...newGameItems(),
  inventoryPanelRenderer: none<InventoryPanelRenderer>(),
  /** Why the inventory's last draw failed. */
  inventoryPanelError: "",

  stash: panelSlot<StashPanelRenderer, StorageDraw>(),
  cube: panelSlot<StashPanelRenderer, StorageDraw>(),

  gold: panelSlot<StashGoldRenderer, ReturnType<StashGoldRenderer["draw"]>>(),
  /** A phone's keyboard for the amount in the dialog; null before its first use. */
  amountEntry: none<TouchTextEntry>(),
});

export type ItemsState = ReturnType<typeof createItemsState>;

export function closeStashGold(shell: Shell): void {
  shell.social.trade?.goldClosed();
  shell.items.stashGoldDialog = null;
  dropButton(shell, "gold-dialog");
}

/** Draws with the slot's renderer, if it has one. A failure costs this panel alone, and leaves its text in the slot. */
export function drawSlot<Renderer, Drawn>(
  slot: PanelSlot<Renderer, Drawn>,
  draw: (renderer: Renderer) => Drawn | null,
): void {
  slot.drawn = null;
  if (!slot.object) return;
  try {
    slot.drawn = draw(slot.object);
    slot.error = "";
  } catch (error) {
    slot.error = String(error);
  }
}
