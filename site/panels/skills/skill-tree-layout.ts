/** Where the skill tree has its icons and tabs in the 800 × 600 frame, and the art and tab names of each class. */
import type { TreeSkill } from "../../engine/parsers/class-skills.ts";
import { type Box, inBox } from "../../lib/scene.ts";
import { framePoint } from "../../panel-basics/hud-origin.ts";

export const SKILL_TREE_RECT = Object.freeze({ left: 400, top: 61, width: 320, height: 441 });
export const SKILL_ICON_SIZE = 48;

const SPELLS = "data\\global\\ui\\SPELLS\\";
const GRID_X = 346;
const COLUMN_WIDTH = 69;
const ROW_TOPS = [75, 143, 211, 279, 348, 416] as const;

/** `middle` is the row that the lines of the tab's name are centred on. */
export const SKILL_TABS = [
  { tab: 1, box: { x: 632, y: 385, width: 89, height: 166 }, middle: 436 },
  { tab: 2, box: { x: 632, y: 277, width: 89, height: 106 }, middle: 330 },
  { tab: 3, box: { x: 632, y: 169, width: 89, height: 106 }, middle: 222 },
] as const;

/** By class. `tabNames` holds the numbers of the "StrSklTree" strings that make up each tab's name. */
// biome-ignore format: one line a class
const CLASSES = [
  { letter: "a", token: "am", tabNames: [[10, 11, 4], [8, 9, 4], [6, 7, 4]] },
  { letter: "s", token: "so", tabNames: [[25, 5], [24, 5], [23, 5]] },
  { letter: "n", token: "ne", tabNames: [[19], [17, 18, 5], [16, 5]] },
  { letter: "p", token: "pa", tabNames: [[15, 4], [14, 13], [12, 13]] },
  { letter: "b", token: "ba", tabNames: [[21, 4], [21, 22], [20]] },
  { letter: "d", token: "dr", tabNames: [[26], [27, 28], [29]] },
  { letter: "i", token: "as", tabNames: [[30], [31, 32], [33, 34]] },
] as const;

const classOf = (playerClass: number) => CLASSES[playerClass] ?? CLASSES[0];

export const skillTreeAsset = (playerClass: number): string =>
  `${SPELLS}skltree_${classOf(playerClass).letter}_back.dc6`;
export const skillIconAsset = (playerClass: number): string => `${SPELLS}${classOf(playerClass).token}skillicon.dc6`;

/** Skills that belong to no class share one sheet. */
export const skillSheetAsset = (charClass: number): string =>
  charClass in CLASSES ? skillIconAsset(charClass) : `${SPELLS}Skillicon.dc6`;

export const tabNameKeys = (playerClass: number, tab: number): string[] =>
  (classOf(playerClass).tabNames[tab - 1] ?? []).map((number) => `StrSklTree${number}`);

export const skillCell = ({ row, column }: Pick<TreeSkill, "row" | "column">): Box => ({
  x: GRID_X + COLUMN_WIDTH * column,
  y: ROW_TOPS[Math.min(ROW_TOPS.length, row) - 1] ?? ROW_TOPS[0],
  width: SKILL_ICON_SIZE,
  height: SKILL_ICON_SIZE,
});

export type SkillTreeHit =
  { readonly tab: number; readonly skill?: never } | { readonly skill: TreeSkill; readonly tab?: never };

/** What lies under a canvas point; `shown` holds the skills of the open page. */
export function skillAt(
  px: number,
  py: number,
  w: number,
  h: number,
  shown: readonly TreeSkill[],
): SkillTreeHit | null {
  const point = framePoint(px, py, w, h);
  const zone = SKILL_TABS.find(({ box }) => inBox(box, ...point));
  if (zone) return { tab: zone.tab };
  const skill = shown.find((skill) => inBox(skillCell(skill), ...point));
  return skill ? { skill } : null;
}
