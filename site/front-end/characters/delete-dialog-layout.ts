/** Where the parts of the delete confirmation lie on the scene, and how its text is broken into lines. */
import type { Measure } from "../../drawing/wrap-text.ts";

export const DELETE_STRINGS = Object.freeze({ question: 5163, yes: 5166, no: 5167, ok: 5102 });

export const DELETE_LAYOUT = Object.freeze({
  popup: { x: 268, y: 175 },
  text: { x: 268, width: 264, height: 120, marginX: 10, marginY: 8 },
  /** The bottom row of the first line. */
  firstAnchor: 218,
  leading: 4,
  no: { x: 281, y: 306 },
  yes: { x: 421, y: 306 },
  /** The notice and its button are placed by the row below them. */
  notice: { x: 268, below: 350 },
  noticeOk: { x: 351, below: 337 },
});

export interface DialogLine {
  readonly text: string;
  readonly x: number;
  /** The bottom row. */
  readonly anchor: number;
}

const TEXT = DELETE_LAYOUT.text;

/** Breaks a text into lines narrower than `avail`: at a space where there is one, else inside the word. */
export function wrapPixels(text: string, measure: Measure, avail: number = TEXT.width - 2 * TEXT.marginX): string[] {
  const lines: string[] = [];
  let rest = text;
  while (measure(rest) >= avail) {
    let tooWide = 0;
    while (measure(rest.slice(0, tooWide + 1)) < avail) tooWide++;
    const space = rest.lastIndexOf(" ", tooWide);
    // A first character that is wider than the line stands alone on it.
    const end = space >= 0 ? space : Math.max(tooWide, 1);
    lines.push(rest.slice(0, end));
    rest = rest.slice(end).replace(/^ /, "");
    if (rest === "") return lines;
  }
  return [...lines, rest];
}

/** Centres the lines in the popup's text box and drops those that don't fit into it. */
export function layoutLines(text: string, measure: Measure, fontHeight: number): DialogLine[] {
  const pitch = fontHeight + DELETE_LAYOUT.leading;
  return text
    .split("\n")
    .flatMap((line) => wrapPixels(line, measure))
    .slice(0, Math.floor((TEXT.height - 2 * TEXT.marginY) / pitch))
    .map((line, row) => ({
      text: line,
      x: TEXT.x + Math.max(Math.trunc((TEXT.width - measure(line)) / 2), 0),
      anchor: DELETE_LAYOUT.firstAnchor + row * pitch,
    }));
}
