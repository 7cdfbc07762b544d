/**
 * Prefetches whole game files into the stream cache. An engine read blocks the page until the network responds, so code
 * that reads much awaits this first.
 */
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
  let indexes: readonly { readonly path: string; readonly find: MpqFind | null }[] | null = null;
  const indexing = Promise.all(
    archives.map(async (name) => {
      const path = `/retail/${name}.mpq`;
      return { path, find: await fetchMpqIndex(path).catch(() => null) };
    }),
  ).then((opened) => {
    indexes = opened;
  });

  function locate(name: string) {
    for (const { path, find } of indexes ?? []) {
      const place = find?.(name);
      if (place) return { path, pos: place.pos, size: place.size };
    }
    return null;
  }

  async function fetched(names: readonly string[]): Promise<void> {
    await indexing;
    for (const name of names) {
      const file = locate(name);
      if (file) return StreamFS.fetched(file.path, file.pos, file.size).catch(() => {});
    }
  }

  return Object.assign(fetched, {
    isIndexed: () => indexes !== null,
    warm(name: string) {
      const file = locate(name);
      if (file) StreamFS.warm(file.path, file.pos, file.size);
    },
  });
}
