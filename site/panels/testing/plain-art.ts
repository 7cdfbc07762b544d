/** Archives in which every file exists: black palettes, fonts without letters, and sheets of 24 plain frames. */
import { paint, picture } from "../../../sample/art/picture.ts";
import { sheet } from "../../../sample/writers/dc6.ts";
import { writeFontTable } from "../../../sample/writers/font-table.ts";

const FRAMES = sheet(Array.from({ length: 24 }, () => paint(picture(100, 30), () => 1)));

export function readPlainArt(path: string): Uint8Array {
  if (path.endsWith("pal.dat")) return new Uint8Array(768);
  if (path.endsWith(".pl2")) return new Uint8Array(443_175);
  return path.endsWith(".tbl") ? writeFontTable(10, 8, []) : FRAMES;
}
