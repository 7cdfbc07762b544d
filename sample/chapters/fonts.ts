/** The bitmap fonts. Each character is drawn large and brought down to whole pixels, its edges on the grid. */
import { type Canvas, createCanvas, type SKRSContext2D } from "@napi-rs/canvas";
import { face, type Weight } from "../art/letters.ts";
import { neutral } from "../art/palette.ts";
import { type Picture, paint, picture } from "../art/picture.ts";
import type { SampleFile } from "../files.ts";
import { sheet } from "../writers/dc6.ts";
import { type GlyphRecord, writeFontTable } from "../writers/font-table.ts";

interface Face {
  readonly name: string;
  /** Height of a capital, and of the small capitals that stand for small letters. */
  readonly capitals: number;
  readonly small: number;
  /** Rows of the cell above the capitals and below their feet. */
  readonly above: number;
  readonly below: number;
  readonly pitch: number;
  readonly weight: Weight;
  /** Width of the letters as a share of their natural width. */
  readonly narrow: number;
  /** Light letters are laid over a picture; dark ones are multiplied into a stone button. */
  readonly dark?: boolean;
}

const FACES: readonly Face[] = [
  { name: "font6", capitals: 7, small: 6, above: 1, below: 1, pitch: 8, weight: "bold", narrow: 0.92 },
  { name: "font8", capitals: 7, small: 6, above: 3, below: 2, pitch: 12, weight: "bold", narrow: 0.85 },
  { name: "font16", capitals: 10, small: 8, above: 4, below: 1, pitch: 15, weight: "strong", narrow: 0.85 },
  { name: "font24", capitals: 14, small: 11, above: 5, below: 3, pitch: 19, weight: "medium", narrow: 0.9 },
  { name: "font30", capitals: 18, small: 14, above: 7, below: 5, pitch: 30, weight: "strong", narrow: 0.92 },
  { name: "font42", capitals: 28, small: 22, above: 8, below: 6, pitch: 42, weight: "medium", narrow: 0.95 },
  { name: "fontformal10", capitals: 11, small: 9, above: 4, below: 3, pitch: 19, weight: "strong", narrow: 0.95 },
  { name: "fontformal11", capitals: 11, small: 8, above: 4, below: 3, pitch: 18, weight: "strong", narrow: 0.85 },
  { name: "fontformal12", capitals: 12, small: 9, above: 4, below: 4, pitch: 15, weight: "strong", narrow: 0.92 },
  { name: "fontingamechat", capitals: 9, small: 7, above: 3, below: 3, pitch: 15, weight: "strong", narrow: 0.85 },
  {
    name: "fontexocet10",
    capitals: 10,
    small: 8,
    above: 4,
    below: 4,
    pitch: 10,
    weight: "bold",
    narrow: 1,
    dark: true,
  },
  {
    name: "fontridiculous",
    capitals: 8,
    small: 7,
    above: 4,
    below: 3,
    pitch: 10,
    weight: "bold",
    narrow: 0.96,
    dark: true,
  },
];

const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => from + i);
const CODES = [...range(0x20, 0x7e), 0x85, 0x91, 0x92, ...range(0xa0, 0xfe)];
/** Three codes that the game's code page puts elsewhere. */
const MOVED: Readonly<Record<number, string>> = { 133: "…", 145: "‘", 146: "’" };

/** Pixels of the large drawing to one of the font. */
const FINE = 8;

interface Glyph {
  readonly advance: number;
  readonly width: number;
  /** How much of each pixel the character covers, row by row. */
  readonly cover: Float32Array;
}

function glyph(character: string, font: Face): Glyph {
  const height = font.above + font.capitals + font.below;
  const { canvas, left, advance } = drawLarge(character, font);
  const across = canvas.width;
  const { data } = canvas.getContext("2d").getImageData(0, 0, across, canvas.height);
  const width = Math.floor(across / FINE) - 2;
  const feet = (font.above + font.capitals) * FINE;
  const head = feet - heightOf(character, font) * FINE;
  const sourceOf = hasCrossbar(character) ? crossbarOnRow(data, across, head, feet) : (y: number) => y;
  /** What the fine rows of each pixel row add up to, column by column. */
  const columns = new Uint32Array(across * height);
  for (let y = 0; y < height * FINE; y++) {
    const to = Math.floor(y / FINE) * across;
    for (let x = 0, from = sourceOf(y) * across * 4 + 3; x < across; x++, from += 4) {
      columns[to + x] = columns[to + x]! + data[from]!;
    }
  }
  /** The character moved to the right by this many fine columns. */
  const moved = (by: number) => {
    const cover = new Float32Array(width * height);
    for (let at = 0; at < cover.length; at++) {
      const from = Math.floor(at / width) * across + ((at % width) + 1) * FINE - by;
      cover[at] = columns.subarray(from, from + FINE).reduce((sum, value) => sum + value, 0) / (255 * FINE * FINE);
    }
    // The sharpest place is the one where most pixels are full or empty; too far from its own place it gapes.
    const sharpness =
      cover.reduce((sum, value) => sum + value * value, 0) / cover.reduce((sum, value) => sum + value, 1);
    return { by, cover, score: sharpness - Math.abs(by) * 0.006 };
  };
  const best = range(Math.max(-left, -FINE / 2), FINE / 2)
    .map(moved)
    .reduce((most, next) => (next.score > most.score ? next : most));
  const loose = character === " " ? font.capitals * 0.1 : -0.05;
  return { advance: Math.max(1, Math.round((advance + best.by) / FINE + loose)), width, cover: best.cover };
}

/** Small letters are small capitals, taller than the typeface has them, so that they read at a few pixels. */
const isSmall = (character: string) => /[a-zà-öø-þ]/.test(character);
const heightOf = (character: string, font: Face) => (isSmall(character) ? font.small : font.capitals);

/** The character at eight times its size, one column in, its head and feet moved onto whole rows. */
function drawLarge(character: string, font: Face): { canvas: Canvas; left: number; advance: number } {
  const rows = heightOf(character, font);
  const text = isSmall(character) ? character.toUpperCase() : character;
  const measure = createCanvas(1, 1).getContext("2d");
  measure.font = face(font.weight, rows * FINE);
  const box = measure.measureText(text);
  const left = Math.max(0, Math.round(-box.actualBoundingBoxLeft * font.narrow));
  const right = Math.ceil(box.actualBoundingBoxRight * font.narrow);
  const baseline = (font.above + font.capitals) * FINE;
  const canvas = createCanvas(right + 5 * FINE, baseline + font.below * FINE);
  const context = canvas.getContext("2d");
  context.font = measure.font;
  context.fillStyle = "white";
  const onGrid = /[A-Z0-9]/i.test(character);
  context.translate(FINE + left + box.actualBoundingBoxLeft * font.narrow, baseline);
  context.scale(font.narrow, onGrid ? (rows * FINE) / box.actualBoundingBoxAscent : 1);
  context.fillText(text, 0, 0);
  if (character === "1") addFlag(context, rows * FINE, box.width);
  // The typeface's underscore, which is the chat bar's caret, is too thin to show.
  if (character === "_") context.fillRect(0, 0, box.width, FINE);
  return { canvas, left, advance: box.width * font.narrow };
}

type Span = readonly [from: number, to: number];
const scaled = (y: number, [from, to]: Span, [first, last]: Span) =>
  first + Math.floor(((y - from) / (to - from)) * (last - first));

const hasCrossbar = (character: string) => /^[ABEFHPR]/i.test(character.normalize("NFD"));

/**
 * Returns from which fine row each one is taken, so that the crossbar fills a row of pixels. Spread over two, the thin
 * bar of an H is too faint to read.
 */
function crossbarOnRow(data: Uint8ClampedArray, across: number, head: number, feet: number): (y: number) => number {
  const ink = (y: number) => {
    let sum = 0;
    for (let x = 0, at = y * across * 4 + 3; x < across; x++, at += 4) sum += data[at]!;
    return sum;
  };
  const middle = range(Math.round(head + (feet - head) * 0.3), Math.round(head + (feet - head) * 0.75));
  const inks = middle.map(ink);
  const [least, most] = [Math.min(...inks), Math.max(...inks)];
  const bar = middle.filter((_, i) => inks[i]! > (least + most) / 2);
  const [top, bottom] = [bar[0]!, bar.at(-1)! + 1];
  if (bottom - top >= FINE) return (y) => y;
  const row = Math.floor((top + bottom) / 2 / FINE) * FINE;
  return (y) => {
    if (y < head || y >= feet) return y;
    if (y < row) return scaled(y, [head, row], [head, top]);
    return y < row + FINE ? scaled(y, [row, row + FINE], [top, bottom]) : scaled(y, [row + FINE, feet], [bottom, feet]);
  };
}

/** The typeface's one is a plain stem with two feet and two wings; a flag tells it from the letter I. */
function addFlag(context: SKRSContext2D, height: number, width: number): void {
  const stem = width / 2;
  context.clearRect(0, -height * 1.1, width * 0.37, height * 0.55);
  context.clearRect(width * 0.63, -height * 1.1, width * 0.6, height * 0.55);
  context.beginPath();
  context.moveTo(stem + width * 0.1, -height);
  context.lineTo(stem - width * 0.5, -height * 0.74);
  context.lineTo(stem - width * 0.5, -height * 0.64);
  context.lineTo(stem, -height * 0.78);
  context.fill();
}

function fontFiles(font: Face): SampleFile[] {
  const glyphs = CODES.map((code) => glyph(MOVED[code] ?? String.fromCharCode(code), font));
  const cell = { width: Math.max(...glyphs.map((g) => g.width)), height: font.above + font.capitals + font.below };
  const frames = glyphs.map((g) => cast(g, cell, font));
  const records: GlyphRecord[] = glyphs.map(({ advance }, frame) => ({
    code: CODES[frame]!,
    advance,
    height: cell.height,
    frame,
  }));
  const path = `data\\local\\font\\latin\\${font.name}`;
  return [
    { archive: "q9data", path: `${path}.dc6`, bytes: sheet(frames) },
    { archive: "q9data", path: `${path}.tbl`, bytes: writeFontTable(font.pitch, cell.width, records) },
  ];
}

/**
 * The character in greys: light from above for a light face, near black with a lit lower edge for a dark one. A light one
 * casts a shadow to the right and down, where the next letter is drawn over it, so that it also reads on a light ground.
 */
function cast({ cover, width }: Glyph, cell: { width: number; height: number }, font: Face): Picture {
  const at = (x: number, y: number) => (x >= 0 && x < width && y >= 0 ? Math.min(1, cover[y * width + x]! * 1.2) : 0);
  return paint(picture(cell.width, cell.height), (x, y) => {
    const covered = at(x, y);
    if (covered < 0.14) {
      const isShaded = !font.dark && Math.max(at(x - 1, y), at(x, y - 1), at(x - 1, y - 1)) > 0.4;
      return isShaded ? neutral(0) : undefined;
    }
    const down = Math.max(0, (y - font.above) / font.capitals);
    // The screen brightens a frame: soft edges are stored darker, so that thin letters stay thin.
    if (font.dark) return neutral(1 - covered * (1 - 0.1 * down));
    return neutral(covered ** (font.capitals < 8 ? 0.75 : 1.25) * (0.78 - 0.25 * down));
  });
}

export default function fonts(): SampleFile[] {
  return FACES.flatMap(fontFiles);
}
