/**
 * The end of the front end. A browser only lets a page close a tab that the page opened itself, so the
 * screen fades, the close is tried, and a notice names the one thing that is left to the player.
 */
import type { BitmapFont } from "../drawing/bitmap-font.ts";
import { sceneTransform } from "../lib/scene.ts";

export const EXIT_FADE_MS = 1000;
export const EXIT_PANEL_DELAY_MS = 250;
export const EXIT_PANEL_TEXT = "You can close this tab.";

export interface ExitSequence {
  readonly active: boolean;
  start(): boolean;
  reset(): void;
  draw(context: CanvasRenderingContext2D, w: number, h: number): void;
  readonly evidence: ExitEvidence;
}

export interface ExitEvidence {
  readonly active: boolean;
  readonly phase: "fading" | "panel" | null;
  readonly alpha: number;
  readonly closeAttempted: boolean;
  readonly closeError: string;
  readonly text: string;
}

export interface ExitOptions {
  readonly font: BitmapFont | null;
  readonly now?: () => number;
  readonly close?: () => void;
}

export function createExitSequence({
  font,
  now = () => performance.now(),
  close = () => window.close(),
}: ExitOptions): ExitSequence {
  let startedAt: number | null = null;
  let phase: "fading" | "panel" = "fading";
  let closeAttempted = false;
  let closeError = "";
  let timers: ReturnType<typeof setTimeout>[] = [];

  const alpha = () => (startedAt === null ? 0 : Math.min(1, Math.max(0, (now() - startedAt) / EXIT_FADE_MS)));

  const sequence: ExitSequence = {
    get active() {
      return startedAt !== null;
    },
    start() {
      if (startedAt !== null) return false;
      startedAt = now();
      phase = "fading";
      closeAttempted = false;
      closeError = "";
      // Timers and not frames: both also come in a hidden tab.
      timers = [
        setTimeout(() => {
          closeAttempted = true;
          try {
            close();
          } catch (error) {
            closeError = String(error);
          }
        }, EXIT_FADE_MS),
        setTimeout(() => {
          phase = "panel";
        }, EXIT_FADE_MS + EXIT_PANEL_DELAY_MS),
      ];
      return true;
    },
    reset() {
      timers.forEach(clearTimeout);
      startedAt = null;
    },
    draw(context, w, h) {
      if (startedAt === null) return;
      context.fillStyle = `rgba(0, 0, 0, ${alpha()})`;
      context.fillRect(0, 0, w, h);
      if (phase === "panel" && font) drawNotice(context, font, w, h);
    },
    get evidence() {
      return {
        active: startedAt !== null,
        phase: startedAt === null ? null : phase,
        alpha: alpha(),
        closeAttempted,
        closeError,
        text: EXIT_PANEL_TEXT,
      };
    },
  };
  return sequence;
}

function drawNotice(context: CanvasRenderingContext2D, font: BitmapFont, w: number, h: number): void {
  const { scale, left, top } = sceneTransform(w, h);
  context.save();
  context.imageSmoothingEnabled = false;
  context.setTransform(scale, 0, 0, scale, left, top);
  font.drawAnchored(
    context,
    EXIT_PANEL_TEXT,
    Math.round((800 - font.measure(EXIT_PANEL_TEXT)) / 2),
    Math.round(300 + font.lineHeight / 2),
  );
  context.restore();
}
