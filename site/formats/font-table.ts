/** Font tables: which frame of a font's sprite sheet draws a character, and how far the pen then moves. */

import { record, u8, u16, viewOf } from "../lib/record.ts";

export const FONT_HEADER = record(12, { height: u8(10), width: u8(11) });
const MAGIC = "Woo!";

/** `width` is the advance: the frames of a font are all as wide as its widest letter. */
export const FONT_RECORD = record(14, { code: u16(0), width: u8(3), height: u8(4), imageIndex: u8(8) });
/** The same as the engine's decoder writes it. */
const ENGINE_RECORD = record(5, { code: u16(0), width: u8(2), height: u8(3), imageIndex: u8(4) });

export interface FontCharacter {
  readonly width: number;
  readonly height: number;
  readonly imageIndex: number;
}

export interface FontTable {
  readonly header: { readonly height: number; readonly width: number };
  /** By code point. */
  readonly chars: ReadonlyMap<number, FontCharacter>;
}

/** Takes a table file and returns its characters, 5 bytes each, or null to leave them to the page. */
export type FontTableBackend = (bytes: Uint8Array) => Uint8Array | null;

let backend: FontTableBackend | null = null;

export function setFontTableBackend(fn: FontTableBackend | null): void {
  backend = fn;
}

function readCharacters(bytes: Uint8Array, layout: typeof FONT_RECORD, start: number): Map<number, FontCharacter> {
  const view = viewOf(bytes);
  const chars = new Map<number, FontCharacter>();
  for (let at = start; at + layout.size <= bytes.length; at += layout.size) {
    const { code, ...character } = layout.read(view, at);
    chars.set(code, character);
  }
  return chars;
}

export function decodeFontTbl(bytes: Uint8Array): FontTable {
  if (!(bytes instanceof Uint8Array) || bytes.length < FONT_HEADER.size) throw new TypeError("font tbl too short");
  const magic = String.fromCharCode(...bytes.subarray(0, MAGIC.length));
  if (magic !== MAGIC) throw new Error(`font tbl magic ${JSON.stringify(magic)}, expected "${MAGIC}"`);
  const header = FONT_HEADER.read(viewOf(bytes));
  const decoded = backend?.(bytes);
  const chars = decoded
    ? readCharacters(decoded, ENGINE_RECORD, 0)
    : readCharacters(bytes, FONT_RECORD, FONT_HEADER.size);
  return { header, chars };
}
