/**
 * Draws the plate that names what lies under the pointer. A player's and a fallen hero's are drawn in
 * `site/shell/joined/player-plate.ts`.
 */
import type { BitmapFont, DrawnGlyph } from "../drawing/bitmap-font.ts";
import { DRAW_MODE, recordPrim } from "../drawing/drawlist.ts";
import { fontPath } from "../drawing/load-font.ts";
import type { Engine } from "../engine/engine.ts";
import { TEXT_COLOUR } from "../engine/values.ts";
import type { DatPalette } from "../formats/palette.ts";
import type { Box, Point } from "../lib/scene.ts";
import { unitAnchor } from "../world/sprites/unit-anchor.ts";
import { groundLabelColour } from "./ground-labels.ts";
import {
  FULL_LIFE,
  groundLabelPlate,
  type LabelPlate,
  labelPlate,
  overheadPlate,
  PLATE_HEIGHT,
  PLATE_PADDING,
  paintHoverPlate,
  plateBoxes,
  shadePlate,
} from "./hover-lifebar.ts";
import type { HoverTarget, ItemHover, ObjectHover, UnitHover, WarpHover } from "./hover-target.ts";
import { objectRetailNameOffset } from "./object-hover-label.ts";
import type { PlateShade } from "./object-plate-shade.ts";

/** What the plates are drawn on and with. */
export interface PlateKit {
  readonly ctx: CanvasRenderingContext2D;
  readonly engine: Engine;
  readonly act: number;
  /** The label font in a text colour. */
  font(colour: number): BitmapFont;
  /** The small font of a monster's type line. */
  readonly typeFont: BitmapFont | null;
  readonly palette: DatPalette | null;
  readonly shade: PlateShade | null;
  readonly paintGlyphs: boolean;
  /** The middle column of what the side panels leave free. */
  readonly centreX: number;
  projectUnit(x: number, y: number): Point;
  projectStatic(x: number, y: number): Point;
}

/** What a plate drew. Each kind of plate adds the figures that it was placed by. */
interface PlateDraw {
  readonly placement: string;
  /** Null when the tables lack what the plate is placed by; `geometryError` then says what. */
  readonly box: Box | null;
  readonly glyphs: readonly DrawnGlyph[];
  readonly [figure: string]: unknown;
}

export type HoverLabelDraw = PlateDraw & { readonly kind: HoverTarget["kind"]; readonly label: string };

const FONT = fontPath("font16");

export function drawHoverPlate(kit: PlateKit, target: HoverTarget): HoverLabelDraw {
  return { ...target, requested: target.label, font: FONT, ...drawPlateOf(kit, target) };
}

function drawPlateOf(kit: PlateKit, target: HoverTarget): PlateDraw {
  if (target.kind === "unit") return target.npc ? drawPersonPlate(kit, target) : drawMonsterPlate(kit, target);
  return target.kind === "object" ? drawObjectHoverLabel(kit, target) : drawGroundPlate(kit, target);
}

function drawText({ ctx, paintGlyphs }: PlateKit, font: BitmapFont, text: string, plate: LabelPlate): DrawnGlyph[] {
  const glyphs: DrawnGlyph[] = [];
  if (paintGlyphs) font.drawAnchored(ctx, text, plate.textX, plate.anchorY, (glyph) => glyphs.push(glyph));
  return glyphs;
}

const rounded = ([x, y]: Point): Point => [Math.round(x), Math.round(y)];

const unplaced = (placement: string, geometryError: string) => ({ placement, geometryError, box: null, glyphs: [] });

function drawPersonPlate(kit: PlateKit, person: UnitHover): PlateDraw {
  const { ctx, engine } = kit;
  const { classId, label } = person;
  const [anchorX, anchorY] = rounded(kit.projectUnit(...unitAnchor(person)));
  const pixHeight = engine.call("q9_monstats2_pixheight", classId);
  if (pixHeight < 0) {
    const error = `MonStats2 pixHeight missing for class ${classId}`;
    return { ...unplaced("missing-native-height", error), pixHeight: null, anchorX, anchorY };
  }
  const font = kit.font(TEXT_COLOUR.white);
  const storedY = anchorY - pixHeight;
  const plate = overheadPlate(anchorX, storedY, font.measure(label), ctx.canvas);
  const { box } = plate;
  const painted = paintHoverPlate(ctx, plateBoxes(box.x, box.y, box.width, box.height, 0), kit.palette);
  return {
    placement: "above-npc",
    box,
    painted,
    glyphs: drawText(kit, font, label, plate),
    plateText: label,
    x: anchorX,
    y: plate.anchorY,
    anchorX,
    anchorY,
    storedY,
    pixHeight,
    nativeTextHeight: PLATE_HEIGHT,
  };
}

const MONSTER_PLATE_BOTTOM = 34;
const TYPE_LINE_ROW = 49;

/** A monster's plate is its life bar, at the top of the view. */
function drawMonsterPlate(kit: PlateKit, monster: UnitHover): PlateDraw {
  const { ctx, typeFont, centreX } = kit;
  const plateText = `  ${monster.label}  `;
  const textWidth = kit.font(TEXT_COLOUR.white).measure(plateText);
  const x = Math.round(centreX);
  const plate = labelPlate(x - (textWidth >> 1), MONSTER_PLATE_BOTTOM, textWidth);
  const { box } = plate;
  const boxes = plateBoxes(box.x, box.y, box.width, box.height, monster.life ?? FULL_LIFE);
  const painted = paintHoverPlate(ctx, boxes, kit.palette);
  const glyphs = drawText(kit, kit.font(monster.colour ?? TEXT_COLOUR.white), plateText, plate);
  const typeLine = monster.line ?? monsterTypeName(kit.engine, monster.classId);
  if (typeLine !== "" && typeFont) {
    const text = `${typeLine} `;
    typeFont.drawAnchored(ctx, text, x - (typeFont.measure(text) >> 1) + PLATE_PADDING, TYPE_LINE_ROW);
  }
  return { placement: "hud-top-centre", box, boxes, painted, glyphs, plateText, typeLine, x, y: plate.anchorY };
}

function monsterTypeName(engine: Engine, classId: number): string {
  const index = engine.call("q9_monster_type_str", classId);
  return index > 0 ? engine.text("q9_lang_string_by_index", index) : "";
}

/** The one chest that is titled in capitals, whatever its table says. */
const isTitledChest = ({ classId, token, locked }: ObjectHover) =>
  !locked && classId === 240 && token.toLowerCase() === "cy";

function drawObjectHoverLabel(kit: PlateKit, object: ObjectHover): PlateDraw {
  const { ctx } = kit;
  const { classId } = object;
  const nameOffset = objectRetailNameOffset(kit.engine, classId);
  if (nameOffset === null) {
    return unplaced("missing-native-name-offset", `Objects.txt NameOffset missing for class ${classId}`);
  }
  const chest = isTitledChest(object);
  const text = chest ? "CHEST" : object.label;
  const font = kit.font(TEXT_COLOUR.white);
  const [x, anchorY] = rounded(kit.projectStatic(object.x, object.y));
  const storedY = anchorY + nameOffset;
  const plate = overheadPlate(x, storedY, font.measure(text), ctx.canvas);
  const { box } = plate;
  const blended = kit.shade?.(ctx, box, kit.act);
  if (!blended) shadePlate(ctx, box);
  recordPrim("box", box.x, box.y, box.x + box.width, box.y + box.height, 0, DRAW_MODE.threeQuarters);
  return {
    placement: chest ? "chest-title" : "above-object",
    box,
    glyphs: drawText(kit, font, text, plate),
    requested: text,
    x,
    y: plate.anchorY,
    nameOffset,
    storedY,
    nativeTextHeight: PLATE_HEIGHT,
    nameSource: { table: "objects", row: classId, field: "wszName" },
    plateCompositing: blended ? "PL2 AlphaBlend[2][under][0]" : "canvas-half-alpha-fallback",
  };
}

/** From a ground item's anchor up to the bottom of its label. */
const GROUND_LABEL_RISE = 14;

function drawGroundPlate(kit: PlateKit, target: ItemHover | WarpHover): PlateDraw {
  const { quality, flags } = target.kind === "item" ? target : { quality: 0, flags: 0 };
  const colour = groundLabelColour(kit.engine, quality, flags);
  const font = kit.font(colour);
  const [x, anchorY] = rounded(kit.projectStatic(target.x, target.y));
  const y = anchorY - GROUND_LABEL_RISE;
  const plate = groundLabelPlate(x, y, font.measure(target.label));
  shadePlate(kit.ctx, plate.box);
  return {
    placement: target.kind === "warp" ? "above-area-entrance" : "above-ground-drop",
    box: plate.box,
    glyphs: drawText(kit, font, target.label, plate),
    colour,
    x,
    y,
  };
}
