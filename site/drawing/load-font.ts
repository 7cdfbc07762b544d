/** Reads one of the game's bitmap fonts out of the archives. */
import { decodeFontTbl } from "../formats/font-table.ts";
import type { DatPalette } from "../formats/palette.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import { type BitmapFont, createFont, type FontOptions } from "./bitmap-font.ts";
import type { CanvasSource } from "./frame-canvas.ts";
import { readDc6 } from "./read-dc6.ts";

/** The glyph sheet of the font with this name, such as "font16". A path stays as it is. */
export const fontPath = (name: string): string =>
  name.includes("\\") ? name : `data\\local\\font\\latin\\${name}.dc6`;

const tableOf = (sheet: string): string => sheet.replace(/dc6$/, "tbl");

/** All that `loadFont` reads. */
export const fontFiles = (name: string): readonly string[] => [fontPath(name), tableOf(fontPath(name))];

/** `colour` is the text colour that the palette was shifted to, for the draw log. */
export function loadFont(
  read: ReadAsset,
  name: string,
  palette: DatPalette,
  documentObject: CanvasSource,
  colour = 0,
  drawAs: FontOptions["drawAs"] = { op: "celcolor", mode: 5, extra: colour },
): BitmapFont {
  const path = fontPath(name);
  return createFont({
    dc6: readDc6(read, path),
    tbl: decodeFontTbl(read(tableOf(path))),
    palette,
    documentObject,
    path,
    drawAs,
  });
}
