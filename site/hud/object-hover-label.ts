/** The names of map objects, from the objects table that the engine has loaded into its memory. */
import type { Engine } from "../engine/engine.ts";
import { OBJECTS_TABLE_ROW, type ObjectsTableRow } from "../engine/records/engine-files.ts";
import { getOrCreate } from "../lib/memo.ts";

/** The string index of a locked chest's name. */
export const STR_LOCKED_CHEST = 3262;

/** Null when the engine has no such row. */
export function objectsTableRow(engine: Engine, classId: number): ObjectsTableRow | null {
  if (!Number.isInteger(classId) || classId < 0 || !engine.has("q9_datatbl")) return null;
  const [, base, count] = /^(\d+):(\d+)$/.exec(engine.text("q9_datatbl", "objects")) ?? [];
  if (base === undefined || classId >= Number(count)) return null;
  const { size } = OBJECTS_TABLE_ROW;
  const address = Number(base) + classId * size;
  return address + size > engine.module.HEAPU8.length ? null : OBJECTS_TABLE_ROW.read(engine.view(address, size));
}

const namesByEngine = new WeakMap<Engine, Map<number, string | undefined>>();

/** The display name of an object class; "" when there is none. */
export function objectRetailName(engine: Engine, classId: number): string {
  const names = getOrCreate(namesByEngine, engine, () => new Map());
  return getOrCreate(names, classId, () => objectsTableRow(engine, classId)?.name.trim()) ?? "";
}

/** Pixels from an object's anchor down to its name. */
export const objectRetailNameOffset = (engine: Engine, classId: number): number | null =>
  objectsTableRow(engine, classId)?.nameOffset ?? null;

export function objectDoorFields(engine: Engine, classId: number): { isDoor: 0 | 1; orient: number } {
  const row = objectsTableRow(engine, classId);
  return { isDoor: row?.isDoor ? 1 : 0, orient: row?.orientation ?? 0 };
}

export const objectNameFor = (object: { readonly locked: boolean }, name: string, lockedName: string): string =>
  object.locked ? lockedName : name;

/** A portal is also named after the level that it leads to. */
export const objectPortalLabel = (name: string, levelName: string): string =>
  [name, levelName].filter(Boolean).join(" ");
