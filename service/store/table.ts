/**
 * Named rows in memory, backed by one JSON file. Every change rewrites the file, which suits a small service and makes
 * a change to several rows atomic. Names are compared without case, and never become a path.
 */
import { readIfPresent, replaceFile } from "./files.ts";

export const nameKey = (name: string): string => name.toLowerCase();

export interface Table<Row> {
  get(name: string): Row | undefined;
  all(): Row[];
  /** Adds or replaces a row, or deletes it with null. Returns false and changes nothing when the write fails. */
  set(name: string, row: Row | null): boolean;
  /** Replaces rows. When the write fails it returns false, but keeps them for the next write. */
  update(changed: readonly Row[]): boolean;
}

/** Throws for a damaged file, which must not be overwritten with an empty table. */
export function openTable<Row extends { readonly name: string }>(path: string): Table<Row> {
  let rows = new Map(readRows<Row>(path).map((row) => [nameKey(row.name), row]));

  function write(next: ReadonlyMap<string, Row>): boolean {
    try {
      replaceFile(path, JSON.stringify([...next.values()], null, 1));
      return true;
    } catch (error) {
      console.error(`Not saved: ${(error as Error).message}`);
      return false;
    }
  }

  return {
    get: (name) => rows.get(nameKey(name)),
    all: () => [...rows.values()],
    set(name, row) {
      const next = new Map(rows);
      if (row) next.set(nameKey(name), row);
      else next.delete(nameKey(name));
      if (!write(next)) return false;
      rows = next;
      return true;
    },
    update(changed) {
      for (const row of changed) rows.set(nameKey(row.name), row);
      return write(rows);
    },
  };
}

function readRows<Row>(path: string): Row[] {
  const text = readIfPresent(path)?.toString() ?? "[]";
  try {
    return JSON.parse(text);
  } catch {
    throw new Error(`${path} is damaged.`);
  }
}
