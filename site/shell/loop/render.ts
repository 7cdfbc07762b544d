/** Turns the page's state into one finished frame. */

import { perfCountFrame, perfSync, perfT, perfT0 } from "../../lib/frame-perf.ts";
import { fitView, presentFrame } from "../display/display.ts";
import { showSelectError } from "../front-end/character-select.ts";
import { currentFrontEnd, frontendHoverTarget } from "../front-end/front-end-screens.ts";
import { bootMovieSpec } from "../front-end/title-phases.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";

/** A redraw that is asked for this soon after an animation frame waits for the next one. */
const FOLD_MS = 100;

/** Draws a frame, or leaves it to the animation frame that is due. `now` draws in every case. */
export function render(shell: Shell, now = false): void {
  const { loop, page } = shell;
  if (loop.foldRedraws && !now && !loop.liveFrame && page.now() - loop.rafAt < FOLD_MS) {
    loop.redrawOwed = true;
    return;
  }
  loop.redrawOwed = false;
  perfSync();
  const began = perfT0();
  drawFrame(shell);
  presentFrame(shell, filmOnScreen(shell));
  perfT("render", began);
  perfCountFrame();
}

function filmOnScreen({ screen, title, frontEnd }: Shell): boolean {
  if (screen === SCREEN.TITLE) return bootMovieSpec(title.phase) !== null;
  return screen === SCREEN.CINEMATICS && frontEnd.cinematics.object?.playing === true;
}

/** What a game's frame is made of, back to front. */
const DRAW_LAYERS: readonly ((shell: Shell) => void)[] = [];

function drawFrame(shell: Shell): void {
  const { page, input } = shell;
  fitView(shell);
  showSelectError(shell);
  input.hoverSync.frame(frontendHoverTarget(shell));
  const { canvas, context } = page;
  context.fillStyle = "#000";
  context.fillRect(0, 0, canvas.width, canvas.height);
  const frontEnd = currentFrontEnd(shell);
  if (!frontEnd) {
    window.__q9Shown = true;
    for (const draw of DRAW_LAYERS) draw(shell);
    return;
  }
  const cursor = frontEnd.drawsHand ? "none" : "";
  if (canvas.style.cursor !== cursor) canvas.style.cursor = cursor;
  if (shell.screen !== SCREEN.TITLE) window.__q9Shown = true;
  setText(page.hud, frontEnd.draw(shell, canvas.width, canvas.height));
}

/** Writing a text lays the page out anew, even when it is the same. */
function setText(element: HTMLElement, text: string): void {
  if (element.textContent !== text) element.textContent = text;
}
