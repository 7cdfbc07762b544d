/** Where the trade screen's marks, texts and hover texts lie, and how the request box is laid out. */

import type { Box, Point } from "../../lib/scene.ts";
import { framePoint } from "../../panel-basics/hud-origin.ts";
import type { TradeButton } from "./skar-game-trade.ts";
import { TRADE_STATE, type TradeRecord } from "./trade-record.ts";

/** String indexes. */
export const TRADE_STR = Object.freeze({
  ASKED: 4042,
  ASKING: 4043,
  CANCEL: 3400,
  ACCEPT: 3401,
  GOLD: 2215,
  TIP_ACCEPT: 4131,
  TIP_CANCEL: 4130,
});

/** The panel's corner in the 800 × 600 frame. All but the request box counts from it. */
export const TRADE_ORIGIN = Object.freeze({ x: 80, y: 60 });

/** Returns the point of the panel under a canvas point. */
export function tradePoint(px: number, py: number, w: number, h: number): Point {
  const [x, y] = framePoint(px, py, w, h);
  return [x - TRADE_ORIGIN.x, y - TRADE_ORIGIN.y];
}

export const MARK_SIZE = 32;

/** The marks by their left column and bottom row, and the two lines of name and gold. */
export const TRADE_LAYOUT = Object.freeze({
  marks: { theirs: [275, 202], accept: [223, 416], cancel: [275, 416] },
  nameX: 25,
  nameMax: 112,
  goldLabelCentre: 187,
  goldRight: 292,
  theirRow: 27,
  ownRow: 242,
} as const);

const BUTTONS: readonly TradeButton[] = ["accept", "cancel"];

/** A button's edges don't belong to it. */
export const tradeButtonAt = (x: number, y: number): TradeButton | null =>
  BUTTONS.find((button) => {
    const [left, bottom] = TRADE_LAYOUT.marks[button];
    return x > left && x < left + MARK_SIZE && y > bottom - MARK_SIZE && y < bottom;
  }) ?? null;

export interface TradeMark {
  readonly frame: number;
  readonly tint: "green" | "red" | null;
}

const MARK_FRAME = { cancel: 10, cancelPressed: 11, unchecked: 16, checked: 17 } as const;

const checkMark = (checked: boolean): TradeMark =>
  checked ? { frame: MARK_FRAME.checked, tint: "green" } : { frame: MARK_FRAME.unchecked, tint: null };

export const tradeMarks = (trade: TradeRecord): Record<keyof typeof TRADE_LAYOUT.marks, TradeMark> => ({
  theirs: checkMark(trade.theirAccept),
  accept: trade.blocked ? { frame: MARK_FRAME.unchecked, tint: "red" } : checkMark(trade.ownAccept || trade.latch),
  cancel: { frame: trade.cancelPressed ? MARK_FRAME.cancelPressed : MARK_FRAME.cancel, tint: null },
});

/** The area of each hover text, edges included, and its plate's left edge and anchor row. */
const TRADE_TIPS = [
  { left: 273, right: 307, top: 168, bottom: 202, tip: { string: TRADE_STR.TIP_ACCEPT, x: 239, y: 167 } },
  { left: 221, right: 255, top: 383, bottom: 417, tip: { string: TRADE_STR.TIP_ACCEPT, x: 187, y: 382 } },
  { left: 273, right: 307, top: 383, bottom: 417, tip: { string: TRADE_STR.TIP_CANCEL, x: 263, y: 382 } },
] as const;

export function tradeTip({ ui, panel, state, goldBox }: TradeRecord, x: number, y: number) {
  if (!ui || !panel || state < TRADE_STATE.OPEN || goldBox) return null;
  return (
    TRADE_TIPS.find(({ left, right, top, bottom }) => x >= left && x <= right && y >= top && y <= bottom)?.tip ?? null
  );
}

export const TRADE_BOX = Object.freeze({ centre: 320, anchor: 100, title: 21, pitch: 15, padX: 20, padY: 15 });

/** A line of the request box, by its left column and bottom row. */
export interface BoxLine {
  readonly x: number;
  readonly y: number;
  readonly width: number;
}

/** Lays out the request box, in the frame, for lines of these widths. The first is no answer. */
export function tradeBoxLayout(
  widths: readonly number[],
  answerLines = 1,
): Box & { readonly lines: readonly BoxLine[] } {
  const { centre, anchor, title, pitch, padX, padY } = TRADE_BOX;
  const outer = Math.max(0, ...widths) + padX;
  const [x, y] = [centre - Math.trunc(outer / 2), anchor - title];
  const lines = widths.map((width, i) => ({
    x: x + Math.trunc((outer - width + 1) / 2) + 1,
    y: y + pitch * (1 + answerLines * i),
    width,
  }));
  return { x, y, width: outer, height: pitch * (1 + answerLines * (widths.length - 1)) + padY, lines };
}

/** The lines of each request box; `accept` is the answer that a press on the line gives. */
export const BOX_LINES: Readonly<Record<"asked" | "asking", readonly { string: number; accept?: boolean }[]>> = {
  asked: [
    { string: TRADE_STR.ASKED },
    { string: TRADE_STR.ACCEPT, accept: true },
    { string: TRADE_STR.CANCEL, accept: false },
  ],
  asking: [{ string: TRADE_STR.ASKING }, { string: TRADE_STR.CANCEL, accept: false }],
};
