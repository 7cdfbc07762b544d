/** Updates and frames on demand, and what they cost. */

import { DISPLAY_RAMP } from "../../drawing/gamma-ramp.ts";
import { perfReport, perfReset, perfSync, perfT, perfT0 } from "../../lib/frame-perf.ts";
import { GAME_STEP } from "../../lib/game-clock.ts";
import { drainUnitSounds } from "../audio/drain.ts";
import { isWalking } from "../automation/scripted-walk.ts";
import { tickSession } from "../game/advance.ts";
import { render } from "../loop/render.ts";
import { update } from "../loop/update.ts";
import { pollObjectSpeech } from "../npc/object-speech.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import { shownGameMenu } from "../state/slices/menus-state.ts";

export const loopProbes = (shell: Shell) => ({
  read: {
    /** The time stamp of the last animation frame that drew. */
    lastDrawn: () => shell.loop.lastDrawn,
    frameError: () => shell.loop.frameError,
    frameErrors: () => shell.loop.frameErrors,
    engineTicks: () => shell.loop.engineTicks,
  },
  write: {
    engineTicks(ticks: number) {
      shell.loop.engineTicks = ticks;
    },
  },
  step: () => timed(() => update(shell, { forceTick: true })),
  stepClock: (count: number) =>
    timed(() => {
      for (let i = 0; i < count; i++) update(shell);
      // Whoever lets time pass looks at the next frame.
      shell.loop.hasMoved = true;
    }),
  stepN: (count: number) => timed(() => runTicks(shell, count)),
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
});

/** Records the updates as one sample, as the frame loop does. */
function timed(updates: () => void): void {
  const began = perfT0();
  updates();
  perfT("update", began);
}

/** Runs a full update for the last tick, and for the others only where something depends on it. */
function runTicks(shell: Shell, count: number): void {
  for (let left = count; left > 0; left--) {
    const { session } = shell.game;
    if (left > 1 && session && shell.screen === SCREEN.GAME && !shownGameMenu(shell) && !isWalking(shell)) {
      tickSession(shell, session);
      pollObjectSpeech(shell);
      drainUnitSounds(shell);
    } else update(shell, { forceTick: true });
  }
}
