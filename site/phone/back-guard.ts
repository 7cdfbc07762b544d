/**
 * Keeps the system's Back from leaving the game. Android turns a gamepad's B button into Back unless the page consumes
 * the key event, and many handhelds send Back directly. The guard consumes those keys and keeps an extra history entry
 * for Back to pop.
 */

import { isCoarsePointer } from "../lib/coarse-pointer.ts";
import { orNull } from "../lib/errors.ts";

const GUARD_STATE = "q9-back-guard";

/** Browsers skip a history entry that was added without a user gesture, so real input renews it. */
const ACTIVATIONS = ["keydown", "pointerup", "mousedown", "touchend"];

const INPUT_METHOD_KEY = 229;

declare global {
  interface Window {
    __q9BackGuard?: ReturnType<typeof createBackGuard>;
  }
}

/** Also true for a controller's button that reaches the page as a key event with no key of its own. */
export function isBackKey(event: KeyboardEvent | null | undefined): boolean {
  if (!event) return false;
  const { key, code, isComposing, keyCode } = event;
  if (key === "GoBack" || key === "BrowserBack" || code === "BrowserBack") return true;
  if (key !== "Unidentified" || code) return false;
  if (isComposing || keyCode === INPUT_METHOD_KEY) return false;
  const target = event.target as HTMLElement | null;
  return !target?.isContentEditable && !["INPUT", "TEXTAREA", "SELECT"].includes(target?.tagName ?? "");
}

interface BackGuardOptions {
  readonly windowObject: Window;
  readonly historyObject: History;
}

export function createBackGuard({ windowObject, historyObject }: BackGuardOptions) {
  let armed = false;
  let onTop = false;
  let absorbed = 0;

  const isCurrent = () => historyObject.state?.[GUARD_STATE] === true;

  function push(): void {
    // A sandboxed frame refuses.
    orNull(() => {
      historyObject.pushState({ ...historyObject.state, [GUARD_STATE]: true }, "");
      onTop = true;
    });
  }

  function onPop(): void {
    onTop = isCurrent();
    if (onTop) return;
    absorbed += 1;
    push();
  }

  function onActivation({ isTrusted }: Event): void {
    if (isTrusted && !(onTop && isCurrent())) push();
  }

  const consume = (event: KeyboardEvent) => {
    if (isBackKey(event)) event.preventDefault();
  };
  windowObject.addEventListener("keydown", consume, true);
  windowObject.addEventListener("keyup", consume, true);

  return {
    arm(): void {
      if (armed || typeof historyObject.pushState !== "function") return;
      armed = true;
      if (isCurrent()) onTop = true;
      else push();
      windowObject.addEventListener("popstate", onPop);
      for (const kind of ACTIVATIONS) {
        windowObject.addEventListener(kind, onActivation, { capture: true, passive: true });
      }
    },
    get evidence() {
      return { armed, onTop, absorbed };
    },
  };
}

/** A touch screen is guarded at once, a desktop once it has a pad. */
export function installBackGuard({ windowObject }: Pick<BackGuardOptions, "windowObject">) {
  const guard = createBackGuard({ windowObject, historyObject: windowObject.history });
  if (isCoarsePointer(windowObject)) guard.arm();
  else windowObject.addEventListener("gamepadconnected", guard.arm, { once: true });
  return guard;
}

if (typeof window !== "undefined" && "history" in window) {
  window.__q9BackGuard = installBackGuard({ windowObject: window });
}
