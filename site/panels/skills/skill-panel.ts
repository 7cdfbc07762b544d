/** The skill tree: three pages of the class's skills, and the points that are left to spend on them. */
import { actArt } from "../../drawing/act-art.ts";
import { recordDc6 } from "../../drawing/drawlist.ts";
import type { CanvasSource, DrawTarget } from "../../drawing/frame-canvas.ts";
import type { TreeSkill } from "../../engine/parsers/class-skills.ts";
import { TEXT_COLOUR } from "../../engine/values.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { panelCloseLayout } from "../../panel-basics/close-buttons.ts";
import { drawInFrame, hudOrigin } from "../../panel-basics/hud-origin.ts";
import { BORDER_RIGHT, createPanelChrome } from "../../panel-basics/panel-chrome.ts";
import { centredLeft, drawCloseButton, PANEL_QUARTERS, RIGHT_HALF } from "../../panel-basics/side-panel.ts";
import { buildSkillPlate, drawPlate, type PlateLookups } from "./skill-plate.ts";
import { SKILL_TABS, skillCell, skillIconAsset, skillTreeAsset, tabNameKeys } from "./skill-tree-layout.ts";

export interface SkillTreeState extends Pick<PlateLookups, "string"> {
  readonly playerClass: number;
  readonly act: number;
  readonly skillPoints: number;
  readonly skills: readonly TreeSkill[];
  readonly closePressed: boolean;
  readonly pressedSkill: number | null;
}

export type SkillPanelRenderer = ReturnType<typeof createSkillPanelRenderer>;
export type SkillPanelDraw = ReturnType<SkillPanelRenderer["draw"]>;

type Context = CanvasRenderingContext2D;

interface PlacedText {
  readonly text: string;
  readonly x: number;
  /** The bottom row. */
  readonly y: number;
}

const FONT = "font16";
const HEADER = Object.freeze({ keys: ["StrSklTree1", "StrSklTree2", "StrSklTree3"], left: 659, y: 85 });
const LINE_PITCH = 12;
const POINTS = Object.freeze({ x: 668, y: 140 });
/** From the corner of the icon's cell. */
const LEVEL_OFFSET = Object.freeze({ x: 44, y: 59 });

/** With points to spend, colour marks what can be learned; without, what has been. */
export const isSkillGrey = (skill: TreeSkill, skillPoints: number): boolean =>
  skillPoints > 0 ? !skill.canLearn : skill.level === 0;

function levelColour({ bonus }: TreeSkill): number | undefined {
  if (bonus === 0) return undefined;
  return bonus > 0 ? TEXT_COLOUR.blue : TEXT_COLOUR.red;
}

export function createSkillPanelRenderer(read: ReadAsset, documentObject: CanvasSource) {
  const art = actArt(read, documentObject);
  const chrome = createPanelChrome(read, documentObject);
  // A missing font or palette fails the build, not each frame.
  art.font(1, FONT);
  /** The open page, 1 to 3. */
  const open = { tab: 1 };
  const shownSkills = (skills: readonly TreeSkill[]): TreeSkill[] => skills.filter(({ page }) => page === open.tab);

  function drawBackdrop(ctx: Context, { playerClass, act }: SkillTreeState): void {
    const path = skillTreeAsset(playerClass);
    if (art.frames(path).length === 0) throw new Error(`empty skill tree for class ${playerClass}`);
    // The sheet holds the panel's frame, then one set of cels for each page.
    for (const set of [0, open.tab]) {
      for (const [frame, x, y] of PANEL_QUARTERS) {
        chrome.cel(ctx, act, path, set * PANEL_QUARTERS.length + frame, x + RIGHT_HALF, y);
      }
    }
  }

  /** Returns where each text stands. */
  function drawLabels(ctx: Context, { playerClass, act, skillPoints, string }: SkillTreeState): PlacedText[] {
    const font = art.font(act, FONT);
    const labels: PlacedText[] = [];
    const write = (text: string, x: number, y: number) => {
      font.drawAnchored(ctx, text, x, y);
      labels.push({ text, x, y });
    };
    const header = HEADER.keys.map((key) => string(key));
    const centre = HEADER.left + font.measure(header[0] || "Skill") / 2;
    const drawLines = (lines: readonly string[], firstY: number) => {
      for (const [i, text] of lines.entries()) {
        write(text, centredLeft(font, text, centre), firstY + i * LINE_PITCH);
      }
    };
    drawLines(header, HEADER.y);
    write(String(skillPoints), POINTS.x + Number(skillPoints === 0), POINTS.y);
    for (const { tab, middle } of SKILL_TABS) {
      const lines = tabNameKeys(playerClass, tab).map((key) => string(key));
      drawLines(lines, middle - (LINE_PITCH / 2) * (lines.length - 1));
    }
    return labels;
  }

  function drawIcon(ctx: Context, skill: TreeSkill, { playerClass, act, skillPoints, pressedSkill }: SkillTreeState) {
    const sheet = skillIconAsset(playerClass);
    const frames = art.frames(sheet);
    const cell = skillCell(skill);
    const grey = isSkillGrey(skill, skillPoints);
    const held = pressedSkill === skill.id && skill.iconCel + 1 < frames.length;
    const frame = skill.iconCel + Number(held);
    const cel = frames[frame];
    const colour = grey ? TEXT_COLOUR.grey : TEXT_COLOUR.white;
    if (cel) ctx.drawImage(art.image(act, cel, colour), cell.x, cell.y);
    recordDc6(sheet, frame, cel, cell.x, cell.y, { op: "celcolor", extra: colour });
    const digits = { x: cell.x + LEVEL_OFFSET.x, y: cell.y + LEVEL_OFFSET.y };
    const shown = skill.level > 0;
    if (shown) art.font(act, FONT, levelColour(skill)).drawAnchored(ctx, String(skill.level), digits.x, digits.y);
    const { id, level } = skill;
    return { id, level, cell, sheet, frame, grey, held, missing: !cel, digits: shown ? digits : null };
  }

  return Object.assign(open, {
    shownSkills,

    draw(ctx: Context, w: number, h: number, state: SkillTreeState) {
      const { playerClass, act } = state;
      const { tab } = open;
      return drawInFrame(ctx, hudOrigin(w, h), () => {
        drawBackdrop(ctx, state);
        const labels = drawLabels(ctx, state);
        const icons = shownSkills(state.skills).map((skill) => drawIcon(ctx, skill, state));
        const { x, y, height } = panelCloseLayout("skills", { playerClass, tab });
        const close = drawCloseButton(chrome, ctx, act, state.closePressed, [x, y + height - 1]);
        chrome.border(ctx, act, BORDER_RIGHT);
        return { tab, icons, labels, close, skillPoints: state.skillPoints };
      });
    },

    /** Separate from `draw`, because the plate lies over the HUD and the tree under it. */
    drawPlate({ ctx, w, h }: DrawTarget, act: number, skill: TreeSkill, lookups: PlateLookups) {
      const plate = buildSkillPlate(skill, lookups);
      return drawInFrame(ctx, hudOrigin(w, h), () => drawPlate(ctx, art.font(act, FONT), skillCell(skill), plate));
    },
  });
}
