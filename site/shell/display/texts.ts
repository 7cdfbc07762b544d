/** Texts that the page draws itself, in the game's label font. */

import { type BitmapFont, createFont } from "../../drawing/bitmap-font.ts";
import { drawCentredMessage, ensureFont } from "../../drawing/centred-text.ts";
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { decodeDc6 } from "../../formats/dc6.ts";
import { decodeFontTbl } from "../../formats/font-table.ts";
import { decodeDatPalette } from "../../formats/palette.ts";
import { engineIsReady, readerOf, type Shell } from "../state/shell.ts";

/** Made on first use. */
export function hoverFont(shell: Shell): BitmapFont | null {
  const { display } = shell;
  if (engineIsReady(shell)) display.hoverFont = ensureFont(display.hoverFont, () => makeHoverFont(shell));
  return display.hoverFont;
}

function makeHoverFont(shell: Shell): BitmapFont {
  const read = readerOf(shell);
  return createFont({
    dc6: decodeDc6(read(FRONTEND.versionFont)),
    tbl: decodeFontTbl(read(FRONTEND.versionFontTbl)),
    palette: decodeDatPalette(read(FRONTEND.palette)),
    documentObject: shell.page.document,
  });
}

/** Draws a message in the middle of the canvas, such as why a screen is missing. */
export function drawMessage(shell: Shell, text: string): void {
  const { canvas, context } = shell.page;
  drawCentredMessage(context, hoverFont(shell), text, canvas.width, canvas.height);
}
