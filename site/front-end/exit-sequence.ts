/**
 * The end of the front end. A browser only lets a page close a tab that the page opened itself, so the
 * screen fades, the close is tried, and a notice names the one thing that is left to the player.
 */
import type { BitmapFont, DrawnGlyph } from "../drawing/bitmap-font.ts";
import { clamp } from "../lib/numbers.ts";
import { drawInScene, sceneTransform } from "../lib/scene.ts";

declare global {
  interface Window {
    /** Set by scripts that compare what lies under the fade. */
    __q9ExitNoFade?: boolean;
  }
}

const EXIT_FADE_MS = 1000;
const EXIT_PANEL_DELAY_MS = 250;
const EXIT_PANEL_TEXT = "You can close this tab.";

export interface ExitOptions {
  readonly font: BitmapFont | null;
  readonly now?: () => number;
  readonly close?: () => void;
}

const NOTHING_DRAWN = { alphaAtDraw: 0, fadePainted: false, notice: null as ReturnType<typeof drawNotice> | null };

export type ExitSequence = ReturnType<typeof createExitSequence>;

export function createExitSequence({ font, now = () => performance.now(), close = () => window.close() }: ExitOptions) {
  let startedAt: number | null = null;
  let phase: "fading" | "panel" = "fading";
  let closeAttempted = false;
  let closeError = "";
  let timers: ReturnType<typeof setTimeout>[] = [];
  /** What the last drawing did. */
  let drawn = NOTHING_DRAWN;

  const alpha = () => (startedAt === null ? 0 : clamp((now() - startedAt) / EXIT_FADE_MS, 0, 1));

  return {
    get active() {
      return startedAt !== null;
    },
    start(): boolean {
      if (startedAt !== null) return false;
      startedAt = now();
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
    /** The page doesn't call it: once begun, the end lasts. */
    reset(): void {
      timers.forEach(clearTimeout);
      startedAt = null;
      phase = "fading";
      closeAttempted = false;
      closeError = "";
      drawn = NOTHING_DRAWN;
    },
    draw(context: CanvasRenderingContext2D, w: number, h: number): void {
      if (startedAt === null) return;
      const alphaAtDraw = alpha();
      const fadePainted = alphaAtDraw > 0 && !globalThis.window?.__q9ExitNoFade;
      if (fadePainted) {
        context.fillStyle = `rgba(0, 0, 0, ${alphaAtDraw})`;
        context.fillRect(0, 0, w, h);
      }
      drawn = { alphaAtDraw, fadePainted, notice: phase === "panel" ? drawNotice(context, font, w, h) : null };
    },
    get evidence() {
      return {
        active: startedAt !== null,
        phase: startedAt === null ? null : phase,
        alpha: alpha(),
        ...drawn,
        fadeMs: EXIT_FADE_MS,
        closeAttempted,
        closeError,
        text: EXIT_PANEL_TEXT,
      };
    },
  };
}

function drawNotice(context: CanvasRenderingContext2D, font: BitmapFont | null, w: number, h: number) {
  const glyphs: DrawnGlyph[] = [];
  if (!font) return { text: EXIT_PANEL_TEXT, glyphs, error: "no front-end font" };
  const pen = Math.round((800 - font.measure(EXIT_PANEL_TEXT)) / 2);
  const baseline = Math.round(300 + font.lineHeight / 2);
  drawInScene(context, sceneTransform(w, h), () =>
    font.drawAnchored(context, EXIT_PANEL_TEXT, pen, baseline, (glyph) => glyphs.push(glyph)),
  );
  return { text: EXIT_PANEL_TEXT, glyphs, error: "" };
}
