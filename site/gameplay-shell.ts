/** Builds everything that the page keeps for its whole life, in its fixed order, and nothing else. */
import "./phone/back-guard.ts";
import { setOverlayFont } from "./drawing/overlay-text.ts";
import { loadWideBackgrounds } from "./drawing/widebg.ts";
import { installScrollSafeCanvasFocus } from "./phone/canvas-focus.ts";
import { startMusicPlayer } from "./shell/audio.ts";
import { fitView } from "./shell/display.ts";
import { startFrameLoop } from "./shell/frame-loop.ts";
import { startFrontEndTimer } from "./shell/front-end-timer.ts";
import { listenToKeys } from "./shell/keyboard.ts";
import { findPage } from "./shell/page.ts";
import { listenToPointer } from "./shell/pointer.ts";
import { createProbeSurface } from "./shell/probes/probe-surface.ts";
import { createShell } from "./shell/shell.ts";
import { hoverFont } from "./shell/texts.ts";
import { setTitlePhase } from "./shell/title/title-phases.ts";

const shell = createShell(findPage());

fitView(shell);
window.addEventListener("resize", () => fitView(shell));
installScrollSafeCanvasFocus(shell.page.canvas);
void loadWideBackgrounds();
setOverlayFont(() => hoverFont(shell));
if (!shell.playMode) {
  startMusicPlayer(shell);
  setTitlePhase(shell, shell.title.phase);
}
startFrontEndTimer(shell);
listenToKeys(shell);
listenToPointer(shell);
window.__q9Shell = createProbeSurface(shell);
startFrameLoop(shell);
