/**
 * Prefetches whole game files into the stream cache. An engine read blocks the page until the network responds, so code
 * that reads much awaits this first.
 */
import { getOrCreate, isTimeFor, retryTime } from "../lib/memo.ts";
import { latin1 } from "../lib/tables.ts";
import { archivePath, FILM_ARCHIVES, NEEDED, ORDER, type Role } from "./archive-roles.ts";
import { ENTRY_BYTES, MPQ_HEADER, mpqTables, openMpq } from "./mpq-index.ts";
import { openStoredLengths, sectorTableSize, unpackMpqFile } from "./mpq-read.ts";

/** Where files are looked up, in this order: as the engine does. Films have a fetcher of their own. */
const ARCHIVES: readonly Role[] = ORDER.filter((role) => !FILM_ARCHIVES.includes(role));

/** The archive's own list of its files' names. */
const LIST = "(listfile)";

export type MpqIndex = NonNullable<ReturnType<typeof openMpq>>;

/** An archive's index, with its tables prefetched; null if it is not a plain archive. */
export async function fetchMpqIndex(path: string): Promise<MpqIndex | null> {
  await StreamFS.fetched(path, 0, MPQ_HEADER.size);
  const tables = mpqTables(StreamFS.readAt(path, 0, MPQ_HEADER.size));
  if (tables === null) return null;
  await Promise.all(tables.map(([pos, count]) => StreamFS.fetched(path, pos, count * ENTRY_BYTES)));
  return openMpq((pos, len) => StreamFS.readAt(path, pos, len));
}

/** Resolves once the file's content between these positions can be read without waiting for the network. */
export type FetchRange = (from: number, to: number, signal: AbortSignal) => Promise<void>;

export interface FileFetcher {
  /**
   * Resolves once the first of these files that an archive holds is cached. Never rejects, but resolves false when the
   * file was out of reach: the read that follows reports the error. With an aborted signal the
   * download gives way to all others.
   */
  (names: readonly string[], signal?: AbortSignal): Promise<boolean>;
  /** Whether the archives' indexes have arrived. */
  isIndexed(): boolean;
  /** Whether a read of the file waits for nothing: it is cached, or no archive has it. */
  holds(name: string): boolean;
  /** `StreamFS.warm` for a file. Does nothing before `isIndexed`, or when no archive holds it. */
  warm(name: string, isDue?: boolean): Promise<void>;
  /** All files of a folder that the archives list; null while a list is out of reach. Archives without one are left out. */
  namesIn(folder: string): Promise<readonly string[] | null>;
  /** For a file that is read while it arrives; null when no archive holds it. */
  byRange(name: string, signal: AbortSignal): Promise<FetchRange | null>;
}

/** Create it once the archives are mounted. */
export function createFileFetcher(archives: readonly Role[] = ARCHIVES): FileFetcher {
  const paths = archives.map(archivePath);
  const indexes = new Map<string, MpqIndex | null>();
  const lists = new Map<string, readonly string[]>();
  const needed = paths.filter((path) => NEEDED.map(archivePath).includes(path));
  let indexed = false;
  let retryAt = Number.POSITIVE_INFINITY;
  let indexing = openIndexes();

  async function openIndexes(): Promise<void> {
    retryAt = Number.POSITIVE_INFINITY;
    const open = async (path: string) => void indexes.set(path, await fetchMpqIndex(path));
    const opened = await Promise.allSettled(paths.filter((path) => !indexes.has(path)).map(open));
    if (opened.some(({ status }) => status === "rejected")) retryAt = retryTime();
    indexed = true;
  }

  /** A host may lack any other archive. */
  const isWhole = () => indexed && needed.every((path) => indexes.has(path));

  function locate(name: string) {
    if (!indexed) return null;
    for (const path of paths) {
      const index = indexes.get(path);
      const entry = index?.find(name);
      if (index && entry) return { path, entry, sectorShift: index.sectorShift };
    }
    return null;
  }

  async function untilIndexed(): Promise<void> {
    if (isTimeFor(retryAt)) indexing = openIndexes();
    await indexing;
  }

  async function fetched(names: readonly string[], signal?: AbortSignal): Promise<boolean> {
    await untilIndexed();
    const file = names.map(locate).find((found) => found !== null);
    if (!file) return isWhole();
    return StreamFS.fetched(file.path, file.entry.pos, file.entry.csize, signal).then(
      () => true,
      () => false,
    );
  }

  async function byRange(name: string, signal: AbortSignal): Promise<FetchRange | null> {
    await untilIndexed();
    const file = locate(name);
    if (!file) return null;
    const { path, entry, sectorShift } = file;
    await StreamFS.fetched(path, entry.pos, sectorTableSize(entry, sectorShift), signal);
    const readStored = (pos: number, len: number) => StreamFS.readAt(path, entry.pos + pos, len);
    const storedUpTo = openStoredLengths(readStored, sectorShift, entry, name);
    return (from, to, signal) => {
      // The sector that `from` lies in began earlier, and was fetched with what lies before.
      const start = storedUpTo(from);
      return StreamFS.fetched(path, entry.pos + start, storedUpTo(to) - start, signal);
    };
  }

  async function listOf(path: string): Promise<readonly string[] | null> {
    const index = indexes.get(path);
    const entry = index?.find(LIST);
    if (!index || !entry) return [];
    try {
      await StreamFS.fetched(path, entry.pos, entry.csize);
    } catch {
      return null;
    }
    try {
      return getOrCreate(lists, path, () => {
        const stored = StreamFS.readAt(path, entry.pos, entry.csize);
        const text = latin1(unpackMpqFile(stored, index.sectorShift, entry, LIST));
        return text.toLowerCase().split(/[\r\n;]+/);
      });
    } catch {
      return [];
    }
  }

  async function namesIn(folder: string): Promise<readonly string[] | null> {
    await untilIndexed();
    const lists = await Promise.all(paths.map(listOf));
    if (!isWhole() || lists.includes(null)) return null;
    return [...new Set(lists.flatMap((names) => names ?? []).filter((name) => name.startsWith(folder)))];
  }

  return Object.assign(fetched, {
    namesIn,
    isIndexed: () => indexed,
    holds(name: string) {
      const file = locate(name);
      if (!file) return isWhole();
      // The stream file system that came with a host's own engine may not know. Its reads wait, then.
      return StreamFS.holds?.(file.path, file.entry.pos, file.entry.csize) ?? true;
    },
    async warm(name: string, isDue?: boolean) {
      const file = locate(name);
      if (file) await StreamFS.warm(file.path, file.entry.pos, file.entry.csize, isDue);
    },
    byRange,
  });
}
