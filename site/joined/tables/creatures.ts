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
      if (!skill || !(level >= 1)) return 0;
      const cost = numberCell(skill, "mana") + (level - 1) * numberCell(skill, "lvlmana");
      return Math.max(0, cost * 2 ** numberCell(skill, "manashift"), numberCell(skill, "minmana") * 256);
    },
  };
}
