/** What the frame loop keeps between frames. */
import { errorStack } from "../../../lib/errors.ts";
import { createGameClock } from "../../../lib/game-clock.ts";
import type { Page } from "../page.ts";

export function noteFrameError(loop: LoopState, error: unknown): void {
  loop.frameError = errorStack(error);
  loop.frameErrors++;
}

/** The frame loop's own memory; times are milliseconds of the page's clock. */
export function createLoopState(page: Page) {
  const now = page.now();
  return {
    clock: createGameClock(),
    /** When due updates last ran. */
    last: now,
    lastDrawn: now,
    /** When the last animation frame began; minus infinity before the first. */
    rafAt: Number.NEGATIVE_INFINITY,
    frames: 0,
    fps: 0,
    fpsAt: now,
    /** Game ticks since the page started. */
    engineTicks: 0,
    /** Redraws that are asked for between frames wait for the next one. */
    foldRedraws: !page.automated,
    redrawOwed: false,
    /** Something has moved since the last frame. What goes on moving by the clock sets it again as it is drawn. */
    hasMoved: true,
    /** The end of the pause after a redraw that no animation frame came for. */
    restsUntil: Number.NEGATIVE_INFINITY,
    /** The frame loop itself is drawing. */
    liveFrame: false,
    /** When this frame stops decoding new sprites; 0 until it has begun to. */
    spriteLoadUntil: 0,
    /** The last exception of the last frame, in an update or a draw. */
    frameError: "",
    frameErrors: 0,
  };
}

export type LoopState = ReturnType<typeof createLoopState>;
