/** What the frame loop keeps between frames. */
import { errorStack } from "../../../lib/errors.ts";
import { createGameClock, type GameClock } from "../../../lib/game-clock.ts";
import type { Page } from "../page.ts";

/** The frame loop's own memory; times are milliseconds of the page's clock. */
export interface LoopState {
  readonly clock: GameClock;
  /** When due updates last ran. */
  last: number;
  lastDrawn: number;
  /** When the last animation frame began; minus infinity before the first. */
  rafAt: number;
  frames: number;
  fps: number;
  fpsAt: number;
  /** Game ticks since the page started. */
  engineTicks: number;
  /** Redraws that are asked for between frames wait for the next one. */
  readonly foldRedraws: boolean;
  redrawOwed: boolean;
  /** The frame loop itself is drawing. */
  liveFrame: boolean;
  /** When this frame stops decoding new sprites; 0 until it has begun to. */
  spriteLoadUntil: number;
  /** The last exception of the last frame, in an update or a draw. */
  frameError: string;
  frameErrors: number;
}

export function noteFrameError(loop: LoopState, error: unknown): void {
  loop.frameError = errorStack(error);
  loop.frameErrors++;
}

export function createLoopState(page: Page): LoopState {
  const now = page.now();
  return {
    clock: createGameClock(),
    last: now,
    lastDrawn: now,
    rafAt: Number.NEGATIVE_INFINITY,
    frames: 0,
    fps: 0,
    fpsAt: now,
    engineTicks: 0,
    foldRedraws: !page.automated,
    redrawOwed: false,
    liveFrame: false,
    spriteLoadUntil: 0,
    frameError: "",
    frameErrors: 0,
  };
}
