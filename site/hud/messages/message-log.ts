/** Draws the game's messages: the log of all of them, the chat bar that one is typed into, and the newest one alone. */
import { actArt } from "../../drawing/act-art.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import { wrapWords } from "../../drawing/wrap-text.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import { clamp } from "../../lib/numbers.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { type Box, inBox } from "../../lib/scene.ts";
import { BOX_ART, frameParts, scrollBarPieces } from "../../panel-basics/box-frame.ts";
import { framePoint } from "../../panel-basics/hud-origin.ts";
import { createPanelChrome } from "../../panel-basics/panel-chrome.ts";
import { CHAT_FONT, DIM_ALPHA, dimBox, drawTextSheet, type Edges } from "./chat-text.ts";
import { listArrowAt, listGeometry } from "./list-press.ts";

const MSG = Object.freeze({ x: 37, y: 90, pitch: 16, rows: 23, thumbCels: 24, thumbTravel: 5, thumbStep: 12 });
export const MSG_LIST = listGeometry(5, 65, 780, 400);
export const CLOSE_RECT: Box = Object.freeze({ x: 355, y: 462, width: 80, height: 30 });
const LOG_BOX: Edges = [5, 30, 785, 500];
const TITLE = Object.freeze({ x: 349, y: 51 });
const CLOSE_LABEL = Object.freeze({ x: 376, y: 486 });
export const CHAT_BAR = Object.freeze({
  box: [127, 497, 672, 544] as Edges,
  x: 131,
  y: 512,
  width: 537,
  pitch: 15,
  rows: 3,
});
const POSTED = Object.freeze({ x: 15, y: 20, top: 6, bottom: 22, pad: 4, width: 770, pitch: 15 });

export const messageScrollMax = (total: number): number => Math.max(0, total - MSG.rows);

export const clampMessageScroll = (scroll: number, total: number): number =>
  clamp(Math.trunc(scroll) || 0, 0, messageScrollMax(total));

/** The outer frame, then the one around the list. */
const BOX_PIECES = [
  { x1: 5, y1: 30, x2: 785, y2: 500 },
  { x1: 5, y1: 65, x2: 785, y2: 465 },
].flatMap((box) => {
  const { upperCorners, top, left, right, lowerCorners, bottom } = frameParts(box);
  return [...upperCorners, ...top, ...left, ...right, ...lowerCorners, ...bottom];
});

export interface LogState {
  /** Oldest first. */
  readonly lines: readonly string[];
  /** In lines from the newest. */
  readonly scroll: number;
  readonly title: string;
  readonly close: string;
  readonly arrows: { readonly up: number; readonly down: number };
}

/** The rows that show, newest first, and where the thumb is. */
export function messageLogLayout(lines: readonly string[], wanted: number) {
  const scroll = clampMessageScroll(wanted, lines.length);
  const maxScroll = messageScrollMax(lines.length);
  const rows = Array.from({ length: Math.min(MSG.rows, lines.length) }, (_, i) => {
    const index = lines.length - 1 - scroll - i;
    return { index, y: MSG.y + i * MSG.pitch, text: lines[index]! };
  });
  const thumbY = maxScroll > 0 ? 94 + MSG.thumbStep * Math.floor((scroll * MSG.thumbTravel) / maxScroll) : null;
  return { scroll, maxScroll, rows, thumbY };
}

/** A line that fits keeps its blanks. */
const rowsWithin = (line: string, measure: (text: string) => number, width: number): readonly string[] =>
  measure(line) <= width ? [line] : wrapWords(line, measure, width);

export type MessageLogRenderer = ReturnType<typeof createMessageLogRenderer>;

export function createMessageLogRenderer(read: ReadAsset, documentObject: CanvasSource) {
  const chrome = createPanelChrome(read, documentObject);
  const art = actArt(read, documentObject);

  /** A line begins in white. Colour code 4 switches to gold, every other one back to white. */
  function drawLine(ctx: CanvasRenderingContext2D, act: number, line: string, x: number, y: number): void {
    let pen = x;
    for (const part of `${TEXT_COLOUR.white}${line}`.split(/ÿc(?=[\d:;])/)) {
      const font = art.font(act, CHAT_FONT, part[0] === `${TEXT_COLOUR.gold}` ? TEXT_COLOUR.gold : undefined);
      pen += font.drawAnchored(ctx, part.slice(1), pen, y);
    }
  }

  return {
    draw: (ctx: CanvasRenderingContext2D, width: number, height: number, state: LogState, act: number) =>
      drawTextSheet(ctx, width, height, () => {
        const { title, arrows, lines } = state;
        const { thumbY, ...layout } = messageLogLayout(lines, state.scroll);
        const thumb = thumbY === null ? null : { y: thumbY, cels: MSG.thumbCels };
        const { x, y, h, ax, ay, cels } = MSG_LIST;
        dimBox(ctx, LOG_BOX);
        const blits = [
          ...BOX_PIECES.map((piece) => chrome.cel(ctx, act, BOX_ART.pieces, ...piece)),
          ...scrollBarPieces({ x: ax, bottom: ay, cels, arrows, thumb }).map((piece) =>
            chrome.cel(ctx, act, BOX_ART.slider, ...piece),
          ),
        ];
        chrome.textIn(ctx, act, title, TITLE.x, TITLE.y, TEXT_COLOUR.gold);
        chrome.text(ctx, act, state.close, CLOSE_LABEL.x, CLOSE_LABEL.y);
        // A long line ends at the scroll bar.
        ctx.beginPath();
        ctx.rect(x, y, ax - 1 - x, h);
        ctx.clip();
        for (const row of layout.rows) drawLine(ctx, act, row.text, MSG.x, row.y);
        return { title, arrows, lines: lines.length, ...layout, thumb, blits, dim: DIM_ALPHA };
      }),

    /** A text that outgrows the bar's width goes on in the rows below, so that the caret stays in sight. */
    drawChatBar: (ctx: CanvasRenderingContext2D, width: number, height: number, text: string, act: number) =>
      drawTextSheet(ctx, width, height, () => {
        const { measureCoded } = art.font(act, CHAT_FONT);
        const typed = `${text}_`;
        const rows = rowsWithin(typed, measureCoded, CHAT_BAR.width).slice(-CHAT_BAR.rows);
        dimBox(ctx, CHAT_BAR.box);
        for (const [i, line] of rows.entries()) drawLine(ctx, act, line, CHAT_BAR.x, CHAT_BAR.y + i * CHAT_BAR.pitch);
        return { box: CHAT_BAR.box, text: [CHAT_BAR.x, CHAT_BAR.y], rows, dim: DIM_ALPHA };
      }),

    drawPosted: (ctx: CanvasRenderingContext2D, width: number, height: number, line: string, act: number) =>
      drawTextSheet(ctx, width, height, () => {
        const { x, y, top, bottom, pad, pitch } = POSTED;
        const { measureCoded } = art.font(act, CHAT_FONT);
        const rows = rowsWithin(line, measureCoded, POSTED.width);
        const textWidth = Math.max(...rows.map(measureCoded));
        const box: Edges = [x - pad, top, x + textWidth + pad, bottom + pitch * (rows.length - 1)];
        dimBox(ctx, box);
        for (const [i, row] of rows.entries()) drawLine(ctx, act, row, x, y + i * pitch);
        return { box, text: [x, y], width: textWidth, line, dim: DIM_ALPHA };
      }),

    hitClose: (px: number, py: number, width: number, height: number) =>
      inBox(CLOSE_RECT, ...framePoint(px, py, width, height)),
    hitScroll: (px: number, py: number, width: number, height: number) =>
      listArrowAt(MSG_LIST, ...framePoint(px, py, width, height)),
  };
}
