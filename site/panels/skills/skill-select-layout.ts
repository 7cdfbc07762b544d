/** Where the two skill buttons and the icons of their popups lie. Each side has its own corner of the canvas. */
import type { SkillChoice } from "../../engine/parsers/skill-choices.ts";
import { type Box, inBox } from "../../lib/scene.ts";
import { canvasCentre, framePoint, type HudAnchor } from "../../panel-basics/hud-origin.ts";
import { SKILL_ICON_SIZE } from "./skill-tree-layout.ts";

export type Side = "left" | "right";
export const SIDES: readonly Side[] = ["left", "right"];

export interface PopupIcon extends SkillChoice {
  readonly cell: Box;
}

export type SkillSelectHit =
  | { readonly side: Side; readonly skill: PopupIcon; readonly button?: never }
  | { readonly button: Side; readonly skill?: never };

export const SKILL_BUTTONS: Readonly<Record<Side, Box>> = {
  left: { x: 117, y: 550, width: 50, height: 50 },
  right: { x: 635, y: 550, width: 50, height: 50 },
};
const POPUP = Object.freeze({ firstTop: 465, left: 80, right: 720, listRows: [0, 1, 2, 3, 4] });

export const anchorOf = (side: Side): HudAnchor => `bottom-${side}`;

export const iconCell = (x: number, y: number): Box => ({ x, y, width: SKILL_ICON_SIZE, height: SKILL_ICON_SIZE });

/** The popup's rows from the bottom up, each from left to right. Both popups grow from the screen's edge inward. */
export function skillSelectRows(choices: readonly SkillChoice[], side: Side): PopupIcon[][] {
  const listed = choices.filter(
    ({ passive, level, leftSkill }) => !passive && level > 0 && (leftSkill || side === "right"),
  );
  return POPUP.listRows
    .map((row) => listed.filter(({ listRow }) => listRow === row))
    .filter((skills) => skills.length > 0)
    .map((skills, k) => {
      const left = side === "left" ? POPUP.left : POPUP.right - skills.length * SKILL_ICON_SIZE;
      return (side === "left" ? skills : skills.toReversed()).map((skill, i) => ({
        ...skill,
        cell: iconCell(left + i * SKILL_ICON_SIZE, POPUP.firstTop - k * SKILL_ICON_SIZE),
      }));
    });
}

/** What lies under a canvas point: an icon of the open popup, or else a button. */
export function skillSelectAt(
  [px, py]: readonly [number, number],
  w: number,
  h: number,
  open: Side | null,
  choices: readonly SkillChoice[],
): SkillSelectHit | null {
  const isUnder = (box: Box, side: Side) => inBox(box, ...framePoint(px, py, w, h, anchorOf(side)));
  const icons = open ? skillSelectRows(choices, open).flat() : [];
  const skill = open && icons.find(({ cell }) => isUnder(cell, open));
  if (skill) return { side: open, skill };
  const button = SIDES.find((side) => isUnder(SKILL_BUTTONS[side], side));
  return button ? { button } : null;
}

/** The canvas points of the buttons, and of the open popup's icons by skill id. */
export function skillSelectTargets(w: number, h: number, open: Side | null, choices: readonly SkillChoice[]) {
  const centre = (box: Box, side: Side) => canvasCentre(box, w, h, anchorOf(side));
  const icons = open
    ? skillSelectRows(choices, open).flatMap((row) => row.map(({ id, cell }) => [id, centre(cell, open)]))
    : [];
  return {
    left: centre(SKILL_BUTTONS.left, "left"),
    right: centre(SKILL_BUTTONS.right, "right"),
    skills: Object.fromEntries(icons),
  };
}
