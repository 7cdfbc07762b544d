/** What only scripts use. On a public visit every slot stays null. */
import type { TickWorker } from "../../../engine/tick-worker/tick-worker.ts";
import type { WalkPlanner } from "../../../input/walk/walk-planner.ts";
import { none } from "../lazy.ts";

export const createAutomationState = () => ({
  /** Set while the switch `worker` has the engine's ticks run on a thread of the engine. */
  tickWorker: none<TickWorker>(),
  /** Made by the first scripted walk. */
  walkPlanner: none<WalkPlanner>(),
  /** The list of worlds in the developer's bar; made by the first entry under the switch `play`. */
  worldSelect: none<HTMLSelectElement>(),
});

export type AutomationState = ReturnType<typeof createAutomationState>;
