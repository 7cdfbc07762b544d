/** One update of the page, 60 a second. */
import { currentFrontEnd } from "../front-end/front-end-screens.ts";
import type { Shell } from "../state/shell.ts";

export interface Update {
  /** Exactly one game tick, whatever the clock owes: a script's single step. */
  readonly forceTick: boolean;
  /** Asked for by the frame loop and not by a script. */
  readonly live: boolean;
}

/** A step that returns true ends the update. */
type UpdateStep = (shell: Shell, update: Update) => boolean;

/** In this order. What a game needs follows the front end. */
const UPDATE_STEPS: readonly UpdateStep[] = [flushTouch, stepFrontEnd];

export function update(shell: Shell, { forceTick = false, live = false }: Partial<Update> = {}): void {
  UPDATE_STEPS.some((step) => step(shell, { forceTick, live }));
}

/** Presses that the touch layer holds back until a finger has settled. */
function flushTouch(): boolean {
  window.__q9TouchInput?.flush();
  return false;
}

function stepFrontEnd(shell: Shell): boolean {
  const frontEnd = currentFrontEnd(shell);
  frontEnd?.step(shell);
  frontEnd?.update?.(shell);
  return frontEnd !== null;
}

declare global {
  interface Window {
    __q9TouchInput?: { flush(): void };
  }
}
