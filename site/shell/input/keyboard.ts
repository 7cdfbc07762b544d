/** Gives every key press to exactly one owner. */
import { currentFrontEnd } from "../front-end/front-end-screens.ts";
import { render } from "../loop/render.ts";
import type { KeyOwner, KeyPress, KeyResult } from "../state/owners.ts";
import type { Shell } from "../state/shell.ts";

/** In this order. A game's dialogs and the player's own bindings follow the front end. */
const KEY_OWNERS: readonly KeyOwner[] = [frontEndKey];

/** No key that is pressed outside a game ever reaches one. */
function frontEndKey(shell: Shell, press: KeyPress): KeyResult {
  const frontEnd = currentFrontEnd(shell);
  if (!frontEnd) return "free";
  return frontEnd.key?.(shell, press) ? "used" : "ended";
}

export function listenToKeys(shell: Shell): void {
  window.addEventListener("keydown", (event) => {
    const press: KeyPress = {
      // On-screen keyboards and scripts may send no physical key.
      code: event.code || (event.key === "Escape" ? "Escape" : ""),
      key: event.key,
      repeat: event.repeat,
      command: event.ctrlKey || event.metaKey,
      action: null,
      event,
    };
    for (const owner of KEY_OWNERS) {
      const result = owner(shell, press);
      if (result === "free") continue;
      if (result === "used") {
        event.preventDefault();
        render(shell);
      }
      return;
    }
  });
  window.addEventListener("keyup", (event) => {
    if (shell.input.commands.key(event.code, false)) event.preventDefault();
  });
  window.addEventListener("blur", () => shell.input.commands.keys.clear());
}
