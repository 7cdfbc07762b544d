/**
 * Prefetches whole game files into the stream cache. An engine read blocks the page until the network responds, so code
 * that reads much awaits this first.
 */
import { isTimeFor, retryTime } from "../lib/memo.ts";
import { ENTRY_BYTES, MPQ_HEADER, mpqTables, openMpqIndex } from "./mpq-index.ts";

/** Where files are looked up, in this order. */
const ARCHIVES = ["patch_q9", "q9exp", "q9data", "q9char", "q9xmusic", "q9music", "q9sfx", "q9speech"];
/** Large, and of use to films alone. */
export const FILM_ARCHIVES = ["q9xvideo", "q9video"];

export type MpqFind = NonNullable<ReturnType<typeof openMpqIndex>>;

/** An archive's index, with its tables prefetched; null if it is not a plain archive. */
export async function fetchMpqIndex(path: string): Promise<MpqFind | null> {
  await StreamFS.fetched(path, 0, MPQ_HEADER.size);
  const tables = mpqTables(StreamFS.readAt(path, 0, MPQ_HEADER.size));
  if (tables === null) return null;
  await Promise.all(tables.map(([pos, count]) => StreamFS.fetched(path, pos, count * ENTRY_BYTES)));
  return openMpqIndex((pos, len) => StreamFS.readAt(path, pos, len));
}

export interface FileFetcher {
  /**
   * Resolves once the first of these files that an archive holds is cached. Never rejects: the read that follows
   * reports any error.
   */
  (names: readonly string[]): Promise<void>;
  /** Whether the archives' indexes have arrived. */
  isIndexed(): boolean;
  /** Fetches a file in the background. Does nothing before `isIndexed`, or when no archive holds it. */
  warm(name: string): void;
}

/** Create it once the archives are mounted. */
export function createFileFetcher(archives: readonly string[] = ARCHIVES): FileFetcher {
  const paths = archives.map((name) => `/retail/${name}.mpq`);
  const indexes = new Map<string, MpqFind | null>();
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

  function locate(name: string) {
    if (!indexed) return null;
    for (const path of paths) {
      const place = indexes.get(path)?.(name);
      if (place) return { path, pos: place.pos, size: place.size };
    }
    return null;
  }

  async function fetched(names: readonly string[]): Promise<void> {
    if (isTimeFor(retryAt)) indexing = openIndexes();
    await indexing;
    for (const name of names) {
      const file = locate(name);
      if (file) return StreamFS.fetched(file.path, file.pos, file.size).catch(() => {});
    }
  }

  return Object.assign(fetched, {
    isIndexed: () => indexed,
    warm(name: string) {
      const file = locate(name);
      if (file) StreamFS.warm(file.path, file.pos, file.size);
    },
  });
}
