/** Reads one of the game's bitmap fonts out of the archives. */
import { decodeFontTbl } from "../formats/font-table.ts";
import type { DatPalette } from "../formats/palette.ts";
import { memoize } from "../lib/memo.ts";
import { oncePerReader, type ReadAsset } from "../lib/read-asset.ts";
import { type BitmapFont, createFont, type FontOptions } from "./bitmap-font.ts";
import type { CanvasSource } from "./frame-canvas.ts";
import { readDc6 } from "./read-dc6.ts";

/** The glyph sheet of the font with this name, such as "font16". A path stays as it is. */
export const fontPath = (name: string): string =>
  name.includes("\\") ? name : `data\\local\\font\\latin\\${name}.dc6`;

const tableOf = (sheet: string): string => sheet.replace(/dc6$/, "tbl");

/** All that `loadFont` reads. */
export const fontFiles = (name: string): readonly string[] => [fontPath(name), tableOf(fontPath(name))];

/** Read once for all palettes: a text in a new colour needs no file. */
const decoded = oncePerReader((read) =>
  memoize((path: string) => ({ dc6: readDc6(read, path), tbl: decodeFontTbl(read(tableOf(path))) })),
);

/** `colour` is the text colour that the palette was shifted to, for the draw log. */
export function loadFont(
  read: ReadAsset,
  name: string,
  palette: DatPalette,
  documentObject: CanvasSource,
  colour = 0,
  drawAs: FontOptions["drawAs"] = { op: "celcolor", extra: colour },
): BitmapFont {
  const path = fontPath(name);
  return createFont({
    ...decoded(read)(path),
    palette,
    documentObject,
    path,
    drawAs,
  });
}
