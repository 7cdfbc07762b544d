/** Updates and frames on demand, and what they cost. */
import { DISPLAY_RAMP } from "../../drawing/display-ramp.ts";
import { perfReport, perfReset, perfSync } from "../../lib/frame-perf.ts";
import { GAME_STEP } from "../../lib/game-clock.ts";
import { render } from "../loop/render.ts";
import { update } from "../loop/update.ts";
import type { Shell } from "../state/shell.ts";

export const loopProbes = (shell: Shell) => ({
  step: () => update(shell, { forceTick: true }),
  stepClock(count: number) {
    for (let i = 0; i < count; i++) update(shell);
  },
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
