/** The composition root: builds everything that lives as long as the page, in a fixed order. */
import "./phone/back-guard.ts";
import { setOverlayFont } from "./drawing/overlay-text.ts";
import { loadWideBackgrounds } from "./drawing/widebg.ts";
import { BOOT_MOVIES } from "./files/boot-movies.ts";
import { installScrollSafeCanvasFocus } from "./phone/canvas-focus.ts";
import { startMusicPlayer } from "./shell/audio/title-sounds.ts";
import { listenToClassSelect } from "./shell/automation/fixture-selects.ts";
import { setUpTickWorker } from "./shell/automation/tick-worker.ts";
import { fitView } from "./shell/display/display.ts";
import { hoverFont } from "./shell/display/label-fonts.ts";
import { aheadOfFrame } from "./shell/files/fetchers.ts";
import { openBootFilm } from "./shell/front-end/boot-films.ts";
import { currentFrontEnd } from "./shell/front-end/front-end-screens.ts";
import { importOnline } from "./shell/front-end/import-online.ts";
import { setTitlePhase } from "./shell/front-end/title-phases.ts";
import { listenToInput, listenToKeys, listenToPointer } from "./shell/input/listeners.ts";
import { installItemRules } from "./shell/items/engine-rules.ts";
import { loadCoffrelArt } from "./shell/items/stash-pages.ts";
import { createClientViews } from "./shell/joined/joined-view.ts";
import { rehearseGameFrame } from "./shell/loop/draw-layers.ts";
import { startFrameLoop } from "./shell/loop/frame-loop.ts";
import { startFrontEndTimer } from "./shell/loop/front-end-timer.ts";
import { render } from "./shell/loop/render.ts";
import { createProbeSurface } from "./shell/probes/probe-surface.ts";
import { loadRenderWire } from "./shell/render-worker/load-wire.ts";
import { listenToDroppedFiles } from "./shell/saves/character-files.ts";
import { listenToUnload } from "./shell/saves/closing-tab.ts";
import { exitToCharacters, leaveLostGame, saveAndExitGame } from "./shell/saves/leave-game.ts";
import { findPage } from "./shell/state/page.ts";
import { createShell, type Shell } from "./shell/state/shell.ts";

const shell: Shell = createShell(findPage(), {
  redraw: () => render(shell),
  rehearseFrame: (...args) => rehearseGameFrame(shell, ...args),
  clientViews: () => clientViews,
  openBootFilm: (request) => openBootFilm(shell, request),
  saveAndExitGame: () => saveAndExitGame(shell),
  exitToCharacters: () => exitToCharacters(shell),
  leaveLostGame: (reason) => leaveLostGame(shell, reason),
  loadOnline: async () => (await importOnline()).installOnline(shell),
  buildScreen: () => currentFrontEnd(shell)?.build?.(shell),
});
const clientViews = createClientViews(shell);

if (shell.switches.is("perf")) window.__q9Perf = true;
fitView(shell);
window.addEventListener("resize", () => fitView(shell));
installScrollSafeCanvasFocus(shell.page.canvas);
// Only for scripts: on a player's visit the title fetches the paintings, after the films.
if (window.__q9Platform?.supported && shell.page.automated) void loadWideBackgrounds();
installItemRules(shell);
void loadCoffrelArt(shell);
setOverlayFont(() => aheadOfFrame(shell, () => hoverFont(shell)));
if (!shell.playMode) {
  startMusicPlayer(shell);
  setTitlePhase(shell, BOOT_MOVIES[0].phase);
}
startFrontEndTimer(shell);
listenToInput(shell);
listenToKeys(shell);
listenToPointer(shell);
listenToDroppedFiles(shell);
listenToUnload(shell);
listenToClassSelect(shell);
setUpTickWorker(shell);
window.__q9Shell = createProbeSurface(shell);
void loadRenderWire(shell);
startFrameLoop(shell);
