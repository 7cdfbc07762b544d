/**
 * Draws the text of the page's HTML overlays in the game's font. Until the font can be read an element keeps its plain
 * text.
 */
import type { BitmapFont, FontGlyph } from "./bitmap-font.ts";
import { packWords } from "./wrap-text.ts";

const RETRY_MS = 500;
/** The glyphs' own height: at a font size of 16 pixels they show as they are. */
const CEL_PX = 16;

export interface OverlayOptions {
  /** The widest line in pixels; none without one. */
  readonly wrap?: number;
  readonly documentObject?: Document;
}

export interface PaintedGlyph {
  readonly character: string;
  readonly frame: number;
  readonly x: number;
  readonly line: number;
}

interface OverlayText {
  readonly text: string;
  readonly options: OverlayOptions;
  /** Null until the text is painted. */
  glyphs: readonly PaintedGlyph[] | null;
}

let fontProvider: () => BitmapFont | null | undefined = () => null;
const texts = new WeakMap<Element, OverlayText>();
const waiting = new Set<HTMLElement>();
let retrying = false;

/** Sets the function that supplies the font, which returns nothing while the font can't be read. */
export function setOverlayFont(get: () => BitmapFont | null | undefined): void {
  fontProvider = get;
  flushOverlayText();
}

/** True when the element shows the text in the game's font. */
export function setOverlayText(element: HTMLElement | null, text = "", options: OverlayOptions = {}): boolean {
  if (!element) return false;
  const before = texts.get(element);
  if (before?.glyphs && before.text === text) return true;
  element.textContent = text;
  texts.set(element, { text, options, glyphs: null });
  waiting.delete(element);
  if (text === "") return false;
  if (paint(element)) return true;
  waiting.add(element);
  armRetry();
  return false;
}

/** Paints every waiting element that it can and returns how many still wait. */
export function flushOverlayText(): number {
  for (const element of waiting) if (paint(element)) waiting.delete(element);
  if (waiting.size > 0) armRetry();
  return waiting.size;
}

/** The glyphs that an element shows; none while it shows plain text. The page doesn't call it. */
export const overlayGlyphs = (element: Element): readonly PaintedGlyph[] => texts.get(element)?.glyphs ?? [];

function armRetry(): void {
  if (retrying) return;
  retrying = true;
  setTimeout(() => {
    retrying = false;
    flushOverlayText();
  }, RETRY_MS);
}

function paint(element: HTMLElement): boolean {
  const overlay = texts.get(element);
  const font = fontProvider();
  if (!overlay || !font) return false;
  const lines = wrapOverlayText(font, overlay.text, overlay.options.wrap);
  const canvas = (overlay.options.documentObject ?? document).createElement("canvas");
  canvas.width = Math.max(1, ...lines.map((line) => font.measure(line)));
  canvas.height = Math.max(1, lines.length * font.lineHeight);
  const context = canvas.getContext("2d");
  if (!context) return false;
  overlay.glyphs = paintOverlayLines(context, font, lines);
  canvas.textContent = overlay.text;
  canvas.style.cssText = `height:${canvas.height / CEL_PX}em;max-width:100%;object-fit:contain;vertical-align:middle`;
  element.replaceChildren(canvas);
  return true;
}

/** Breaks a text at blanks; a word that is too wide stands alone on its line. */
export function wrapOverlayText(font: BitmapFont, text: string, wrap = 0): string[] {
  const paragraphs = text.split("\n");
  if (!(wrap > 0)) return paragraphs;
  return paragraphs.flatMap((paragraph) => packWords(paragraph.split(" "), (line) => font.measure(line) <= wrap));
}

function paintOverlayLines(
  context: CanvasRenderingContext2D,
  font: BitmapFont,
  lines: readonly string[],
): PaintedGlyph[] {
  const painted: PaintedGlyph[] = [];
  lines.forEach((text, line) => {
    let x = 0;
    for (const character of text) {
      const glyph: FontGlyph | null = font.glyph(character.codePointAt(0) as number);
      if (!glyph) continue;
      if (glyph.frame.width > 0 && glyph.frame.height > 0) {
        context.drawImage(glyph.canvas, x, line * font.lineHeight);
        painted.push({ character, frame: glyph.index, x, line });
      }
      x += glyph.advance;
    }
  });
  return painted;
}
