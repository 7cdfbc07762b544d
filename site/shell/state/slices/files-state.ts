/** The fetchers that load files of the archives ahead of their first read. */
import type { AreaPrefetch } from "../../../files/area-prefetch.ts";
import type { FileFetcher } from "../../../files/file-fetcher.ts";
import { createLatest } from "../../../lib/latest.ts";
import { lazy } from "../lazy.ts";

export const createFilesState = () => ({
  fetcher: lazy<FileFetcher>(),
  filmFetcher: lazy<FileFetcher>(),
  areaPrefetch: lazy<AreaPrefetch>(),
  /** The files that are on their way. */
  arrivals: new Map<string, Promise<void>>(),
  /** The engine's tables, once they are known. */
  tables: null as readonly string[] | null,
  /** How many requests are made again until their files come. */
  waiting: 0,
  /** Those that a panel has been drawn from. */
  drawn: new Set<string>(),
  /** Settles with what a screen has last waited for. */
  awaited: null as Promise<unknown> | null,
  /** Settles once the song that was asked for last has come. */
  song: null as Promise<unknown> | null,
  latestSong: createLatest(),
  /** Settles once the last of the game's sounds that were asked for has come, or with false when it is out of reach. */
  lastSound: Promise.resolve<boolean | undefined>(undefined),
  /** The level of its last tick, and the game frames drawn since. */
  prefetchLevel: -1,
  drawsSincePrefetch: 0,
});

export type FilesState = ReturnType<typeof createFilesState>;
