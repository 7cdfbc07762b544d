/** Handles a press that no other owner took: it hits an open panel's background, or becomes a command in the world. */

import { ITEM_PAGE } from "../../engine/values.ts";
import { gridItemAt } from "../../items/item-grid.ts";
import { isEnemy, isWalkedTo, refOf } from "../../joined/actions/pick.ts";
import { isDown, LEFT_BUTTON, RIGHT_BUTTON } from "../../lib/mouse-buttons.ts";
import { openInventory, panelPoint } from "../items/layouts.ts";
import { realmInput } from "../joined/action-sender.ts";
import { capturePointer } from "../state/buttons.ts";
import { clientView } from "../state/client-view.ts";
import { isPrimary, type PointerInput, type Press } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";
import { isHeld } from "../state/slices/input-state.ts";
import { heldPointerCanRetargetWorld, openPanelAt } from "./pointer-owners.ts";
import { HAND_MS } from "./recently-shown.ts";
import { pointerWorldAt } from "./under-pointer.ts";

/** Records what lay under a primary press on the world, and never takes the press. */
export function noteAim(shell: Shell, press: Press): boolean {
  const { x, y, record } = press;
  if (!isPrimary(press) || !clientView(shell).live || openPanelAt(shell, x, y)) return false;
  const at = pointerWorldAt(shell, x, y);
  const hit = realmInput(shell).pick(x, y);
  record.aim = {
    world: [at.x, at.y],
    hostile: hit?.kind === "monster" ? hit.unit.guid : 0,
    itemId: hit?.kind === "item" ? hit.unit.id : 0,
  };
  if (hit?.kind === "npc" || hit?.kind === "object" || hit?.kind === "warp") shell.input.asked = refOf(hit).guid;
  return false;
}

/** Nothing behind an open panel can be clicked. */
export function pressPanelBackground(shell: Shell, { x, y, record }: Press): boolean {
  const panel = openPanelAt(shell, x, y);
  if (panel) record.spent = isOnCarriedItem(shell, x, y) ? "swallowed" : `panel:${panel}`;
  return panel !== null;
}

function isOnCarriedItem(shell: Shell, x: number, y: number): boolean {
  const grid = openInventory(shell)?.grid;
  const items = shell.game.snapshot.items;
  return !!grid && gridItemAt(grid, ITEM_PAGE.inventory, items, ...panelPoint(shell, x, y)) !== null;
}

export function pressWorld(shell: Shell, { event, x, y, record }: Press): boolean {
  const { input } = shell;
  record.spent = "world";
  // A machine that stutters may hear of the key's release before the next update.
  const stand = isHeld(shell, "Stand Still");
  input.commands.pointer(x, y, event.button, false, input.lastPress?.isSecond, stand);
  if (event.button === LEFT_BUTTON) {
    input.worldPointerHeld = true;
    capturePointer(shell, event);
  } else if (event.button === RIGHT_BUTTON && heldPointerCanRetargetWorld(shell, x, y)) {
    input.worldRightPointerHeld = true;
    capturePointer(shell, event);
  }
  return true;
}

/**
 * A press that came too early to count leads the hero once its player has seen the ground, if the button is still down.
 * What came to lie under it is neither taken nor entered.
 */
export function takeEarlyPress(shell: Shell): void {
  const { input, page } = shell;
  const { commands, earlyPress, pointer } = input;
  if (!earlyPress || page.now() - earlyPress.event.timeStamp < HAND_MS) return;
  const hit = realmInput(shell).pick(pointer.x, pointer.y);
  if (!hit || !(isWalkedTo(hit) || isEnemy(hit)) || !heldPointerCanRetargetWorld(shell, pointer.x, pointer.y)) return;
  input.earlyPress = null;
  earlyPress.record.spent = "world";
  input.worldPointerHeld = true;
  commands.pointer(pointer.x, pointer.y, LEFT_BUTTON);
  capturePointer(shell, earlyPress.event);
}

/** A button that went down on the world follows the pointer. */
export function steerHeldButtons(shell: Shell, { event, x, y }: PointerInput): void {
  const { commands, worldPointerHeld, worldRightPointerHeld } = shell.input;
  const left = worldPointerHeld && isDown(event.buttons, LEFT_BUTTON);
  const right = worldRightPointerHeld && isDown(event.buttons, RIGHT_BUTTON);
  if (!(left || right) || !heldPointerCanRetargetWorld(shell, x, y)) return;
  if (left) commands.pointer(x, y, LEFT_BUTTON, true);
  if (right) commands.pointer(x, y, RIGHT_BUTTON, true);
}

/** The holds belong to no pointer: any release of their button ends them. */
export function endWorldHold({ input }: Shell, { event }: PointerInput): void {
  if (event.button === LEFT_BUTTON) {
    input.worldPointerHeld = false;
    input.earlyPress = null;
  }
  if (event.button !== RIGHT_BUTTON) return;
  input.worldRightPointerHeld = false;
  input.commands.cancelHeldSecondary();
}
