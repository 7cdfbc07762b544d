/** Resumes an audio context on the first user gesture; browsers keep a page silent until then. */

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
 * For a context that the page never pauses. A phone may stop it for a call or another app, and leave it to the page to go
 * on: the next gesture then resumes it.
 */
export function keepUnlocked(
  context: Pick<AudioContext, "state" | "resume" | "onstatechange">,
  target?: Partial<EventTarget>,
): void {
  context.onstatechange = () => unlockOnGesture(context, target);
  unlockOnGesture(context, target);
}
