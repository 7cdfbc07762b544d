/** Updates and frames on demand, and what they cost. */
import { DISPLAY_RAMP } from "../../drawing/display-ramp.ts";
import { perfReport, perfReset, perfSync, perfT, perfT0 } from "../../lib/frame-perf.ts";
import { GAME_STEP } from "../../lib/game-clock.ts";
import { render } from "../loop/render.ts";
import { type Update, update } from "../loop/update.ts";
import type { Shell } from "../state/shell.ts";

/** Runs updates and records them as one sample, as the frame loop does. */
function timedUpdates(shell: Shell, count: number, options?: Partial<Update>): void {
  const began = perfT0();
  for (let i = 0; i < count; i++) update(shell, options);
  perfT("update", began);
}

export const loopProbes = (shell: Shell) => ({
  step: () => timedUpdates(shell, 1, { forceTick: true }),
  stepClock: (count: number) => timedUpdates(shell, count),
  renderNow: () => render(shell, true),
  gameStepMs: GAME_STEP,
  displayRamp: DISPLAY_RAMP,
  perfEnable() {
    window.__q9Perf = true;
    return perfSync();
  },
  perfDisable() {
    window.__q9Perf = false;
    return perfSync();
  },
  perfReset,
  perfReport,
  get frameError() {
    return shell.loop.frameError;
  },
  get frameErrors() {
    return shell.loop.frameErrors;
  },
});
