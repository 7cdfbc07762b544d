/**
 * Keeps the characters between visits: each file unchanged in IndexedDB under its character's name, next to side
 * records such as the automap. A write that resolves is committed; one that fails rejects and changes nothing.
 */
import { createSaveDatabase, type Transact } from "./save-database.ts";
import { readSaveHeader, type SaveHeader } from "./save-header.ts";
import { isSideKey, sideKeysOf } from "./side-keys.ts";
import { type CharacterRecord, createUnloadSaveJournal, type UnloadSaveJournal } from "./unload-save-journal.ts";

export interface SavedCharacter extends SaveHeader {
  /** When it was written, in milliseconds since the epoch. */
  readonly saved: number;
}

export interface SaveProfile {
  /** Newest first. */
  readonly characters: readonly SavedCharacter[];
  /** Also true when no character's file can be read. */
  readonly hasSaveFiles: boolean;
}

/** Side records by key. */
export type SideFiles = Readonly<Record<string, Uint8Array>>;

/** A character's file and the time of his birth, which tells him from any other of his name. */
export interface StoredCharacter {
  readonly bytes: Uint8Array;
  readonly born: number;
}

export interface SaveStoreOptions {
  readonly indexedDBObject: IDBFactory | null;
  readonly storageManager?: Pick<StorageManager, "persist"> | undefined;
  /** Null where the browser refuses it. */
  readonly localStorageObject: Storage | null;
}

/** A character's record or, with `aux`, a side record. */
interface StoredRecord {
  readonly name: string;
  readonly aux?: boolean;
  readonly saved: number;
  readonly revision?: number;
  readonly born?: number | undefined;
  readonly data: Uint8Array;
}

/** Of a character that was stored before births were noted. */
const UNKNOWN_BIRTH = 0;

export type SaveStore = ReturnType<typeof createSaveStore>;

export function createSaveStore({ indexedDBObject, storageManager, localStorageObject }: SaveStoreOptions) {
  const transact = createSaveDatabase(indexedDBObject);
  const journal = createUnloadSaveJournal(localStorageObject);
  /** When each character was born, as of the last read: journal entries from before births were noted don't say it. */
  const births = new Map<string, number>();
  let persistRequested = false;

  const recordOf = ({ name, playerClass, level }: SaveHeader, bytes: Uint8Array, born: number): CharacterRecord => ({
    name,
    playerClass,
    level,
    saved: Date.now(),
    revision: journal.nextRevision(),
    born,
    data: bytes.slice(),
  });

  /** Browsers may evict a site's storage after some days without a visit. A refusal doesn't stop a write. */
  async function requestPersistence(): Promise<void> {
    if (persistRequested) return;
    persistRequested = true;
    await storageManager?.persist();
  }

  /** A character whom no database write has reached yet. */
  const journaled = (name: string): CharacterRecord | undefined =>
    journal.readAll().find(({ record }) => record.name === name)?.record;

  async function write(all: readonly StoredRecord[]): Promise<void> {
    requestPersistence().catch(() => {});
    let taken = "";
    const work = (records: IDBObjectStore) => {
      for (const record of all) {
        const stored = storedRecord(records, record.name);
        stored.onsuccess = () => {
          if (isSameCharacter(record, stored.result ?? journaled(record.name))) return;
          taken = record.name;
          stored.transaction?.abort();
        };
        records.put(record);
      }
      return { result: undefined };
    };
    await transact("readwrite", work).catch((error) => {
      throw taken ? nameTaken(taken) : error;
    });
  }

  /** Every record. Where the journal's is newer and could not be moved into the database, it is that one. */
  async function readAll(): Promise<readonly StoredRecord[]> {
    const stuck = await restoreJournal(journal, transact);
    const stored = await transact<StoredRecord[]>("readonly", (records) => records.getAll());
    const newest = new Map(stored.map((record) => [record.name, record]));
    for (const { side = {}, ...record } of stuck) {
      const earlier = newest.get(record.name);
      if (!isNewer(record, earlier)) continue;
      newest.set(record.name, withBirth(record, earlier));
      for (const file of sideRecords(side, record.revision)) {
        if (isNewer(file, newest.get(file.name))) newest.set(file.name, file);
      }
    }
    for (const record of newest.values()) births.set(record.name, bornOf(record));
    return [...newest.values()];
  }

  const find = async (key: string) => (await readAll()).find(({ name }) => name === key);
  const read = async (key: string) => (await find(key))?.data ?? null;

  const store = {
    /**
     * Stores a character's file in place of his last one. It never replaces another character: one of the same name who
     * was born at another time. The side files are stored with the character or not at all.
     */
    async put(bytes: Uint8Array, born: number, side: SideFiles = {}): Promise<SaveHeader> {
      const header = characterHeader(bytes);
      if (!header) throw new Error("refusing to store bytes that are not a .q9s");
      if (!header.name) throw new Error("refusing to store a character with no name");
      const record = recordOf(header, bytes, born);
      await write([record, ...sideRecords(side, record.revision)]);
      return header;
    },
    /** Writes the files to the journal alone, synchronously. */
    putDuringUnload(bytes: Uint8Array, born: number, side: SideFiles = {}): SaveHeader {
      const header = characterHeader(bytes);
      if (!header?.name) throw new Error("refusing to journal bytes that are not a named .q9s");
      const record = { ...recordOf(header, bytes, born), side };
      const isOther = ({ name, born: entryBorn = births.get(name) ?? UNKNOWN_BIRTH }: CharacterRecord) =>
        name === record.name && born !== entryBorn;
      if (journal.readAll().some((entry) => isOther(entry.record))) throw nameTaken(record.name);
      journal.write(record);
      return header;
    },
    putAux: (key: string, bytes: Uint8Array): Promise<void> =>
      write(sideRecords({ [key]: bytes }, journal.nextRevision())),
    getAux: read,
    get: read,
    async getCharacter(name: string): Promise<StoredCharacter | null> {
      const stored = await find(name);
      return stored ? { bytes: stored.data, born: bornOf(stored) } : null;
    },
    async listProfile(): Promise<SaveProfile> {
      const files = (await readAll()).filter(({ aux }) => !aux);
      const characters = files.flatMap(({ data, saved }) => {
        const header = characterHeader(data);
        return header?.name ? [{ ...header, saved }] : [];
      });
      return { characters: characters.sort((a, b) => b.saved - a.saved), hasSaveFiles: files.length > 0 };
    },
    list: async (): Promise<readonly SavedCharacter[]> => (await store.listProfile()).characters,
    /** Deletes the character, its side records and its journal entries. */
    async remove(name: string): Promise<void> {
      const born = births.get(name);
      // A tab that has closed since the last read may have left the newest shared stash in his entry alone.
      const stored = await find(name);
      // Another tab may have deleted whom the player sees here, and made a new character of his name.
      if (stored && born !== undefined && born !== bornOf(stored)) {
        throw new Error(`another character is named ${name} now`);
      }
      const entries = journal.invalidate(name);
      try {
        await transact("readwrite", (records) => {
          for (const key of sideKeysOf(name)) records.delete(key);
          return records.delete(name);
        });
      } catch (error) {
        // The character stays, and his newest save may be there alone.
        for (const { record } of entries) journal.write(record);
        throw error;
      }
    },
    /** Deletes everything. The page doesn't call it. */
    async clear(): Promise<void> {
      journal.invalidate();
      await transact("readwrite", (records) => records.clear());
    },
    /** Whether the browser has been asked never to evict the saves. */
    get persistRequested() {
      return persistRequested;
    },
  };
  return store;
}

const sideRecords = (side: SideFiles, revision: number): StoredRecord[] =>
  Object.entries(side).map(([name, bytes]) => ({ name, aux: true, saved: 0, revision, data: bytes.slice() }));

/** The header of a file that may be stored as a character: its name must not be the key of a side record. */
function characterHeader(bytes: unknown): SaveHeader | null {
  const header = readSaveHeader(bytes);
  return header && !isSideKey(header.name) ? header : null;
}

const nameTaken = (name: string) => new Error(`a character named ${name} already exists`);

const storedRecord = (records: IDBObjectStore, name: string): IDBRequest<StoredRecord | undefined> => records.get(name);

const bornOf = ({ born = UNKNOWN_BIRTH }: StoredRecord): number => born;

/** Also true where nobody is stored, for side records, and for journal entries from before births were noted. */
const isSameCharacter = ({ born }: StoredRecord, stored: StoredRecord | undefined): boolean =>
  stored === undefined || born === undefined || born === bornOf(stored);

/** A journal entry from before births were noted takes over that of the character whom it replaces. */
const withBirth = (record: StoredRecord, stored: StoredRecord | undefined): StoredRecord => ({
  ...record,
  born: record.born ?? stored?.born,
});

const isNewer = (record: StoredRecord, stored: StoredRecord | undefined): boolean =>
  isSameCharacter(record, stored) && (record.revision ?? 0) > (Number(stored?.revision) || 0);

/**
 * Moves journal entries that are newer than the database into it. A full disk may refuse them: then they stay in the
 * journal for the next read, and are returned.
 */
async function restoreJournal(journal: UnloadSaveJournal, transact: Transact): Promise<readonly CharacterRecord[]> {
  const entries = journal.readAll().filter(({ record }) => characterHeader(record.data)?.name === record.name);
  if (entries.length === 0) return [];
  const newest = new Map<string, CharacterRecord>();
  for (const { record } of entries) {
    if (record.revision > (newest.get(record.name)?.revision ?? 0)) newest.set(record.name, record);
  }
  try {
    await transact("readwrite", (records) => {
      for (const { side = {}, ...record } of newest.values()) {
        putIfNewer(records, record, sideRecords(side, record.revision));
      }
      return { result: undefined };
    });
  } catch {
    return [...newest.values()];
  }
  for (const entry of entries) journal.discard(entry);
  return [];
}

/** The dependent records are put only together with the record itself. */
function putIfNewer(records: IDBObjectStore, record: StoredRecord, dependents: readonly StoredRecord[] = []): void {
  const stored = storedRecord(records, record.name);
  stored.onsuccess = () => {
    if (!isNewer(record, stored.result)) return;
    records.put(withBirth(record, stored.result));
    for (const dependent of dependents) putIfNewer(records, dependent);
  };
}
