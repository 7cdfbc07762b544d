/** Gives every key press to exactly one owner. */
import { currentFrontEnd } from "./front-end/front-end-screens.ts";
import { render } from "./render.ts";
import type { Shell } from "./shell.ts";

export interface KeyPress {
  /** The physical key. */
  readonly code: string;
  /** What it types. */
  readonly key: string;
  /** The key is being held down. */
  readonly repeat: boolean;
  /** Ctrl or Meta is down: the key belongs to the browser unless a screen knows better. */
  readonly command: boolean;
}

/** `used`: the page acted on it, and the browser must not. `ended`: nobody else gets it. */
type Answer = "used" | "ended" | "free";
type KeyOwner = (shell: Shell, press: KeyPress) => Answer;

/** In this order. A game's dialogs and the player's own bindings follow the front end. */
const KEY_OWNERS: readonly KeyOwner[] = [frontEndKey];

/** No key that is pressed outside a game ever reaches one. */
function frontEndKey(shell: Shell, press: KeyPress): Answer {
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
    };
    for (const owner of KEY_OWNERS) {
      const answer = owner(shell, press);
      if (answer === "free") continue;
      if (answer === "used") {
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
