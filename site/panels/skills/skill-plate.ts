/** The box of text that names a skill and says what it does: in full for the skill tree, in short for the popup. */
import type { BitmapFont } from "../../drawing/bitmap-font.ts";
import type { TreeSkill } from "../../engine/parsers/class-skills.ts";
import type { SkillDescLine } from "../../engine/records/skills.ts";
import type { SkillStrings } from "../../engine/session/read-skills.ts";
import type { Box } from "../../lib/scene.ts";
import { FRAME_HEIGHT, FRAME_WIDTH } from "../../panel-basics/hud-origin.ts";
import { centredLeft, type GameStrings } from "../../panel-basics/side-panel.ts";
import { formatDescLine, formatManaCost } from "./skill-desc-lines.ts";

export interface SkillPlateLine {
  // biome-ignore format: one line
  readonly kind: "unlearned" | "blank" | "name" | "desc" | "required" | "header" | "mana" | "stat" | "syn" | "synheader";
  readonly text: string;
  /** The index of the string that a name, a description or a mana cost is worded with. */
  readonly index?: number;
  /** In points. */
  readonly cost?: number;
}

export interface PlateLookups extends GameStrings {
  skillDesc(id: number, level: number): readonly SkillDescLine[];
  /** In 1/256 points. */
  skillMana(id: number, level: number): number;
  skillStrings(id: number): SkillStrings | null;
}

export interface SkillPlate {
  readonly lines: readonly SkillPlateLine[];
  /** The description lines that were skipped because their type has no text. */
  readonly unmodelled: readonly (readonly [line: number, type: number])[];
}

export interface DrawnPlate extends SkillPlate {
  readonly box: Box;
}

/** Where the three blocks lie among the 17 description lines. */
type Block = readonly [from: number, to: number];
const LEVEL_BLOCK: Block = [0, 6];
const SECOND_BLOCK: Block = [6, 10];
const SYNERGY_BLOCK: Block = [10, 17];
const LINE_TYPE = Object.freeze({ none: 0, mana: 1, figure: 5, synergyHeader: 40, synergy: 63 });

const BLANK: SkillPlateLine = { kind: "blank", text: "" };
const PLATE_FILL = "rgba(0,0,0,0.75)";
const PLATE_PAD = 4;
const PLATE_LINE = 16;
const CELL_GAP = 4;
const SCREEN_MARGIN = 5;
const FIRST_BASELINE = 13;

const linesOf = (kind: SkillPlateLine["kind"], ...texts: string[]): SkillPlateLine[] =>
  texts.filter(Boolean).map((text) => ({ kind, text }));

const withIndex = (index: number, lines: readonly SkillPlateLine[]): SkillPlateLine[] =>
  lines.map((line) => ({ ...line, index }));

export function buildSkillPlate(skill: TreeSkill, lookups: PlateLookups, compact = false): SkillPlate {
  const { string } = lookups;
  const text = (index: number) => (index === 0 ? "" : lookups.line(index));
  const level = Math.max(1, skill.level);
  const unmodelled: [number, number][] = [];

  function manaLine(value: string, omitZero: boolean): SkillPlateLine[] {
    const label = text(skill.manaStr);
    if (!skill.manaLine || !label || (omitZero && value === "0")) return [];
    return [{ kind: "mana", text: label + value, index: skill.manaStr, cost: Number(value) }];
  }

  /** The table's last line comes first. */
  function figures([from, to]: Block, level: number, cost: number, omitZero: boolean): SkillPlateLine[] {
    const entries = [...lookups.skillDesc(skill.id, level).entries()].slice(from, to).reverse();
    return entries.flatMap(([index, line]) => {
      if (line.type === LINE_TYPE.none) return [];
      if (line.type === LINE_TYPE.mana) return manaLine(formatManaCost(cost), omitZero);
      if (line.type === LINE_TYPE.figure && line.a === skill.manaStr) return manaLine(String(line.calcA), omitZero);
      const shown = formatDescLine(line, { line: lookups.line, level });
      if (shown === undefined) unmodelled.push([index, line.type]);
      return linesOf("stat", shown ?? "");
    });
  }

  const descIndex = compact ? (lookups.skillStrings(skill.id)?.short ?? 0) : skill.descStr;
  const description = text(descIndex).split("\n");
  if (!compact) description.reverse();
  const learned = skill.baseLevel > 0;
  const lines = [
    ...(learned ? [] : [...linesOf("unlearned", string("StrSkill119")), BLANK]),
    ...withIndex(skill.nameStr, linesOf("name", text(skill.nameStr))),
    ...withIndex(descIndex, linesOf("desc", ...description)),
    ...(learned ? [] : linesOf("required", string("skilldesc3") + skill.requiredLevel)),
    BLANK,
  ];
  const header = linesOf("header", skill.level > 0 ? string("StrSkill2") + skill.level : string("StrSkill17"));
  const second = figures(SECOND_BLOCK, level, skill.manaCost, compact);
  const current = figures(LEVEL_BLOCK, level, skill.manaCost, compact);
  if (compact) return { lines: [...lines, ...header, ...second, ...current], unmodelled };

  if (second.length > 0) lines.push(...second, BLANK);
  lines.push(...header, ...current);
  if (skill.level > 0) {
    const next = figures(LEVEL_BLOCK, level + 1, lookups.skillMana(skill.id, level + 1), true);
    lines.push(BLANK, ...linesOf("header", string("StrSkill1")), ...next);
  }
  lines.push(...synergies(lookups.skillDesc(skill.id, level).slice(...SYNERGY_BLOCK), text));
  return { lines, unmodelled };
}

function synergies(block: readonly SkillDescLine[], text: (index: number) => string): SkillPlateLine[] {
  const header = block.find(({ type }) => type === LINE_TYPE.synergyHeader);
  const bonuses = block.filter(({ type }) => type === LINE_TYPE.synergy);
  if (!header || bonuses.length === 0) return [];
  const title = text(header.a).replace("%s", () => text(header.b));
  const texts = bonuses.map(({ a, b, calcA }) => `${text(a)}: +${calcA}% ${text(b)}`);
  return [BLANK, ...linesOf("synheader", title), ...linesOf("syn", ...texts)];
}

/** The name and short description alone, for a skill button and for skills that belong to no class. */
export function buildNamePlate(id: number, { skillStrings, line }: PlateLookups): SkillPlate {
  const { name = 0, short = 0 } = skillStrings(id) ?? {};
  const text = (index: number) => (index === 0 ? "" : line(index));
  const description = linesOf("desc", ...text(short).split("\n"));
  return { lines: [...withIndex(name, linesOf("name", text(name))), ...withIndex(short, description)], unmodelled: [] };
}

/** The plate hangs under the cell, and is pulled back where it would leave the frame. */
export function plateBox(cell: Box, textWidth: number, lineCount: number): Box {
  const width = textWidth + 2 * PLATE_PAD;
  const height = lineCount * PLATE_LINE;
  const bottom = Math.min(FRAME_HEIGHT - SCREEN_MARGIN, cell.y + cell.height + CELL_GAP + height);
  return { x: Math.min(Math.max(0, cell.x), FRAME_WIDTH - width), y: bottom - height, width, height };
}

/** Draws in the frame's coordinates. Returns null for a plate without lines. */
export function drawPlate(
  ctx: CanvasRenderingContext2D,
  font: BitmapFont,
  cell: Box,
  plate: SkillPlate,
): DrawnPlate | null {
  const { lines } = plate;
  if (lines.length === 0) return null;
  const box = plateBox(cell, Math.max(...lines.map(({ text }) => font.measure(text))), lines.length);
  ctx.fillStyle = PLATE_FILL;
  ctx.fillRect(box.x, box.y, box.width, box.height);
  lines.forEach(({ text }, i) => {
    const x = centredLeft(font, text, box.x + box.width / 2);
    font.drawAnchored(ctx, text, x, box.y + FIRST_BASELINE + i * PLATE_LINE);
  });
  return { ...plate, box };
}
