/** Draws the upload popup in the look of the game's connecting popup, in the middle of the frame. */

import { packWords } from "../../drawing/wrap-text.ts";
import type { Xy } from "../../lib/scene.ts";
import type { DoorColour, DoorFont } from "./door-art-build.ts";
import type { DoorPen } from "./door-pen.ts";
import type { UploadView } from "./upload-modal.ts";

interface TextBox {
  readonly font: DoorFont;
  readonly colour: DoorColour;
  readonly top: number;
  readonly inset: number;
  /** From line to line; without it, the font's height. */
  readonly step?: number;
  /** A text that would reach below this begins higher up. */
  readonly bottom?: number;
}

const POPUP = { x: 230, y: 202, w: 340, h: 224, anchorY: 426 };
const OK = { x: 336, y: 382, w: 128, h: 35, anchorY: 416, labelY: 391 };
const TITLE: TextBox = { font: "font30", colour: "white", top: 220, inset: 0, step: 23 };
const STATUS: TextBox = { font: "font24", colour: "white", top: 298, inset: 10, step: 19, bottom: 376 };
const DOTS: TextBox = { font: "fontformal12", colour: "gold", top: 354, inset: 10 };

export const uploadOkHit = (view: UploadView | null, { x, y }: Xy): boolean =>
  view?.ok === true && x >= OK.x && x < OK.x + OK.w && y > OK.anchorY - OK.h && y <= OK.anchorY;

export function drawUploadModal(
  pen: DoorPen,
  view: UploadView | null,
  { pressed, dots }: { readonly pressed: boolean; readonly dots: number },
): void {
  if (!view) return;
  if (!pen.art) pen.plainBox(POPUP);
  for (const [index, [stripX]] of pen.art?.meta.popup.entries() ?? [])
    pen.cel("popup", index, POPUP.x + stripX, POPUP.anchorY);
  drawTextBox(pen, TITLE, view.title);
  drawTextBox(pen, STATUS, view.text);
  if (view.busy) drawTextBox(pen, DOTS, ".".repeat(dots));
  if (!view.ok) return;

  if (pen.art) pen.cel("medium", pressed ? 1 : 0, OK.x, OK.anchorY);
  else pen.plainBox(OK, pressed);
  pen.label("OK", OK.x + OK.w / 2, OK.labelY, pressed ? 2 : 0);
}

function drawTextBox(pen: DoorPen, { font, colour, top, inset, step, bottom = Infinity }: TextBox, text: string): void {
  const width = POPUP.w - 2 * inset;
  const lineHeight = step ?? pen.art?.meta.fonts[font]?.ch ?? 0;
  const lines = wrapWords(text, (line) => pen.measure(font, line) <= width);
  const first = Math.min(top, bottom - lines.length * lineHeight);
  for (const [i, line] of lines.entries()) {
    const indent = Math.max(Math.trunc((width - pen.measure(font, line)) / 2), 0);
    pen.text(font, colour, line, POPUP.x + inset + indent, first + i * lineHeight);
  }
}

/** A word that is too long for a line, such as a file's name, loses its middle. */
export const wrapWords = (text: string, fits: (line: string) => boolean): string[] =>
  packWords(
    text.split(" ").map((word) => withoutMiddle(word, fits)),
    fits,
  );

function withoutMiddle(word: string, fits: (line: string) => boolean): string {
  let shown = word;
  for (let kept = word.length - 1; kept > 1 && !fits(shown); kept--) {
    shown = `${word.slice(0, Math.ceil(kept / 2))}…${word.slice(-Math.floor(kept / 2))}`;
  }
  return shown;
}
