/**
 * What a native game does on a phone by itself: fullscreen in landscape from the first touch on, and
 * a screen that stays awake during a game. A desktop is left alone.
 */
import { attempt, isCoarsePointer, whenSettled } from "./platform.ts";

const WAKE_POLL_MS = 250;

/** The one thing that is read of the shell. It announces no change of screen, hence the poll. */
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
 * Fullscreen on a touch, again whenever the player has left it. The lift is what counts: a browser
 * refuses a request made from a press. Capture sees it before the touch layer stops the event.
 */
export function armFirstTouchFullscreen({ documentObject, windowObject, screenObject }: FullscreenOptions) {
  const root = documentObject.documentElement;
  let pending = false;

  const isInstalledApp = () =>
    ["fullscreen", "standalone"].some(
      (mode) => attempt(() => windowObject.matchMedia(`(display-mode: ${mode})`).matches) === true,
    );
  const lockLandscape = () => {
    const orientation = screenObject.orientation as { lock?(to: string): Promise<void> } | undefined;
    whenSettled(attempt(() => orientation?.lock?.("landscape")));
  };

  function onLift({ pointerType }: PointerEvent): void {
    if (pointerType !== "touch" || pending || documentObject.fullscreenElement || isInstalledApp()) return;
    // iOS has no such request, and never will have one during this visit.
    if (typeof root.requestFullscreen !== "function") disarm();
    pending = true;
    whenSettled(
      attempt(() => root.requestFullscreen()),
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

export function createWakeLock({ windowObject, documentObject, navigatorObject }: WakeLockOptions) {
  let held: WakeLockSentinel | null = null;
  let pending = false;

  const wanted = () =>
    windowObject.__q9Shell?.screen === "game" &&
    isCoarsePointer(windowObject) &&
    documentObject.visibilityState !== "hidden";

  function release(): void {
    const lock = held;
    held = null;
    whenSettled(attempt(() => lock?.release()));
  }

  function take(lock: WakeLockSentinel | undefined): void {
    pending = false;
    if (!lock) return;
    held = lock;
    lock.addEventListener("release", () => {
      if (held === lock) held = null;
    });
    // The game may have been left while the browser made up its mind.
    if (!wanted()) release();
  }

  function sync(): void {
    if (!wanted()) {
      release();
    } else if (!held && !pending) {
      const request = attempt(() => navigatorObject.wakeLock.request("screen"));
      pending = request !== undefined;
      // Refused now, it may be granted at the next look.
      request?.then(take, () => take(undefined));
    }
  }

  function onVisibility(): void {
    if (documentObject.visibilityState !== "visible") return;
    // The browser let go of it when it hid the page.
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
