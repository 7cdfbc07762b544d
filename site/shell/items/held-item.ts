/** The item on the cursor, and the scroll or tome whose spell waits for a target. Both are the server's state. */
import { ITEM_FLAG } from "../../engine/values.ts";
import type { PointerContext } from "../../hud/hover-target.ts";
import type { HeldItem } from "../../items/grid-place.ts";
import type { GridHover } from "../../items/item-grid.ts";
import { realmWorldData } from "../joined/game-models.ts";
import { hoverPoint } from "../picking/pointer-owners.ts";
import { clientView } from "../state/client-view.ts";
import { sceneIsShown } from "../state/current-game.ts";
import type { Shell } from "../state/shell.ts";
import { panelPoint } from "./layouts.ts";

const listedItem = (shell: Shell, id: number) => shell.game.snapshot.items.find((item) => item.id === id);

export function heldItem(shell: Shell): HeldItem | null {
  const id = clientView(shell).pointerItem();
  return id === 0 ? null : (listedItem(shell, id) ?? { id });
}

/** What the item grids need for their boxes. */
export function gridBoxHover(shell: Shell): GridHover {
  const { x, y } = hoverPoint(shell);
  return {
    pointer: panelPoint(shell, x, y),
    cursorItem: heldItem(shell),
    itemBoxState: clientView(shell).itemBoxState,
  };
}

/** Returns the id of the item whose spell waits for a target; 0 for none. */
function armedItem(shell: Shell): number {
  const inUse = sceneIsShown(shell) ? realmWorldData(shell).useItem : null;
  const item = inUse && listedItem(shell, inUse.id);
  return item && item.itemFlags & ITEM_FLAG.aiming ? item.id : 0;
}

export const targetingCursor = (shell: Shell): PointerContext | null =>
  armedItem(shell) ? { kind: "identify" } : null;
