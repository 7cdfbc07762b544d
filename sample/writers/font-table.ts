/** Writes font tables. */
import { byteWriter } from "./bytes.ts";

export interface GlyphRecord {
  readonly code: number;
  readonly advance: number;
  readonly height: number;
  readonly frame: number;
}

/** The table beside a font's sheet: which frame a character has and how far it moves the pen. */
export function writeFontTable(lineHeight: number, width: number, glyphs: readonly GlyphRecord[]): Uint8Array {
  const out = byteWriter().text("Woo!").zeros(4).u16(glyphs.length).u8(lineHeight, width);
  for (const { code, advance, height, frame } of glyphs) {
    out.u16(code).u8(0, advance, height).zeros(3).u8(frame).zeros(5);
  }
  return out.done();
}
