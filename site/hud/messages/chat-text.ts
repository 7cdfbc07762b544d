/** What the message log, the chat bar, the speech bubbles and the Help screen share for drawing text over the game. */
import { drawInFrame, hudOrigin } from "../../panel-basics/hud-origin.ts";

export const CHAT_FONT = "fontingamechat";
export const DIM_ALPHA = 0.5;

export type Measure = (text: string) => number;
/** The right and bottom edges lie outside it. */
export type Edges = readonly [left: number, top: number, right: number, bottom: number];

/** Draws in the centred 800 × 600 frame. */
export function drawTextSheet<T>(ctx: CanvasRenderingContext2D, width: number, height: number, draw: () => T): T {
  return drawInFrame(ctx, hudOrigin(width, height), draw);
}

/** Darkens what is drawn there by half. */
export function dimBox(ctx: CanvasRenderingContext2D, [left, top, right, bottom]: Edges): void {
  ctx.save();
  ctx.fillStyle = `rgba(0, 0, 0, ${DIM_ALPHA})`;
  ctx.fillRect(left, top, right - left, bottom - top);
  ctx.restore();
}

/** Breaks a text into lines at white space. A word that is wider than a line is cut. */
export function wrapWords(text: string, measure: Measure, width: number): string[] {
  const lines: string[] = [];
  let line = "";
  const joined = (piece: string) => (line === "" ? piece : `${line} ${piece}`);
  const fits = (piece: string) => line === "" || measure(joined(piece)) <= width;

  for (let word of text.match(/\S+/g) ?? []) {
    while (word.length > 1 && measure(word) > width) {
      let cut = 1;
      while (cut < word.length - 1 && measure(joined(word.slice(0, cut + 1))) <= width) cut++;
      if (fits(word.slice(0, cut))) {
        line = joined(word.slice(0, cut));
        word = word.slice(cut);
      }
      lines.push(line);
      line = "";
    }
    if (fits(word)) line = joined(word);
    else {
      lines.push(line);
      line = word;
    }
  }
  return line === "" ? lines : [...lines, line];
}
