/**
 * Named rows in memory, backed by one JSON file. Every change rewrites the file, which suits a small service and makes
 * a change to several rows atomic. It is written in the background, since all games wait for this thread. Names are
 * compared without case, and never become a path.
 */
import { errorMessage } from "../../site/lib/errors.ts";
import { readIfPresent, replaceFile, replaceInBackground } from "./files.ts";

export const nameKey = (name: string): string => name.toLowerCase();

/** A change is visible at once; its promise resolves when it is on disk, or to false when the write has failed. */
export interface Table<Row> {
  get(name: string): Row | undefined;
  all(): Row[];
  /**
   * Adds or replaces a row, or deletes it with null. When the write fails, the change is taken back. Until it is over,
   * another of the same row fails at once.
   */
  set(name: string, row: Row | null): Promise<boolean>;
  /** Replaces rows. When the write fails, they are kept for the next one. */
  update(changed: readonly Row[]): Promise<boolean>;
  /** Resolves to whether every change is on disk. After a failed write it tries again. */
  isSaved(): Promise<boolean>;
  /** Writes what isn't on disk yet, before it returns. Later changes are not stored. */
  close(): void;
}

interface Stored<Row> {
  readonly row: Row;
  /** Its text in the file, behind the comma that ends the one before it. */
  readonly text: Buffer;
}

const stored = <Row>(row: Row): Stored<Row> => ({ row, text: Buffer.from(`,\n${JSON.stringify(row)}`) });

/** Throws for a damaged file, which must not be overwritten with an empty table. */
export function openTable<Row extends { readonly name: string }>(path: string): Table<Row> {
  const rows = new Map(readRows<Row>(path).map((row) => [nameKey(row.name), stored(row)]));
  let isOnDisk = true;
  let isClosed = false;
  let lastWrite = Promise.resolve(true);
  /** The write that hasn't begun, and will hold every change until then. */
  let nextWrite: Promise<boolean> | null = null;
  /** The rows whose change may yet be taken back. */
  const unsure = new Set<string>();

  const content = () => [
    Buffer.from("["),
    ...Array.from(rows.values(), ({ text }, i) => (i === 0 ? text.subarray(1) : text)),
    Buffer.from("\n]"),
  ];

  async function write(): Promise<boolean> {
    nextWrite = null;
    if (isClosed) return isOnDisk;
    try {
      await replaceInBackground(path, content(), () => !isClosed);
      if (isClosed) return isOnDisk;
      isOnDisk ||= nextWrite === null;
      return true;
    } catch (error) {
      reportUnsaved(error);
      return false;
    }
  }

  /** A failed write is reported before the next one begins, so a change that is taken back never reaches the file. */
  function save(): Promise<boolean> {
    isOnDisk = false;
    nextWrite ??= lastWrite = lastWrite.then(write);
    return nextWrite;
  }

  function replace(key: string, row: Stored<Row> | undefined): void {
    if (row) rows.set(key, row);
    else rows.delete(key);
  }

  return {
    get: (name) => rows.get(nameKey(name))?.row,
    all: () => Array.from(rows.values(), ({ row }) => row),
    async set(name, row) {
      const key = nameKey(name);
      if (unsure.has(key)) return false;
      unsure.add(key);
      const before = rows.get(key);
      const after = row ? stored(row) : undefined;
      replace(key, after);
      const isSaved = await save();
      unsure.delete(key);
      if (!isSaved && rows.get(key) === after) replace(key, before);
      return isSaved;
    },
    update(changed) {
      for (const row of changed) rows.set(nameKey(row.name), stored(row));
      return save();
    },
    isSaved: async () => (await lastWrite) || save(),
    close() {
      isClosed = true;
      if (isOnDisk) return;
      try {
        replaceFile(path, Buffer.concat(content()));
        isOnDisk = true;
      } catch (error) {
        reportUnsaved(error);
      }
    },
  };
}

const reportUnsaved = (error: unknown) => console.error(`Not saved: ${errorMessage(error)}`);

function readRows<Row>(path: string): Row[] {
  const text = readIfPresent(path)?.toString() ?? "[]";
  try {
    return JSON.parse(text);
  } catch {
    throw new Error(`${path} is damaged.`);
  }
}
