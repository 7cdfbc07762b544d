/** Run, Stand Still and Show Items, which last while their key is down, and the lock that keeps the hero running. */
import { altSync } from "../../input/picking/item-pick.ts";
import { controlBindingMatches } from "../../panels/controls/control-bindings.ts";
import { topDialog } from "../panels/dialogs.ts";
import type { Shell } from "../state/shell.ts";
import { configuredActionForKey, type HeldFunction, isHeld, isHeldFunction } from "../state/slices/input-state.ts";
import { readRunToggle, setRunToggle } from "./hero-reads.ts";

/** Writes the engine's run flag. Returns whether the engine took it. */
const applyRunControl = (shell: Shell): boolean => setRunToggle(shell, shell.input.runWalkLock || isHeld(shell, "Run"));

/** Outside a hold the engine's flag is the truth: the engine may have changed it. */
function refreshRunLock(shell: Shell): void {
  if (!isHeld(shell, "Run")) shell.input.runWalkLock = readRunToggle(shell);
}

export function toggleRunLock(shell: Shell): boolean {
  refreshRunLock(shell);
  shell.input.runWalkLock = !shell.input.runWalkLock;
  return applyRunControl(shell);
}

function holdChanged(shell: Shell, name: HeldFunction): void {
  if (name === "Run") applyRunControl(shell);
  if (name === "Show Items") shell.links.redraw();
  if (name === "Stand Still") shell.input.stoodUntil = shell.page.now();
}

export function beginConfiguredHold(shell: Shell, code: string, name: HeldFunction): void {
  if (name === "Run") refreshRunLock(shell);
  shell.input.heldConfiguredActions.set(code, name);
  holdChanged(shell, name);
}

/** Lets the keys hold that went down while a loading screen, a dialog or another screen had the keyboard. */
export function beginLateHolds(shell: Shell): void {
  if (shell.messages.chat !== null || topDialog(shell)) return;
  for (const [code, held] of shell.input.heldConfiguredActions) {
    const name = held ? null : configuredActionForKey(shell, code);
    if (isHeldFunction(name)) beginConfiguredHold(shell, code, name);
  }
}

/** Returns whether the key held a function. */
export function releaseConfiguredHold(shell: Shell, code: string): boolean {
  const name = shell.input.heldConfiguredActions.get(code);
  shell.input.heldConfiguredActions.delete(code);
  if (!name) return false;
  holdChanged(shell, name);
  return true;
}

export function releaseAllConfiguredHolds(shell: Shell): void {
  for (const code of shell.input.heldConfiguredActions.keys()) releaseConfiguredHold(shell, code);
}

/** Nobody lets go of a key and a button at once, and the hero would walk to where he has just struck. */
const LETS_GO_MS = 150;

/** Whether a press makes the hero stand still, or a button that stays down. */
export const standsStill = (shell: Shell, held: boolean): boolean =>
  isHeld(shell, "Stand Still") || (held && shell.page.now() - shell.input.stoodUntil < LETS_GO_MS);

/** Takes the holds into a new game, which may have a run flag of its own. */
export function keepConfiguredHolds(shell: Shell): void {
  const { input } = shell;
  input.shownItems = [];
  input.standStillSuppressedMoves = 0;
  refreshRunLock(shell);
  applyRunControl(shell);
}

/** Fingers and controllers hold no key, so a made-up event's own Shift makes the hero stand still. */
export function syncPointerShift({ input }: Shell, { shiftKey, isTrusted }: PointerEvent): void {
  input.commands.shiftPointer(shiftKey && !isTrusted);
}

/** Corrects the Show Items hold by the Alt state that a pointer press carries. It doesn't tell the right Alt from the left. */
export function syncAltHold(shell: Shell, altKey: boolean): void {
  const held = shell.input.heldConfiguredActions;
  if (held.get("AltRight") === "Show Items") return;
  const isBound = controlBindingMatches(shell.input.controlBindings, "Show Items", "AltLeft");
  const change = altSync(isBound, altKey, held.get("AltLeft") === "Show Items");
  if (change === true) held.set("AltLeft", "Show Items");
  if (change === false) held.delete("AltLeft");
}

/**
 * Ends what Ctrl holds, by the Ctrl state that a pointer press carries. Chromium keeps the key's release to itself after
 * Ctrl+Tab, the keys for running and the automap, if there is no other tab to show.
 */
export function syncCtrlHold(shell: Shell, ctrlKey: boolean): void {
  if (!ctrlKey) for (const code of ["ControlLeft", "ControlRight"]) releaseConfiguredHold(shell, code);
}
