/**
 * Table data on the hero's progress that the server never sends: experience thresholds, waypoints and skill
 * requirements.
 */

import { CLASS_NAMES } from "../engine/values.ts";
import { getOrCreate, onFirstUse } from "../lib/memo.ts";
import type { ReadAsset } from "../lib/read-asset.ts";
import { flagCell, numberCell, numberOrNull, type Row, readRows, textCell } from "./tables/rows.ts";

/** Null where the table has no number. */
export interface ExperienceTable {
  start(level: number, playerClass: number): number | null;
  next(level: number, playerClass: number): number | null;
}

export interface WaypointEntry {
  /** Its bit among the flags that the server sends. */
  readonly waypointNo: number;
  readonly levelId: number;
  /** From 0. */
  readonly act: number;
  readonly nameKey: string;
}

export interface WaypointEntries {
  /** By waypoint number. */
  all(): readonly WaypointEntry[];
}

export interface SkillTable {
  classSkills(playerClass: number): readonly SkillRow[];
}

const SKILL_CLASS_CODE = ["ama", "sor", "nec", "pal", "bar", "dru", "ass"];

const NO_WAYPOINT = 255;
const WAYPOINTS = 40;
const USUAL_MOST_LEVELS = 20;

const numbered = (name: string, count: number) => Array.from({ length: count }, (_, i) => `${name}${i + 1}`);
const DESC_LINE_COLUMNS = [...numbered("descline", 6), ...numbered("dsc2line", 4), ...numbered("dsc3line", 7)];
/** Types of description lines that state the mana. */
const MANA_LINES = ["1", "5"];

export function createExperienceTable(read: ReadAsset): ExperienceTable {
  const rows = onFirstUse(() => new Map(readRows(read, "experience").map((row) => [numberOrNull(row, "level"), row])));
  const next = (level: number, playerClass: number) => {
    const row = rows().get(level);
    return row ? numberOrNull(row, (CLASS_NAMES[playerClass] ?? CLASS_NAMES[0]!).toLowerCase()) : null;
  };
  return {
    start: (level, playerClass) => (level <= 1 ? 0 : next(level - 1, playerClass)),
    next,
  };
}

export function createWaypointTable(read: ReadAsset): WaypointEntries {
  return {
    all: onFirstUse(() =>
      readRows(read, "levels")
        .filter((row) => textCell(row, "id") !== "")
        .map((row) => ({
          waypointNo: numberCell(row, "waypoint", NO_WAYPOINT),
          levelId: numberCell(row, "id", -1),
          act: numberCell(row, "act"),
          nameKey: textCell(row, "levelname"),
        }))
        .filter(({ waypointNo }) => waypointNo >= 0 && waypointNo < WAYPOINTS)
        .sort((a, b) => a.waypointNo - b.waypointNo),
    ),
  };
}

export type SkillRow = Readonly<ReturnType<typeof skillRow>>;

/** `idOf` takes a skill's name, `stringOf` a key of the string tables. */
function skillRow(
  skill: Row,
  description: Row,
  idOf: (name: string) => number | undefined,
  stringOf: (key: string) => number,
) {
  const reqSkills = numbered("reqskill", 3).map((column) => idOf(textCell(skill, column).toLowerCase()));
  const most = numberCell(skill, "maxlvl");
  return {
    id: numberCell(skill, "id"),
    /** Page of the tree, 1 to 3, and the cell on it. */
    page: numberCell(description, "skillpage"),
    row: numberCell(description, "skillrow"),
    column: numberCell(description, "skillcolumn"),
    requiredLevel: numberCell(skill, "reqlevel", 1),
    iconCel: numberCell(description, "iconcel"),
    // Indices of the string tables.
    nameStr: stringOf(textCell(description, "str name")) & 0xffff,
    descStr: stringOf(textCell(description, "str long")) & 0xffff,
    manaStr: stringOf(textCell(description, "str mana")) & 0xffff,
    inGame: flagCell(skill, "ingame"),
    reqSkills: reqSkills.filter((id) => id !== undefined) as readonly number[],
    reqStr: numberCell(skill, "reqstr"),
    reqDex: numberCell(skill, "reqdex"),
    reqInt: numberCell(skill, "reqint"),
    reqVit: numberCell(skill, "reqvit"),
    maxLevel: most > 0 ? most : USUAL_MOST_LEVELS,
    /** A level costs points by a formula. */
    costFormula: textCell(skill, "skpoints") !== "",
    /** Its description says what it costs in mana. */
    manaLine: DESC_LINE_COLUMNS.some((column) => MANA_LINES.includes(textCell(description, column))),
    mana: numberCell(skill, "mana"),
    lvlMana: numberCell(skill, "lvlmana"),
    manaShift: numberCell(skill, "manashift"),
    minMana: numberCell(skill, "minmana"),
  };
}

/** `langIndex` gives the string tables' index of a key. */
export function createSkillTable(read: ReadAsset, langIndex: (key: string) => number): SkillTable {
  const load = onFirstUse(() => {
    const descriptions = new Map(readRows(read, "skilldesc").map((row) => [textCell(row, "skilldesc"), row]));
    descriptions.delete("");
    const skills = readRows(read, "skills").filter((row) => textCell(row, "id") !== "");
    const ids = new Map(skills.map((row) => [textCell(row, "skill").toLowerCase(), numberCell(row, "id")]));
    ids.delete("");
    return { descriptions, skills, ids };
  });

  const known = new Map<number, readonly SkillRow[]>();
  function findSkills(playerClass: number): readonly SkillRow[] {
    const { skills, descriptions, ids } = load();
    return skills
      .filter((skill) => textCell(skill, "charclass") === SKILL_CLASS_CODE[playerClass])
      .flatMap((skill) => {
        const description = descriptions.get(textCell(skill, "skilldesc"));
        const isOnTree = description && [1, 2, 3].includes(numberCell(description, "skillpage"));
        return isOnTree ? [skillRow(skill, description, (name) => ids.get(name), langIndex)] : [];
      });
  }
  return { classSkills: (playerClass) => getOrCreate(known, playerClass, () => findSkills(playerClass)) };
}
