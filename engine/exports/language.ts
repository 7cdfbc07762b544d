/** Exports for strings by key and index, and for the names and art of levels, monsters and missiles. */
import { OBJECTS_TABLE_ROW } from "../../site/engine/records/engine-files.ts";
import type { Table } from "../../site/lib/tables.ts";
import { keptRecords } from "../memory.ts";
import { componentToken } from "../rules/appearance.ts";
import { QUEST } from "../rules/house-rules.ts";
import { stageOf } from "../server/quest-record.ts";
import type { EngineContext, Exports } from "./exports.ts";

const WAYPOINT_SUBCLASS = 0x40;

const NO_STRING = -1;

export const languageExports = ({ memory, data, joined }: EngineContext): Exports => {
  const objectRows = keptRecords(memory, OBJECTS_TABLE_ROW);
  let objects: Table | undefined;
  let objectsAddress = 0n;

  const levelText = (level: number, column: string) => {
    const levels = data.table("Levels");
    return levels.text(levels.find("Id", String(level)), column);
  };

  /** What the quest log says changes once the quest's foe is slain. */
  function keyNow(key: string): string {
    const { toSlay, slain } = QUEST.logTexts;
    return key === toSlay && stageOf(joined.client.quests.player ?? []) === "slain" ? slain : key;
  }

  const objectRow = (table: Table, row: number) => ({
    name: data.strings.byKey(table.text(row, "namestr")),
    subclass: table.text(row, "operate") === "waypoint" ? WAYPOINT_SUBCLASS : 0,
    nameOffset: table.number(row, "nameoffset"),
  });

  return {
    q9_lang_string: (key) => data.strings.byKey(keyNow(memory.text(key))),
    q9_lang_string_by_index: (index) => data.strings.byIndex(index),
    q9_lang_index: (key) => data.strings.indexOf(memory.text(key)),

    q9_level_name: (level) => levelText(level, "LevelName"),
    q9_level_entry_file: (level) => levelText(level, "EntryFile"),

    q9_monster_name_str(classId) {
      const key = data.table("monstats").text(classId, "namestr");
      return key ? data.strings.indexOf(key) : NO_STRING;
    },
    q9_monster_type_str(classId) {
      const key = data.table("monstats").text(classId, "typestr");
      return key ? data.strings.indexOf(key) : NO_STRING;
    },
    q9_monstats2_pixheight: (classId) => data.table("monstats").number(classId, "pixheight") || -1,
    q9_missile_celfile: (classId) => data.table("Missiles").text(classId, "CelFile"),

    /** "base:count" of a table in engine memory; only the objects are laid out there. */
    q9_datatbl(name) {
      if (memory.text(name) !== "objects") return "";
      const table = data.table("objects");
      if (table !== objects) {
        objects = table;
        objectsAddress = objectRows(...table.lines.map((_, row) => objectRow(table, row)));
      }
      return `${objectsAddress}:${table.lines.length}`;
    },

    q9_component_token: componentToken,
  };
};
