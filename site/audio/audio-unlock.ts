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

/** `onRunning` is called when a suspended context starts, never for one that is running already. */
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
