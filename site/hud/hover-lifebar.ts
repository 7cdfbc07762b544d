/** The rules of the name plates: a monster's life fill, a plate's rectangles and their paint, the colours of monsters' names. */
import { DRAW_MODE, recordPrim } from "../drawing/drawlist.ts";
import { isDeadMonsterMode, MONSTER_TYPE_FLAG, TEXT_COLOUR, UNIT_FLAG, UNIT_TYPE } from "../engine/values.ts";
import type { DatPalette } from "../formats/palette.ts";
import { clamp } from "../lib/numbers.ts";
import type { Box } from "../lib/scene.ts";

export const FULL_LIFE = 128;
/** A living monster's plate always shows some red. */
const LEAST_LIFE = 2;

export interface HoverLifeUnit {
  readonly type: number;
  readonly mode: number;
  readonly flags?: number;
  readonly hpPct?: number;
  readonly hp?: number;
  readonly maxHp?: number;
}

/** The fill of a monster's plate, 0 to 128. */
export function hoverLife(unit: HoverLifeUnit | null | undefined): number {
  if (unit?.type !== UNIT_TYPE.monster) return 0;
  const { mode, flags = 0, hpPct = 0, hp = 0, maxHp } = unit;
  if (flags & UNIT_FLAG.dead || isDeadMonsterMode(mode)) return 0;
  const [part, whole] = hpPct >= 1 ? [hpPct, 100] : [hp, maxHp];
  if (!whole) return FULL_LIFE;
  return clamp(Math.trunc((Math.trunc(part) * FULL_LIFE) / whole), LEAST_LIFE, FULL_LIFE);
}

/** Edges (right and bottom exclusive), a palette index and a draw mode. */
export type PlateRect = readonly [x1: number, y1: number, x2: number, y2: number, colour: number, mode: number];

const DARK = [0, DRAW_MODE.threeQuarters] as const;
const LIFE_RED = [5, DRAW_MODE.half] as const;

/** Red as far as the life reaches, dark for the rest. */
export function plateBoxes(x1: number, y1: number, width: number, height: number, life: number): PlateRect[] {
  const [x2, y2] = [x1 + width, y1 + height];
  if (life === 0) return [[x1, y1, x2, y2, ...DARK]];
  const split = x1 + ((life * width) >> 7);
  const fill: PlateRect = [x1, y1, split, y2, ...LIFE_RED];
  return split === x2 ? [fill] : [fill, [split, y1, x2, y2, ...DARK]];
}

/** Opacity by draw mode; every other mode is opaque. */
const DRAW_MODE_ALPHA: readonly number[] = [0.25, 0.5, 0.75];

export interface PlatePaint extends Box {
  readonly colour: number;
  readonly mode: number;
  readonly alpha: number;
  readonly rgb: readonly number[];
}

const platePaintOps = (boxes: readonly PlateRect[], palette: DatPalette | null): PlatePaint[] =>
  boxes.map(([x, y, x2, y2, colour, mode]) => ({
    x,
    y,
    width: x2 - x,
    height: y2 - y,
    colour,
    mode,
    alpha: DRAW_MODE_ALPHA[mode] ?? 1,
    rgb: palette ? [...palette.subarray(colour * 4, colour * 4 + 3)] : [0, 0, 0],
  }));

export function paintHoverPlate(
  ctx: CanvasRenderingContext2D,
  boxes: readonly PlateRect[],
  palette: DatPalette | null,
): PlatePaint[] {
  const paints = platePaintOps(boxes, palette);
  ctx.save();
  for (const { x, y, width, height, colour, mode, alpha, rgb } of paints) {
    ctx.globalAlpha = alpha;
    ctx.fillStyle = `rgb(${rgb.join(",")})`;
    ctx.fillRect(x, y, width, height);
    recordPrim("box", x, y, x + width, y + height, colour, mode);
  }
  ctx.restore();
  return paints;
}

/** Black at half opacity: the plate of a ground label. */
export function shadePlate(ctx: CanvasRenderingContext2D, { x, y, width, height }: Box): void {
  ctx.fillStyle = "rgba(0,0,0,0.5)";
  ctx.fillRect(x, y, width, height);
}

export const PLATE_HEIGHT = 16;
/** Between the text and the plate's left and right edges. */
export const PLATE_PADDING = 4;
/** From the plate's bottom up to the row that the glyphs stand on. */
const BASELINE = 3;

export interface LabelPlate {
  readonly box: Box;
  readonly textX: number;
  /** The row that the glyphs stand on. */
  readonly anchorY: number;
}

export const labelPlate = (left: number, bottom: number, textWidth: number): LabelPlate => ({
  box: { x: left, y: bottom - PLATE_HEIGHT, width: textWidth + 2 * PLATE_PADDING, height: PLATE_HEIGHT },
  textX: left + PLATE_PADDING,
  anchorY: bottom - BASELINE,
});

/** A plate centred on `cx`. */
export const groundLabelPlate = (cx: number, bottom: number, textWidth: number): LabelPlate =>
  labelPlate(cx - (textWidth >> 1) - PLATE_PADDING, bottom, textWidth);

/** A plate centred over the point (cx, y), kept inside the view. */
export function overheadPlate(
  cx: number,
  y: number,
  textWidth: number,
  view: { readonly width: number; readonly height: number },
): LabelPlate {
  const { x, width } = groundLabelPlate(cx, y, textWidth).box;
  const left = clamp(x, 0, view.width - width);
  return labelPlate(left, clamp(y + 2, 11, view.height - 5), textWidth);
}

const { white: WHITE, blue: BLUE, gold: GOLD } = TEXT_COLOUR;
/** The great bosses. */
const GOLD_CLASSES: ReadonlySet<number> = new Set([211, 229, 242, 243, 333, 544, 570, 704, 705, 706, 707, 708, 709]);

export function monsterNameColour(typeFlags: number, classId = -1): number {
  if (GOLD_CLASSES.has(classId)) return GOLD;
  if (typeFlags & MONSTER_TYPE_FLAG.champion) return BLUE;
  return typeFlags & MONSTER_TYPE_FLAG.unique ? GOLD : WHITE;
}
