/**
 * When an audio context may run: browsers keep a page silent until the first user gesture, and a phone in the pocket is to
 * be silent too.
 */
import { isCoarsePointer } from "../lib/coarse-pointer.ts";

/** Which of these events count as a gesture differs by device: a touch, for example, counts only when it ends. */
const GESTURES = [
  "pointerdown",
  "pointerup",
  "mousedown",
  "keydown",
  "touchstart",
  "touchend",
  "click",
  "gamepadconnected",
] as const;

/** Suspended, or interrupted by a phone's system. */
export const isLocked = ({ state }: Pick<AudioContext, "state">): boolean => state !== "running" && state !== "closed";

/** `onRunning` is called when a locked context starts, never for one that is running already. */
export function unlockOnGesture(
  context: Pick<AudioContext, "state" | "resume">,
  target: Partial<EventTarget> = globalThis,
  onRunning?: () => void,
): void {
  if (!target.addEventListener || !isLocked(context)) return;
  const listening = new AbortController();

  function settle(): void {
    if (isLocked(context) || listening.signal.aborted) return;
    listening.abort();
    if (context.state === "running") onRunning?.();
  }

  function ask(): void {
    if (!isLocked(context)) {
      settle();
      return;
    }
    try {
      context.resume().then(settle, () => {});
    } catch {
      // The next gesture asks again.
    }
  }

  for (const gesture of GESTURES) target.addEventListener(gesture, ask, { passive: true, signal: listening.signal });
}

/**
 * For a context that the page pauses only while it is hidden. A phone may stop it for a call, and leave it to the page to
 * go on: the next gesture then resumes it.
 */
export function keepUnlocked(
  context: Pick<AudioContext, "state" | "resume" | "suspend" | "onstatechange" | "addEventListener">,
  target?: Partial<EventTarget>,
): void {
  context.onstatechange = () => unlockOnGesture(context, target);
  // The sound device is gone. Chromium ignores every further `resume`, also when the device is back, until `suspend`.
  context.addEventListener("error", () => void context.suspend().catch(() => {}));
  unlockOnGesture(context, target);
}

/**
 * A phone's browser plays on when it is locked or shows another app, so there the context is paused meanwhile. What is
 * asked for in that time, such as the song of a game that has loaded, resumes it, and it is paused again.
 */
export function pauseOnHiddenPhone(
  context: Pick<AudioContext, "state" | "suspend" | "resume" | "addEventListener">,
): void {
  if (!isCoarsePointer(globalThis.window)) return;
  const listening = new AbortController();
  const { signal } = listening;
  const follow = () => void (document.hidden ? context.suspend() : context.resume()).catch(() => {});
  document.addEventListener("visibilitychange", follow, { signal });
  context.addEventListener("statechange", () => {
    if (context.state === "closed") listening.abort();
    else if (context.state === "running" && document.hidden) follow();
  });
}
