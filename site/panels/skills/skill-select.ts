/** Draws the skill in each hand beside the orbs, and the popup from which another one is chosen. */
import { actArt } from "../../drawing/act-art.ts";
import { recordDc6 } from "../../drawing/drawlist.ts";
import type { CanvasSource } from "../../drawing/frame-canvas.ts";
import type { TreeSkill } from "../../engine/parsers/class-skills.ts";
import type { SkillChoice } from "../../engine/parsers/skill-choices.ts";
import type { SkillHotkey } from "../../engine/session/read-skills.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import type { Box } from "../../lib/scene.ts";
import { drawInFrame, hudOrigin } from "../../panel-basics/hud-origin.ts";
import { buildNamePlate, buildSkillPlate, drawPlate, type PlateLookups } from "./skill-plate.ts";
import {
  anchorOf,
  iconCell,
  type PopupIcon,
  SIDES,
  type Side,
  SKILL_BUTTONS,
  type SkillSelectHit,
  skillSelectRows,
} from "./skill-select-layout.ts";
import { skillSheetAsset } from "./skill-tree-layout.ts";

export interface SkillSelectState extends PlateLookups {
  readonly act: number;
  readonly choices: readonly SkillChoice[];
  /** The skill id in each hand; −1 for none. */
  readonly selected: Readonly<Record<Side, number>>;
  readonly hotkeys: readonly SkillHotkey[];
  /** What the pointer is on. */
  readonly hovered: SkillSelectHit | null;
  /** Null for a skill that belongs to no class. */
  record(id: number): TreeSkill | null;
}

type Context = CanvasRenderingContext2D;
type Hotkeys = readonly SkillHotkey[];
type IconPlace = "button" | "popup";

interface IconSpot {
  readonly side: Side;
  readonly where: IconPlace;
  readonly cell: Box;
}

const FONT = "font16";
const BUTTON_ICON_TOP = 553;
const BUTTON_PLATE_TOP = 552;
/** A hotkey label's right edge and bottom row, from the icon's corner. */
const LABEL = Object.freeze({ right: 47, button: 12, popup: 14 });

/** The text colour that the draw log reports for an icon. Only red changes the picture, so an aura is never red. */
export function skillIconExtra({ aura, usable, townBlocked }: SkillChoice, where: IconPlace): number {
  if (aura) return TEXT_COLOUR.gold;
  return !usable || (townBlocked && where === "button") ? TEXT_COLOUR.red : TEXT_COLOUR.white;
}

export type SkillSelectRenderer = ReturnType<typeof createSkillSelectRenderer>;
export type SkillSelectDraw = ReturnType<SkillSelectRenderer["draw"]>;

export function createSkillSelectRenderer(read: ReadAsset, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);
  const labelFont = art.font("sky", FONT, TEXT_COLOUR.gold);
  /** The hand whose popup is open. */
  const popup = { open: null as Side | null };

  function drawLabels(ctx: Context, id: number, { side, where, cell }: IconSpot, hotkeys: Hotkeys) {
    return hotkeys.flatMap((key, slot) => {
      if (id < 0 || key.skill !== id || key.left !== (side === "left")) return [];
      const text = `F${slot + 1}`;
      const label = { text, x: cell.x + LABEL.right - labelFont.measure(text), y: cell.y + LABEL[where] };
      labelFont.drawAnchored(ctx, text, label.x, label.y);
      return label;
    });
  }

  function drawIcon(ctx: Context, skill: SkillChoice, spot: IconSpot, hotkeys: Hotkeys) {
    const { side, where, cell } = spot;
    const { x, y } = cell;
    const path = skillSheetAsset(skill.charClass);
    const frame = art.frames(path)[skill.iconCel];
    const colour = skillIconExtra(skill, where);
    if (frame) ctx.drawImage(art.image("sky", frame, colour === TEXT_COLOUR.red ? colour : undefined), x, y);
    recordDc6(path, skill.iconCel, frame, x, y, { op: "celcolor", extra: colour });
    return { id: skill.id, side, where, colour, labels: drawLabels(ctx, skill.id, spot, hotkeys) };
  }

  function hoveredPlate(state: SkillSelectState) {
    const { hovered } = state;
    const side = hovered?.button;
    if (side && state.selected[side] >= 0) {
      const cell = iconCell(SKILL_BUTTONS[side].x, BUTTON_PLATE_TOP);
      return { side, cell, plate: buildNamePlate(state.selected[side], state) };
    }
    if (!hovered?.skill) return null;
    const record = state.record(hovered.skill.id);
    const plate = record ? buildSkillPlate(record, state, true) : buildNamePlate(hovered.skill.id, state);
    return { side: hovered.side, cell: hovered.skill.cell, plate };
  }

  return Object.assign(popup, {
    draw(ctx: Context, w: number, h: number, state: SkillSelectState) {
      const { act, choices, selected, hotkeys } = state;
      const { open } = popup;
      const onSide = <T>(side: Side, draw: () => T) => drawInFrame(ctx, hudOrigin(w, h, anchorOf(side)), draw);
      const icons = SIDES.flatMap((side) => {
        const skill = choices.find(({ id }) => id === selected[side]);
        const spot = { side, where: "button", cell: iconCell(SKILL_BUTTONS[side].x, BUTTON_ICON_TOP) } as const;
        if (skill) return onSide(side, () => drawIcon(ctx, skill, spot, hotkeys));
        onSide(side, () => drawLabels(ctx, selected[side], spot, hotkeys));
        return [];
      });
      const rows = open ? skillSelectRows(choices, open) : [];
      if (open) {
        const drawRow = (skill: PopupIcon) =>
          drawIcon(ctx, skill, { side: open, where: "popup", cell: skill.cell }, hotkeys);
        onSide(open, () => icons.push(...rows.flat().map(drawRow)));
      }
      const tip = hoveredPlate(state);
      const plate = tip && onSide(tip.side, () => drawPlate(ctx, art.font(act, FONT), tip.cell, tip.plate));
      return { open, selected, rows: rows.map((row) => row.map(({ id }) => id)), icons, plate };
    },
  });
}
