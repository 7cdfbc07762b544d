/** Table lookups for monsters, NPCs, hero classes and their skills in a joined game. */

import { onFirstUse } from "../../lib/memo.ts";
import type { ReadAsset } from "../../lib/read-asset.ts";
import { idCell } from "./item-stats.ts";
import { flagCell, numberCell, type Row, readRows, textCell } from "./rows.ts";

export type MonsterRow = Readonly<ReturnType<typeof monsterRow>>;

const monsterRow = (row: Row) => ({
  npc: flagCell(row, "npc"),
  interact: flagCell(row, "interact"),
  killable: flagCell(row, "killable"),
  align: numberCell(row, "align"),
  named: textCell(row, "namestr") !== "",
});

export interface MonsterTable {
  /** Somebody to talk to, not to fight. */
  isNpc(classId: number): boolean;
  row(classId: number): MonsterRow | null;
}

/** Keys of the string tables. */
const classTexts = (row: Row) => ({
  allSkills: textCell(row, "strallskills"),
  tabs: [1, 2, 3].map((tab) => textCell(row, `strskilltab${tab}`)),
  classOnly: textCell(row, "strclassonly"),
});

export interface CharStatsTable {
  byClass(classId: number): ReturnType<typeof classTexts> | null;
}

export interface SkillNameTable {
  /** Key of the skill's name, "" when it has none. */
  nameKey(id: number): string;
  /** In 1/256 points. */
  manaCost(id: number, level: number): number;
}

export const manaColumns = (skill: Row) => ({
  mana: numberCell(skill, "mana"),
  lvlMana: numberCell(skill, "lvlmana"),
  manaShift: numberCell(skill, "manashift"),
  minMana: numberCell(skill, "minmana"),
});

/** What one use costs at a level from 1 on, in 1/256 points. */
export const manaCostAt = (
  { mana, lvlMana, manaShift, minMana }: ReturnType<typeof manaColumns>,
  level: number,
): number => Math.max(0, (mana + (level - 1) * lvlMana) * 2 ** manaShift, minMana * 256);

export function createMonsterTable(read: ReadAsset): MonsterTable {
  const rows = onFirstUse(() => readRows(read, "monstats").map(monsterRow));
  const rowOf = (classId: number) => rows()[classId] ?? null;
  return {
    isNpc(classId) {
      const { npc = false, interact = false } = rowOf(classId) ?? {};
      return npc || interact;
    },
    row: rowOf,
  };
}

export function createCharStatsTable(read: ReadAsset): CharStatsTable {
  const rows = onFirstUse(() =>
    readRows(read, "charstats").filter((row) => !["", "Expansion"].includes(textCell(row, "class"))),
  );
  return {
    byClass(classId) {
      const row = rows()[classId];
      return row ? classTexts(row) : null;
    },
  };
}

export function createSkillNameTable(read: ReadAsset): SkillNameTable {
  const load = onFirstUse(() => ({
    skills: new Map(readRows(read, "skills").map((row) => [idCell(row, -1), row])),
    names: new Map(readRows(read, "skilldesc").map((row) => [textCell(row, "skilldesc"), textCell(row, "str name")])),
  }));
  return {
    nameKey(id) {
      const { skills, names } = load();
      const skill = skills.get(id);
      return skill ? (names.get(textCell(skill, "skilldesc")) ?? "") : "";
    },
    manaCost(id, level) {
      const skill = load().skills.get(id);
      return skill && level >= 1 ? manaCostAt(manaColumns(skill), level) : 0;
    },
  };
}
