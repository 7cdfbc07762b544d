/** What only scripts use. On a public visit every slot stays null. */
import type { TickWorker } from "../../../engine/tick-worker/tick-worker.ts";
import type { WalkPlanner } from "../../../input/walk/walk-planner.ts";

export interface AutomationState {
  /** Set while the switch `worker` has the engine's ticks run on a thread of the engine. */
  tickWorker: TickWorker | null;
  /** Made by the first scripted walk. */
  walkPlanner: WalkPlanner | null;
  /** The list of worlds in the developer's bar; made by the first entry under the switch `play`. */
  worldSelect: HTMLSelectElement | null;
}

export const createAutomationState = (): AutomationState => ({
  tickWorker: null,
  walkPlanner: null,
  worldSelect: null,
});
