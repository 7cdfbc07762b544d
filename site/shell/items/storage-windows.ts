/** Opens and closes the stash and the cube. They open when the game says so, and close once it has been told. */
import { WINDOW_BUTTON } from "../../engine/packets/client-packets.ts";
import { MOST_RECORDS } from "../../engine/records/limits.ts";
import { dropButton } from "../state/buttons.ts";
import { commandButton } from "../state/client-view.ts";
import { engineOf, type Shell } from "../state/shell.ts";

const UI_UPDATE = Object.freeze({ openStash: 16, closeStash: 17, openCube: 21 });

export function closeStashGold(shell: Shell): void {
  shell.social.trade?.goldClosed();
  shell.items.stashGoldDialog = null;
  dropButton(shell, "gold-dialog");
}

/** Closes the stash without telling the game. */
export function hideStash(shell: Shell): void {
  shell.panels.stashOpen = false;
  closeStashGold(shell);
}

export function applyUiUpdate(shell: Shell, code: number): void {
  const { panels } = shell;
  if (code === UI_UPDATE.openStash) panels.stashOpen = panels.inventoryVisible = true;
  if (code === UI_UPDATE.openCube) panels.cubeOpen = panels.inventoryVisible = true;
  if (code !== UI_UPDATE.closeStash) return;
  hideStash(shell);
  panels.inventoryVisible = false;
}

/** Returns whether the stash was open. It stays so, with its inventory, when the request doesn't go out. */
export function closeStashFromInventory(shell: Shell): boolean {
  if (!shell.panels.stashOpen) return false;
  if (commandButton(shell, WINDOW_BUTTON.closeStash)) applyUiUpdate(shell, UI_UPDATE.closeStash);
  return true;
}

/** The same for the cube, which leaves the inventory open. */
export function closeCubeWindow(shell: Shell): boolean {
  if (!shell.panels.cubeOpen) return false;
  if (commandButton(shell, WINDOW_BUTTON.closeCube)) shell.panels.cubeOpen = false;
  return true;
}

/** Opens and closes the windows that the engine's own session has asked for. */
export function pollUiEvents(shell: Shell): void {
  const { session, snapshot } = shell.game;
  if (!session) return;
  const engine = engineOf(shell);
  const capacity = MOST_RECORDS.q9_session_take_ui_events;
  engine.withScratch(capacity, (out) => {
    const count = engine.call("q9_session_take_ui_events", BigInt(out), capacity);
    for (const code of engine.copy(out, count)) applyUiUpdate(shell, code);
    if (engine.call("q9_session_take_waypoint_menu", BigInt(out)) === 0) return;
    shell.panels.waypointMenu = { id: engine.view(out, 4).getUint32(0, true), act: snapshot?.act ?? 1 };
  });
}
