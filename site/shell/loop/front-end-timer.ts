/** Five steps a second for the front end in a tab that draws no frames: a page opened there still builds its first screen. */
import { currentFrontEnd } from "../front-end/front-end-screens.ts";
import { silenceUnderFilm } from "../front-end/title-phases.ts";
import { startPlayModeGame } from "../game/enter-session.ts";
import { engineIsReady, type Shell } from "../state/shell.ts";

const PERIOD_MS = 200;

export function startFrontEndTimer(shell: Shell): void {
  setInterval(() => {
    // Nothing is touched behind a screen that explains why nothing runs.
    if (!engineIsReady(shell)) return;
    silenceUnderFilm(shell);
    const frontEnd = currentFrontEnd(shell);
    if (frontEnd) frontEnd.step(shell);
    else startPlayModeGame(shell);
  }, PERIOD_MS);
}
