/** The monsters, people and map objects that a map can place, by their names in the data tables. */
import type { DataTable } from "../tables/data-table.ts";
import { LEVELS } from "../tables/levels.ts";
import { OBJECTS } from "../tables/objects.ts";
import { PEOPLE } from "../tables/people-and-monsters.ts";
import type { MapObject } from "../writers/ds1.ts";

export type Placed = Omit<MapObject, "x" | "y">;

export const HERO_START: Placed = { type: 0, id: 0 };

/** A person or a monster. */
export const being = (name: string): Placed => ({ type: 1, id: rowOf(PEOPLE, "Id", name) });
export const champion = (name: string): Placed => ({ ...being(name), flags: 1 });

export const mapObject = (name: string): Placed => ({ type: 2, id: rowOf(OBJECTS, "Name", name) });
export const locked = (name: string): Placed => ({ ...mapObject(name), flags: 1 });

export const wayTo = (level: string): Placed => ({
  type: 5,
  id: Number(LEVELS.rows[rowOf(LEVELS, "LevelName", level)]?.Id),
});

function rowOf(table: DataTable, column: string, name: string): number {
  const row = table.rows.findIndex((cells) => cells[column] === name);
  if (row < 0) throw new RangeError(`the table ${table.name} has no ${name}`);
  return row;
}
