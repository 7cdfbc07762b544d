/** Browsers keep a page silent until the player touches it: wakes an audio context with the first gesture that can. */

/** Only some of these count as a gesture, and which ones differs by device: a finger's, for one, only as it lifts. */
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

/** `onRunning` is for what waited: a context that runs already never calls it. */
export function unlockOnGesture(
  context: Pick<AudioContext, "state" | "resume">,
  target: Partial<EventTarget> = globalThis,
  onRunning?: () => void,
): void {
  if (!target.addEventListener || context.state !== "suspended") return;
  const listening = new AbortController();
  const isSuspended = () => context.state === "suspended";

  function settle(): void {
    if (isSuspended() || listening.signal.aborted) return;
    listening.abort();
    if (context.state === "running") onRunning?.();
  }

  function ask(): void {
    if (!isSuspended()) {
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
