/** The animation-frame loop: runs the updates that are due, then draws what has moved. It never stops. */

import { endOfEngine } from "../../engine/engine.ts";
import { drawNotice } from "../../front-end/films/film-notice.ts";
import { LOADING_FILES } from "../../front-end/loading-screen.ts";
import { perfFrameStart, perfSample, perfSync, perfT, perfT0 } from "../../lib/frame-perf.ts";
import { GAME_STEP, rafStarved } from "../../lib/game-clock.ts";
import { presentFrame } from "../display/display.ts";
import { haveCome } from "../files/fetchers.ts";
import { drawLoadingScreen } from "../front-end/game-loading.ts";
import { engineDied } from "../joined/connection/release.ts";
import { rememberSurfaces } from "../picking/recently-shown.ts";
import type { Shell } from "../state/shell.ts";
import { noteFrameError } from "../state/slices/loop-state.ts";
import { showAlert } from "./alert.ts";
import { noteFrame, streamReads, watchLongFrames } from "./hitches.ts";
import { render } from "./render.ts";
import { update } from "./update.ts";

export function startFrameLoop(shell: Shell): void {
  const next = () =>
    requestAnimationFrame((now) => {
      // Firefox gives a hidden page a few frames too, in which foes would strike a hero whose player is away.
      if (!shell.page.document.hidden) frame(shell, now);
      next();
    });
  watchLongFrames();
  if (shell.loop.foldRedraws) setInterval(() => runStarvedUpdates(shell), GAME_STEP);
  next();
}

function frame(shell: Shell, now: number): void {
  const { loop, page } = shell;
  const engine = page.engineModule();
  const end = engine && endOfEngine(engine);
  if (end) engineDied(shell, end);
  if (shell.connection.engineDeadSeen) {
    say(shell, "The game has stopped, and starts again. Your hero is as last saved.");
    presentFrame(shell, false);
    return;
  }
  if (shell.game.stage === "entering") {
    // The time spent entering is not caught up.
    loop.last = now;
    guarded(shell, () => drawEntry(shell));
    return;
  }
  shell.automation.tickWorker?.park();
  if (perfSync()) perfFrameStart();
  const owed = loop.clock.updatesFor(Math.max(0, now - loop.last));
  loop.last = now;
  loop.rafAt = page.now();
  // A display that is faster than the updates would only show the same picture again.
  if (owed > 0 || loop.redrawOwed) drawOwed(shell, now, owed);
  if (now - loop.fpsAt >= 500) {
    loop.fps = (loop.frames * 1000) / (now - loop.fpsAt);
    loop.frames = 0;
    loop.fpsAt = now;
  }
}

/** Only the loading screen: a frame of the half-built game would lengthen the wait. Later the canvas keeps it. */
function drawEntry(shell: Shell): void {
  const { loop, automation } = shell;
  automation.tickWorker?.park();
  loop.liveFrame = true;
  try {
    showAlert(shell);
    if (drawLoadingScreen(shell) || sayLoading(shell)) presentFrame(shell, false);
    rememberSurfaces(shell);
  } finally {
    loop.liveFrame = false;
  }
}

/** In place of the loading screen while its own picture is on its way. */
function sayLoading(shell: Shell): boolean {
  if (haveCome(shell, Object.values(LOADING_FILES))) return false;
  say(shell, "loading…");
  return true;
}

function say({ page }: Shell, text: string): void {
  const { context, canvas } = page;
  context.fillStyle = "#000";
  context.fillRect(0, 0, canvas.width, canvas.height);
  drawNotice(context, canvas.width, canvas.height, text);
}

/**
 * Most updates move nothing, as pictures move 25 times a second. Who moves one says so in `hasMoved`; what nobody speaks
 * of, such as a file that has come, is seen a game step later.
 */
const isStill = ({ loop }: Shell, now: number): boolean =>
  loop.foldRedraws && !loop.redrawOwed && !loop.hasMoved && now - loop.lastDrawn <= GAME_STEP;

function drawOwed(shell: Shell, now: number, owed: number): void {
  const { loop, page } = shell;
  const gap = now - loop.lastDrawn;
  const ticksBefore = loop.engineTicks;
  const reads = streamReads();
  const began = page.now();
  let updated = began;
  let isDrawn = true;
  guarded(shell, () => {
    loop.frameError = "";
    runUpdates(shell, owed);
    updated = page.now();
    isDrawn = !isStill(shell, now);
    if (!isDrawn) return;
    // What the player has just pressed may take effect with the next update.
    if (owed > 0) loop.hasMoved = false;
    loop.liveFrame = true;
    loop.spriteLoadUntil = 0;
    try {
      render(shell);
    } finally {
      loop.liveFrame = false;
    }
  });
  const ended = page.now();
  if (isDrawn) perfSample("frameInterval", gap);
  noteFrame({
    began,
    gap,
    updates: owed,
    ticks: loop.engineTicks - ticksBefore,
    updateMs: updated - began,
    drawMs: ended - updated,
    hidden: page.document.hidden,
    reads,
  });
  if (!isDrawn) return;
  loop.lastDrawn = now;
  loop.frames++;
}

/** Keeps the game running on a visible page that the browser gives no animation frames. */
function runStarvedUpdates(shell: Shell): void {
  const { loop, page } = shell;
  const now = page.now();
  if (shell.game.stage === "entering") return;
  if (loop.rafAt === Number.NEGATIVE_INFINITY || !rafStarved(now, loop.rafAt, !page.document.hidden)) return;
  const owed = loop.clock.updatesFor(Math.max(0, now - loop.last));
  loop.last = now;
  guarded(shell, () => runUpdates(shell, owed));
  if (owed > 0) loop.redrawOwed = true;
}

function runUpdates(shell: Shell, owed: number): void {
  const began = perfT0();
  for (let i = 0; i < owed && shell.game.stage !== "entering"; i++) update(shell, { live: true });
  perfT("update", began);
}

/** An exception costs this frame and no other. */
function guarded({ loop }: Shell, work: () => void): void {
  try {
    work();
  } catch (error) {
    noteFrameError(loop, error);
  }
}
