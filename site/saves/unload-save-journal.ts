/**
 * A synchronous journal in localStorage for the save that is made while the tab closes, when an IndexedDB write may be
 * abandoned. The save store moves its entries into the database at its next read. All tabs share the journal.
 */
import { fromLatin1, latin1 } from "../lib/tables.ts";

/** Once held a single entry for any character; still read, never written. */
export const UNLOAD_JOURNAL_KEY = "ashloom-unload-save-v2";
const REVISION_KEY = "ashloom-save-revision-v1";

export const unloadJournalKey = (name: string): string => `${UNLOAD_JOURNAL_KEY}:${encodeURIComponent(name)}`;

export interface CharacterRecord {
  readonly name: string;
  readonly playerClass: number;
  readonly level: number;
  /** When it was written, in milliseconds since the epoch. */
  readonly saved: number;
  /** Of two writes of a character, the later has the higher revision. */
  readonly revision: number;
  /** When the character came to be. Older entries lack it. */
  readonly born?: number | undefined;
  readonly data: Uint8Array;
  /** Side records that were written with the character, by key. */
  readonly side?: Readonly<Record<string, Uint8Array>>;
}

export interface JournalEntry {
  readonly key: string;
  /** The stored text as it was read. */
  readonly raw: string;
  readonly record: CharacterRecord;
}

export type UnloadSaveJournal = ReturnType<typeof createUnloadSaveJournal>;

export function createUnloadSaveJournal(storage: Storage | null) {
  let calls = 0;
  const journal = {
    /** Rises strictly, within a page and across tabs. */
    nextRevision(): number {
      const floor = Date.now() * 1000 + calls++;
      try {
        const next = Number(storage?.getItem(REVISION_KEY)) + 1;
        const revision = Number.isSafeInteger(next) ? Math.max(floor, next) : floor;
        storage?.setItem(REVISION_KEY, String(revision));
        return revision;
      } catch {
        return floor;
      }
    },
    /** Every valid entry. Invalid ones are skipped and stay in the storage. */
    readAll(): JournalEntry[] {
      try {
        return storage ? entryKeys(storage).flatMap((key) => parseEntry(key, storage.getItem(key)) ?? []) : [];
      } catch {
        return [];
      }
    },
    /** Replaces the character's entry; throws when the storage is full or missing. */
    write(record: CharacterRecord): void {
      if (!storage || !record.name) throw new Error("localStorage unavailable for unload journal");
      const text = JSON.stringify(record, (_, value) => (value instanceof Uint8Array ? toBase64(value) : value));
      storage.setItem(unloadJournalKey(record.name), text);
    },
    /** Removes the entry unless another tab has rewritten it since it was read. */
    discard({ key, raw }: JournalEntry): void {
      try {
        if (storage?.getItem(key) === raw) storage.removeItem(key);
      } catch {
        // The entry stays, and loses to the database's revision at the next restore.
      }
    },
    /** Discards the entries of one character, or of all, and returns them. */
    invalidate(name?: string): readonly JournalEntry[] {
      const found = journal.readAll().filter(({ record }) => name === undefined || record.name === name);
      for (const entry of found) journal.discard(entry);
      return found;
    },
  };
  return journal;
}

/** Another tab may remove a key during a pass, which shifts the indices; so passes repeat until one finds nothing new. */
function entryKeys(storage: Storage): string[] {
  const keys = new Set([UNLOAD_JOURNAL_KEY]);
  let known: number;
  do {
    known = keys.size;
    for (let index = 0; index < storage.length; index++) {
      const key = storage.key(index);
      if (key?.startsWith(`${UNLOAD_JOURNAL_KEY}:`)) keys.add(key);
    }
  } while (keys.size > known);
  return [...keys];
}

function parseEntry(key: string, raw: string | null): JournalEntry | null {
  if (!raw) return null;
  try {
    const stored = JSON.parse(raw) as Omit<CharacterRecord, "data" | "side"> & {
      data: string;
      side?: Record<string, string>;
    };
    const { name, revision } = stored;
    if (typeof name !== "string" || name === "" || !Number.isSafeInteger(revision) || revision < 1) return null;
    if (key !== UNLOAD_JOURNAL_KEY && key !== unloadJournalKey(name)) return null;
    const side = Object.entries(stored.side ?? {}).map(([sideKey, text]) => [sideKey, fromBase64(text)]);
    return { key, raw, record: { ...stored, data: fromBase64(stored.data), side: Object.fromEntries(side) } };
  } catch {
    return null;
  }
}

const toBase64 = (bytes: Uint8Array): string => btoa(latin1(bytes));
const fromBase64 = (text: string): Uint8Array => fromLatin1(atob(text));
