/** What the side panels have in common: their four background cels, their close button and how text is placed. */
import type { BitmapFont } from "../drawing/bitmap-font.ts";
import { panelCloseFrame } from "./close-buttons.ts";
import { type CelPiece, CHROME_ART, type PanelChrome } from "./panel-chrome.ts";

/** The four frames of a panel on the left half; a panel on the right half stands `RIGHT_HALF` further. */
// biome-ignore format: one line
export const PANEL_QUARTERS: readonly CelPiece[] = [[0, 80, 316], [1, 336, 316], [2, 80, 492], [3, 336, 492]];
export const RIGHT_HALF = 320;

/** A text of the game's string tables, by key or by index; "" when there is none. */
export interface GameStrings {
  string(key: string): string;
  line(index: number): string;
}

export const drawCloseButton = (
  chrome: PanelChrome,
  ctx: CanvasRenderingContext2D,
  act: number,
  pressed: boolean,
  [x, bottom]: readonly [x: number, bottom: number],
) => chrome.cel(ctx, act, CHROME_ART.close, panelCloseFrame(pressed), x, bottom);

/** The left column of a text that is centred on a column. */
export const centredLeft = (font: Pick<BitmapFont, "measure">, text: string, centre: number): number =>
  Math.floor(centre - font.measure(text) / 2);

/** The left column of a text of this width, centred between two columns; a wider one starts at the first. */
export const centredBetween = (width: number, first: number, last: number): number =>
  first + Math.max(0, Math.floor((last - first + 1 - width) / 2));
