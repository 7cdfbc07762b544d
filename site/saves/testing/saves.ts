/** Test helpers: character files, and a browser profile whose storages outlive a store. */
import { IDBFactory } from "fake-indexeddb";
import { SAVE_FILE_HEADER, type SaveFileHeader, saveChecksum } from "../../engine/records/engine-files.ts";
import { viewOf } from "../../lib/record.ts";
import { createSaveStore } from "../save-store.ts";

/** A valid file that is all header. */
export function saveFile(name: string, fields: Partial<SaveFileHeader> = {}): Uint8Array {
  const file = SAVE_FILE_HEADER.bytes({ name, level: 1, fileSize: SAVE_FILE_HEADER.size, ...fields });
  SAVE_FILE_HEADER.write(viewOf(file), 0, { checksum: saveChecksum(file) });
  return file;
}

export function memoryStorage(): Storage {
  const items = new Map<string, string>();
  return {
    get length() {
      return items.size;
    },
    key: (index) => [...items.keys()][index] ?? null,
    getItem: (key) => items.get(key) ?? null,
    setItem: (key, value) => void items.set(key, value),
    removeItem: (key) => void items.delete(key),
    clear: () => items.clear(),
  };
}

export function browserProfile() {
  const database = new IDBFactory();
  const storage = memoryStorage();
  /** The store of a new tab, or of the next visit. */
  const openTab = () => createSaveStore({ indexedDBObject: database, localStorageObject: storage });
  return { database, storage, openTab };
}
