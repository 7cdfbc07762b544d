/** The names of all items on the ground, shown while a key is held. The engine keeps them clear of each other. */
import type { BitmapFont, DrawnGlyph } from "../drawing/bitmap-font.ts";
import { nearestColour, packedColours } from "../drawing/colour-index.ts";
import { DRAW_MODE } from "../drawing/drawlist.ts";
import type { Engine } from "../engine/engine.ts";
import { TEXT_COLOUR } from "../engine/values.ts";
import type { DatPalette } from "../formats/palette.ts";
import { clamp } from "../lib/numbers.ts";
import type { Box } from "../lib/scene.ts";
import { PLATE_HEIGHT, PLATE_PADDING, type PlateRect, paintHoverPlate, shadePlate } from "./hover-lifebar.ts";

export interface GroundLabel {
  readonly id: number;
  readonly code: string;
  readonly lines: readonly string[];
  readonly quality: number;
  readonly colour: number;
  /** The canvas point of the item. */
  readonly x: number;
  readonly y: number;
}

export interface LabelPainter {
  readonly ctx: CanvasRenderingContext2D;
  readonly engine: Engine;
  readonly viewHeight: number;
  readonly font: (colour: number) => BitmapFont;
  readonly palette: DatPalette;
  readonly paintGlyphs: boolean;
}

/** The fields of a label that the engine has placed. */
const SLOT = { left: 0, top: 1, right: 2, bottom: 3, state: 4 } as const;
const UNDER_POINTER = 5;
const ABOVE_ITEM = 16;
/** Labels stay above the console. */
const BOTTOM_MARGIN = 31;
const TEXT_MARGIN = 2;
const FIRST_BASELINE = 13;
/** Red 0, green 0x40, blue 0x80 as a packed pixel. */
const ALT_HOVER_COLOUR = 0xff804000;
const ALT_HOVER_MODE = DRAW_MODE.opaque;

const altHoverBox = ({ x, y, width, height }: Box, palette: DatPalette): PlateRect => [
  x,
  y,
  x + width,
  y + height,
  nearestColour(packedColours(palette), ALT_HOVER_COLOUR),
  ALT_HOVER_MODE,
];

/** The text colour of an item's name, by the engine's rule. */
export const groundLabelColour = (engine: Engine, quality: number, flags = 0): number =>
  engine.has("q9_client_item_name_colour")
    ? engine.call("q9_client_item_name_colour", quality | 0, flags | 0)
    : TEXT_COLOUR.white;

export type DrawnGroundLabel = NonNullable<ReturnType<typeof drawGroundLabel>>;

/** Draws one label of a pass that `q9_showitems_begin` has opened. Returns null when the engine finds no room for it. */
export function drawGroundLabel(painter: LabelPainter, label: GroundLabel) {
  const { ctx, engine, font, palette } = painter;
  const { id, code, lines, quality, colour } = label;
  const textWidth = Math.max(...lines.map((line) => font(colour).measure(line)));
  const [x, y] = [Math.round(label.x), Math.round(label.y - ABOVE_ITEM)];
  const grey = Number(colour === TEXT_COLOUR.grey);
  const slot = engine.call("q9_showitems_add", id, x, y, textWidth, lines.length, quality | 0, grey, 0);
  if (slot < 0) return null;

  const placed = (field: keyof typeof SLOT) => engine.call("q9_showitems_slot", slot, SLOT[field]);
  const [left, drawY, hot] = [placed("left"), placed("bottom"), placed("state") === UNDER_POINTER];
  const height = drawY - placed("top") + 2 * TEXT_MARGIN;
  const bottom = clamp(drawY + TEXT_MARGIN, height, painter.viewHeight - BOTTOM_MARGIN);
  const box = { x: left, y: bottom - height, width: placed("right") - left, height };
  if (hot) paintHoverPlate(ctx, [altHoverBox(box, palette)], palette);
  else shadePlate(ctx, box);

  const glyphs: DrawnGlyph[] = [];
  const pen = font(hot ? TEXT_COLOUR.white : colour);
  for (const [i, line] of painter.paintGlyphs ? lines.entries() : []) {
    const baseline = box.y + PLATE_HEIGHT * i + FIRST_BASELINE;
    pen.drawAnchored(ctx, line, box.x + PLATE_PADDING, baseline, (glyph) => glyphs.push(glyph));
  }
  return { id, code, label: lines.join("\n"), box, drawY, glyphs };
}
