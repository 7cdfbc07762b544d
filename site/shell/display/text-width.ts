/** Lets the engine decode font tables and measure texts, so that every text has the width that the game gives it. */
import { setTextWidthBackend, type TextWidthBackend } from "../../drawing/bitmap-font.ts";
import type { Engine } from "../../engine/engine.ts";
import { type FontTableBackend, setFontTableBackend } from "../../formats/font-table.ts";

const TEXT_WIDTH_UNITS = 2048;
const MAX_TABLE_BYTES = 65536;
/** Bytes of one character in a table file, and as the engine decodes it. */
const STORED_BYTES = 14;
const DECODED_BYTES = 5;

export const fontTableDecoder =
  (engine: Engine): FontTableBackend =>
  (bytes) => {
    if (bytes.length > MAX_TABLE_BYTES) return null;
    return engine.withBytes(bytes, (file) =>
      engine.withScratch(DECODED_BYTES * Math.max(1, Math.ceil(bytes.length / STORED_BYTES)), (out) => {
        const count = engine.call("q9_win_font_tbl_decode", BigInt(file), bytes.length, BigInt(out));
        return count > 0 ? engine.copy(out, count * DECODED_BYTES) : null;
      }),
    );
  };

export function textMeasurer(engine: Engine): TextWidthBackend {
  // Fonts are built anew for each game, so a table's copy is freed with its font.
  const copies = new WeakMap<Uint8Array, number>();
  const collected = new FinalizationRegistry(engine.release);
  let scratch = 0;

  function copyOf(advances: Uint8Array): number {
    let address = copies.get(advances);
    if (address === undefined) {
      address = engine.alloc(advances.length);
      engine.write(address, advances);
      copies.set(advances, address);
      collected.register(advances, address);
    }
    return address;
  }

  return (advances, text, coded) => {
    const name = coded ? "q9_win_text_width_cc" : "q9_win_text_width";
    if (!engine.has(name) || text.length > TEXT_WIDTH_UNITS) return null;
    scratch ||= engine.alloc(2 * TEXT_WIDTH_UNITS);
    const table = copyOf(advances);
    const units = engine.view(scratch, 2 * text.length);
    for (let i = 0; i < text.length; i++) units.setUint16(2 * i, text.charCodeAt(i), true);
    return engine.call(name, BigInt(table), BigInt(scratch), text.length);
  };
}

let installedFor: Engine | null = null;

/** Cheap enough for every update. */
export function installTextWidthBackend(engine: Engine): void {
  if (installedFor === engine || !engine.has("q9_win_text_width")) return;
  installedFor = engine;
  if (engine.has("q9_win_font_tbl_decode")) setFontTableBackend(fontTableDecoder(engine));
  setTextWidthBackend(textMeasurer(engine));
}
