/** Turns the page's state into one finished frame. */

import { bindClientRules } from "../../engine/client-rules.ts";
import { drawNotice } from "../../front-end/films/film-notice.ts";
import { perfCountFrame, perfSync, perfT, perfT0 } from "../../lib/frame-perf.ts";
import { onceHere } from "../../lib/read-asset.ts";
import { fitView, presentFrame } from "../display/display.ts";
import { traceFrameEnd, traceFrameStart } from "../display/frame-graphics-trace.ts";
import { sceneChrome } from "../display/scene-chrome.ts";
import { onlyFromCache } from "../files/fetchers.ts";
import { currentFrontEnd, frontendHoverTarget } from "../front-end/front-end-screens.ts";
import { filmOnScreen } from "../front-end/title-phases.ts";
import { isBetweenGames } from "../game/session-lifecycle.ts";
import { refreshRealmView } from "../joined/refresh-view.ts";
import { rememberSurfaces } from "../picking/recently-shown.ts";
import { clientView } from "../state/client-view.ts";
import { sceneIsShown } from "../state/current-game.ts";
import { setText } from "../state/page.ts";
import { SCREEN } from "../state/screens.ts";
import { engineIsReady, engineOf, type Shell } from "../state/shell.ts";
import { showAlert } from "./alert.ts";
import { drawGameFrame } from "./draw-layers.ts";
import { fillFrameSnapshot } from "./frame-reads.ts";

/** A redraw that is asked for this soon after an animation frame waits for the next one. */
const FOLD_MS = 100;

/** Draws a frame, or leaves it to the animation frame that is due. `now` draws in every case. */
export function render(shell: Shell, now = false): void {
  const { loop, page } = shell;
  shell.online.skarInput?.sync();
  if (!shell.items.stashGoldDialog) shell.items.amountEntry?.close();
  // During an entry the frame loop shows the loading screen: a frame of the half-built game would lengthen the wait.
  const start = page.now();
  const frameIsDue = shell.game.stage === "entering" || start < Math.max(loop.rafAt + FOLD_MS, loop.restsUntil);
  const mayWait = loop.foldRedraws && !now;
  if (mayWait && !loop.liveFrame && frameIsDue) {
    loop.redrawOwed = true;
    return;
  }
  if (loop.redrawOwed || !mayWait || !loop.liveFrame) shell.frame.paused = null;
  loop.redrawOwed = false;
  shell.automation.tickWorker?.park();
  if (engineIsReady(shell)) bindClientRules(engineOf(shell));
  perfSync();
  const began = perfT0();
  shell.input.hoverPick = null;
  fillFrameSnapshot(shell);
  shell.display.renderWire?.begin();
  traceFrameStart(shell);
  showAlert(shell);
  if (sceneIsShown(shell)) refreshRealmView(shell);
  // An online game goes on in a hidden tab. A picture there would only let a spoken line scroll away unread.
  if (mayWait && page.document.hidden) loop.redrawOwed = true;
  // The last picture stays: of the game that was left, until the characters are listed, or of the loading screen.
  else if (isBetweenGames(shell)) rememberSurfaces(shell);
  else paint(shell, began);
  perfT("render", began);
  perfCountFrame();
  // Each delivery of a game asks for a redraw. On a slow machine, that would leave the browser no time for a frame.
  const end = page.now();
  loop.restsUntil = end + FOLD_MS + (end - start);
}

function paint(shell: Shell, began: number): void {
  onlyFromCache(shell, () => {
    drawFrame(shell);
    shell.display.renderWire?.end();
    perfT("world", began);
    drawPointer(shell);
  });
  presentFrame(shell, filmOnScreen(shell));
  rememberSurfaces(shell);
  traceFrameEnd(shell);
}

function drawFrame(shell: Shell): void {
  const { page, input } = shell;
  fitView(shell);
  input.hoverSync.frame(frontendHoverTarget(shell));
  if (shell.screen !== SCREEN.TITLE) {
    window.__q9Shown = true;
    page.loadingText.remove();
  }
  const frontEnd = currentFrontEnd(shell);
  if (!frontEnd) {
    drawGameFrame(shell);
    return;
  }
  const { canvas, context } = page;
  context.fillStyle = "#000";
  context.fillRect(0, 0, canvas.width, canvas.height);
  const cursor = frontEnd.drawsHand ? "none" : "";
  if (canvas.style.cursor !== cursor) canvas.style.cursor = cursor;
  const status = onceHere(() => frontEnd.draw(shell, canvas.width, canvas.height));
  if (status === undefined) drawNotice(context, canvas.width, canvas.height, "loading…");
  setText(page.hud, status ?? "");
}

/** The held item or the game's cursor: over everything, and under the ramp like every other cel. */
function drawPointer(shell: Shell): void {
  const { page, chrome, input } = shell;
  if (!chrome.pointerLayer || !sceneChrome(shell).pointerLayer) return;
  const began = perfT0();
  const view = clientView(shell);
  shell.frame.pointerDraw = chrome.pointerLayer.draw(page.context, page.canvas, {
    session: view.live !== null,
    items: shell.game.snapshot.items,
    cursorId: view.pointerItem(),
    pointerX: input.pointer.x,
    pointerY: input.pointer.y,
    isPlaced: input.pointerEvent?.isTrusted === false,
    context: view.pointerContext(),
  });
  perfT("pointer", began);
}
