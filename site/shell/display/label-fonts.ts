/** The fonts and the colours of name plates, item labels and the page's own messages. */

import { actArt } from "../../drawing/act-art.ts";
import { clampAct } from "../../drawing/act-palette.ts";
import type { BitmapFont } from "../../drawing/bitmap-font.ts";
import { ensureFont } from "../../drawing/centred-text.ts";
import { FRONTEND } from "../../drawing/frontend-files.ts";
import { loadFont } from "../../drawing/load-font.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import type { AssetReader } from "../../files/mpq-assets.ts";
import { decodeDatPalette } from "../../formats/palette.ts";
import { createPlateShade } from "../../hud/object-plate-shade.ts";
import { orNull } from "../../lib/errors.ts";
import { getOrCreate } from "../../lib/memo.ts";
import { engineIsReady, readerOf, type Shell } from "../state/shell.ts";

/** Made on first use. */
export function hoverFont(shell: Shell): BitmapFont | null {
  const { display } = shell;
  if (engineIsReady(shell)) display.hoverFont = ensureFont(display.hoverFont, () => makeHoverFont(shell));
  return display.hoverFont;
}

const LABEL_FONT = "font16";
const SMALL_FONT = "font6";

const unitsPalette = (shell: Shell) => decodeDatPalette(readerOf(shell)(FRONTEND.palette));

const hoverFonts = new WeakMap<AssetReader, BitmapFont>();

const makeHoverFont = (shell: Shell): BitmapFont =>
  getOrCreate(hoverFonts, readerOf(shell), () =>
    loadFont(readerOf(shell), LABEL_FONT, unitsPalette(shell), shell.page.document),
  );

/** Builds the palette and the fonts of name plates and labels, always all together. */
export function buildChromeText(shell: Shell, fresh: boolean): void {
  const { chrome, display, page } = shell;
  if (!fresh && chrome.groundLabelFont) return;
  chrome.hoverPlatePalette = unitsPalette(shell);
  display.hoverFont = makeHoverFont(shell);
  chrome.automapFont = loadFont(readerOf(shell), SMALL_FONT, chrome.hoverPlatePalette, page.document);
  chrome.plateShade = createPlateShade(readerOf(shell));
  chrome.groundLabelFont = colouredFonts(shell, display.hoverFont);
}

/** Each act has its own text colours; a font is made on first use. */
function colouredFonts(shell: Shell, white: BitmapFont): (colour: number) => BitmapFont {
  const art = actArt(readerOf(shell), shell.page.document);
  return (colour) => {
    if (colour === TEXT_COLOUR.white) return white;
    return orNull(() => art.font(clampAct(shell.game.snapshot.act), LABEL_FONT, colour)) ?? white;
  };
}
