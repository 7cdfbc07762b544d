/**
 * What a native game does on a phone by itself: fullscreen in landscape from the first touch on, and
 * a screen that stays awake during a game. A desktop is left alone.
 */

import { isCoarsePointer } from "../lib/coarse-pointer.ts";
import { orNull } from "../lib/errors.ts";

const WAKE_POLL_MS = 250;

/** Calls `next` once a request has settled, granted or refused; immediately when it is not a promise. */
function whenSettled(request: unknown, next = () => {}): void {
  if (request instanceof Promise) request.then(next, next);
  else next();
}

/** All that is read of the shell. It has no event for a change of screen, hence the polling. */
type ShellWindow = Window & { readonly __q9Shell?: { readonly screen: string } };

declare global {
  interface Window {
    __q9PhoneShell?: ReturnType<typeof installPhoneShell>;
  }
}

interface FullscreenOptions {
  readonly documentObject: Document;
  readonly windowObject: Window;
  readonly screenObject: Screen;
}

/**
 * Requests fullscreen on a touch, again whenever the player has left it. Browsers allow that at the end of a touch, not
 * at its start. The capture phase sees the event before the touch layer stops it.
 */
export function armFirstTouchFullscreen({ documentObject, windowObject, screenObject }: FullscreenOptions) {
  const root = documentObject.documentElement;
  let pending = false;

  const isInstalledApp = () =>
    ["fullscreen", "standalone"].some(
      (mode) => orNull(() => windowObject.matchMedia(`(display-mode: ${mode})`).matches) === true,
    );
  const lockLandscape = () => {
    const orientation = screenObject.orientation as { lock?(to: string): Promise<void> } | undefined;
    whenSettled(orNull(() => orientation?.lock?.("landscape")));
  };

  function onLift({ pointerType }: PointerEvent): void {
    if (pointerType !== "touch" || pending || documentObject.fullscreenElement || isInstalledApp()) return;
    // The request would use up the touch that the front door needs to open a file chooser.
    if (documentObject.body.classList.contains("door")) return;
    // iOS has no such request, and never will have one during this visit.
    if (typeof root.requestFullscreen !== "function") disarm();
    pending = true;
    whenSettled(
      orNull(() => root.requestFullscreen()),
      () => {
        pending = false;
        // Android locks the orientation of a fullscreen page only.
        lockLandscape();
      },
    );
  }
  const disarm = () => documentObject.removeEventListener("pointerup", onLift, { capture: true });

  documentObject.addEventListener("pointerup", onLift, { capture: true, passive: true });
  return { disarm };
}

interface WakeLockOptions {
  readonly windowObject: ShellWindow;
  readonly documentObject: Document;
  readonly navigatorObject: Navigator;
}

function createWakeLock({ windowObject, documentObject, navigatorObject }: WakeLockOptions) {
  let held: WakeLockSentinel | null = null;
  let pending = false;

  const wanted = () =>
    windowObject.__q9Shell?.screen === "game" &&
    isCoarsePointer(windowObject) &&
    documentObject.visibilityState !== "hidden";

  function release(): void {
    const lock = held;
    held = null;
    whenSettled(orNull(() => lock?.release()));
  }

  function take(lock: WakeLockSentinel | undefined): void {
    pending = false;
    if (!lock) return;
    held = lock;
    lock.addEventListener("release", () => {
      if (held === lock) held = null;
    });
    // The player may have left the game while the request was pending.
    if (!wanted()) release();
  }

  function sync(): void {
    if (!wanted()) {
      release();
    } else if (!held && !pending) {
      const request = orNull(() => navigatorObject.wakeLock.request("screen"));
      pending = request !== null;
      // Refused now; it may be granted at the next poll.
      request?.then(take, () => take(undefined));
    }
  }

  function onVisibility(): void {
    if (documentObject.visibilityState !== "visible") return;
    // The browser released the lock when it hid the page.
    held = null;
    sync();
  }

  documentObject.addEventListener("visibilitychange", onVisibility);
  return {
    sync,
    onVisibility,
    held: () => held !== null,
    dispose() {
      documentObject.removeEventListener("visibilitychange", onVisibility);
      release();
    },
  };
}

export function installPhoneShell({
  documentObject = document,
  windowObject = window,
  navigatorObject = navigator,
  screenObject = screen,
  repeat = setInterval as ((call: () => void, ms: number) => unknown) | null,
} = {}) {
  const fullscreen = armFirstTouchFullscreen({ documentObject, windowObject, screenObject });
  const wake = createWakeLock({ windowObject, documentObject, navigatorObject });
  return { fullscreen, wake, poll: repeat?.(wake.sync, WAKE_POLL_MS) ?? null };
}

if (typeof document !== "undefined") window.__q9PhoneShell = installPhoneShell();
