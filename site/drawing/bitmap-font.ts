/**
 * The game's bitmap fonts: a sprite sheet of glyphs and a table of their advances, to measure and draw text. A colour
 * code (U+00FF, "c" and a digit) has no width; the caller splits the text there and draws each piece with the font of
 * its colour.
 */

import type { Dc6Frame, Dc6Sprite } from "../formats/dc6.ts";
import type { FontTable } from "../formats/font-table.ts";
import type { DatPalette } from "../formats/palette.ts";
import { getOrCreate } from "../lib/memo.ts";
import type { Blender } from "./blender.ts";
import { DRAW_MODE, type DrawAs, type DrawRecord, recordDc6 } from "./drawlist.ts";
import { type CanvasSource, frameCanvas } from "./frame-canvas.ts";

/** One printable character of Latin-1. The fonts have no others. */
export const PRINTABLE = /^[ -~\u00a1-\u00ff]$/;

export interface FontGlyph {
  readonly canvas: HTMLCanvasElement;
  /** How far the pen moves. */
  readonly advance: number;
  readonly height: number;
  readonly frame: Dc6Frame;
  /** Of the frame in its sheet. */
  readonly index: number;
}

/** One glyph of a draw call, with the point it was asked to stand on. */
export interface DrawnGlyph {
  readonly character: string;
  readonly index: number;
  readonly path: string | null;
  readonly x: number;
  readonly y: number;
}

export type OnGlyph = (glyph: DrawnGlyph) => void;

export interface FontOptions {
  readonly dc6: Dc6Sprite;
  readonly tbl: FontTable;
  /** What the letters are painted in; a text colour is a palette of its own. */
  readonly palette: DatPalette;
  readonly documentObject?: CanvasSource;
  /** The sheet's archive path. A font without one stays out of the draw log. */
  readonly path?: string | null;
  /** How the letters are logged and, with a blender, drawn. */
  readonly drawAs?: DrawAs & { readonly blend?: Blender | null };
  /** Gets the log's record of each letter. */
  readonly onGlyph?: ((record: DrawRecord & { readonly char: string }) => void) | null;
}

/** Adds up a text's advances, or returns null to leave it to the page. */
export type TextWidthBackend = (advances: Uint8Array, text: string, coded: boolean) => number | null;

let textWidthBackend: TextWidthBackend | null = null;

export function setTextWidthBackend(fn: TextWidthBackend | null): void {
  textWidthBackend = fn;
}

const LINE_FEED = 10;
const COLOUR_CODE = /\u00ffc[0-9]/;
/** Colour codes that a backend does not skip as the page does: unknown ones, and any at the very end. */
const UNSURE_CODE = /\u00ffc[^0-6]|\u00ff(c.?)?$/s;

const LABEL: NonNullable<FontOptions["drawAs"]> = { op: "celcolor" };

export function createFont(options: FontOptions) {
  const { dc6, tbl, palette, documentObject, path = null, drawAs = LABEL, onGlyph: onRecord } = options;
  const glyphs = new Map<number, FontGlyph | null>();
  let advances: Uint8Array | null = null;

  function makeGlyph(code: number): FontGlyph | null {
    const character = tbl.chars.get(code);
    const frame = character && dc6.frames[character.imageIndex];
    if (!frame) return null;
    const canvas = frameCanvas(frame, palette, documentObject);
    return { canvas, advance: character.width, height: character.height, frame, index: character.imageIndex };
  }

  const glyph = (code: number): FontGlyph | null => getOrCreate(glyphs, code, () => makeGlyph(code));

  function advanceTable(): Uint8Array {
    if (advances !== null) return advances;
    advances = new Uint8Array(65536);
    for (const [code, { width, imageIndex }] of tbl.chars) {
      if (dc6.frames[imageIndex]) advances[code] = width;
    }
    return advances;
  }

  function measure(text: string, coded = false): number {
    const width = textWidthBackend?.(advanceTable(), text, coded) ?? null;
    if (width !== null) return width;
    if (coded) return withoutCodes(text);
    const table = advanceTable();
    let sum = 0;
    for (let i = 0; i < text.length; i++) {
      const code = text.charCodeAt(i);
      if (code !== LINE_FEED) sum += table[code]!;
    }
    return sum;
  }

  const withoutCodes = (text: string) => text.split(COLOUR_CODE).reduce((sum, piece) => sum + measure(piece), 0);

  function record(character: string, { index, frame }: FontGlyph, left: number, top: number): void {
    if (path === null) return;
    const drawn = recordDc6(path, index, frame, left, top, drawAs);
    onRecord?.({ ...drawn, char: character });
  }

  return {
    lineHeight: tbl.header.height,
    /** The height of the tallest letter's frame; buttons centre this, not the line. */
    cellHeight: dc6.frames.reduce((tallest, frame) => Math.max(tallest, frame.height), 0),
    glyph,
    /** The advance of each 16-bit code point: always the same object. */
    advanceTable,
    measure,
    /** The width of a text that may hold colour codes. */
    measureCoded: (text: string) =>
      textWidthBackend !== null && !UNSURE_CODE.test(text) ? measure(text, true) : withoutCodes(text),

    /** Draws with the letters' bottom row on `anchorY`; returns how far the pen has moved. */
    drawAnchored(ctx: CanvasRenderingContext2D, text: string, x: number, anchorY: number, onGlyph?: OnGlyph): number {
      let pen = Math.trunc(x);
      for (const character of text) {
        const drawn = glyph(character.codePointAt(0)!);
        if (drawn === null) continue;
        const { frame, index } = drawn;
        const left = pen + frame.offsetX;
        const top = anchorY + frame.offsetY - frame.height + 1;
        if (drawAs.blend) drawAs.blend(ctx, frame, left, top, drawAs.mode ?? DRAW_MODE.opaque);
        else ctx.drawImage(drawn.canvas, left, top);
        record(character, drawn, left, top);
        onGlyph?.({ character, index, path, x: pen, y: anchorY });
        pen += drawn.advance;
      }
      return pen - x;
    },

    /** The same with the letters' top left corner on the pen. */
    draw(ctx: CanvasRenderingContext2D, text: string, x: number, y: number, onGlyph?: OnGlyph): number {
      const top = Math.round(y);
      let pen = x;
      for (const character of text) {
        const drawn = glyph(character.codePointAt(0)!);
        if (drawn === null) continue;
        const left = Math.round(pen);
        ctx.drawImage(drawn.canvas, left, top);
        onGlyph?.({ character, index: drawn.index, path, x: left, y: top });
        record(character, drawn, left, top);
        pen += drawn.advance;
      }
      return pen - x;
    },
  };
}

export type BitmapFont = ReturnType<typeof createFont>;
