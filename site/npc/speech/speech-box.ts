/** The box at the top of the screen through which a spoken line scrolls upward. */
import { actArt } from "../../drawing/act-art.ts";
import type { Point } from "../../lib/scene.ts";
import { BOX_ART, boxOf, type Corners, menuFramePieces } from "../../panel-basics/box-frame.ts";
import { createPanelChrome } from "../../panel-basics/panel-chrome.ts";
import { fillBox, HALF_BLACK, type NpcArtSource } from "../menu/box-art.ts";
import { createSpeechClock, parseSpeechHeader, SPEECH_FIXED_ONE, splitSpeechLines } from "./speech-text.ts";

/** On a canvas that is 800 wide. */
const SPEECH_BOX: Corners = { x1: 237, y1: 7, x2: 562, y2: 129 };
const FILL = boxOf(SPEECH_BOX);
/** A point on the box, on a canvas of this width. */
export const speechPoint = (canvasWidth: number): Point => [Math.trunc(canvasWidth / 2), SPEECH_BOX.y2];
const SPEECH_PITCH = 18;
const TEXT = { left: 253, highestBaseline: 31, lowestBaseline: 124 } as const;
/** How far the first line scrolls beyond the lines after it. */
const SCROLLED_OUT = 112;
const ACT = 1;

const SPEECH_BOX_PIECES = menuFramePieces({
  x1: SPEECH_BOX.x1 - 1,
  y1: SPEECH_BOX.y1 - 1,
  x2: SPEECH_BOX.x2 + 2,
  y2: SPEECH_BOX.y2 + 1,
});

/** A press this soon after a line appeared is taken for the end of the click that opened it. */
const NPC_SPEECH_CLICK_COOLDOWN_MS = 100;

export type SpeechBox = ReturnType<typeof createSpeechBox>;
export type ShownLine = ReturnType<SpeechBox["show"]>;

/** Throws when a file is missing. */
export function createSpeechBox({ read, documentObject, string }: NpcArtSource) {
  const art = actArt(read, documentObject);
  const chrome = createPanelChrome(read, documentObject);
  // Missing art fails the build, not each frame.
  art.frames(BOX_ART.pieces);
  const font = art.font(ACT, "fontformal11");

  function paint(ctx: CanvasRenderingContext2D, lines: readonly string[], firstBaseline: number): void {
    const shift = Math.trunc((ctx.canvas.width - FILL.width) / 2) - FILL.x;
    fillBox(ctx, { ...FILL, x: FILL.x + shift }, HALF_BLACK);
    for (const [frame, x, bottom] of SPEECH_BOX_PIECES) chrome.cel(ctx, ACT, BOX_ART.pieces, frame, x + shift, bottom);
    for (const [i, line] of lines.entries()) {
      const baseline = firstBaseline + SPEECH_PITCH * i;
      if (baseline < TEXT.highestBaseline || baseline > TEXT.lowestBaseline) continue;
      font.drawAnchored(ctx, line, TEXT.left + shift, baseline);
    }
  }

  return {
    /** One showing of a line. It scrolls from its first draw on. */
    show(stringId: number, openedAt: number) {
      const { rate, spoken } = parseSpeechHeader(string(stringId));
      const lines = splitSpeechLines(spoken);
      const clock = createSpeechClock(rate);
      return {
        mayDismiss: (now: number): boolean => now - openedAt >= NPC_SPEECH_CLICK_COOLDOWN_MS,
        /**
         * Returns whether the text has scrolled out of the box. The page never gives `top`: with it as the first
         * baseline, the text stands still.
         */
        draw(ctx: CanvasRenderingContext2D, now: number, top?: number): boolean {
          if (top !== undefined) {
            paint(ctx, lines, top);
            return false;
          }
          const scrolled = Math.floor(clock(Math.floor(now)) / SPEECH_FIXED_ONE);
          paint(ctx, lines, TEXT.lowestBaseline - scrolled);
          return scrolled > Math.max(1, lines.length - 1) * SPEECH_PITCH + SCROLLED_OUT;
        },
      };
    },
  };
}
