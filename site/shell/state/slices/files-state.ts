/** The fetchers that load files of the archives ahead of their first read. */
import type { AreaPrefetch } from "../../../files/area-prefetch.ts";
import type { FileFetcher } from "../../../files/file-fetcher.ts";
import { createLatest } from "../../../lib/latest.ts";
import { lazy } from "../lazy.ts";

export const createFilesState = () => ({
  fetcher: lazy<FileFetcher>(),
  filmFetcher: lazy<FileFetcher>(),
  areaPrefetch: lazy<AreaPrefetch>(),
  /** The files that screens have asked for, and those that have come, each with the bytes that had come by then. */
  arrivals: new Map<string, Promise<void>>(),
  here: new Map<string, number>(),
  /** Those that a panel has been drawn from. */
  drawn: new Set<string>(),
  /** Settles with what a screen has last waited for. */
  awaited: null as Promise<unknown> | null,
  /** Settles once the song that was asked for last has come. */
  song: null as Promise<unknown> | null,
  latestSong: createLatest(),
  /** Settles once the last of the game's sounds that were asked for has come. */
  lastSound: Promise.resolve(),
  /** The level of its last tick, and the game frames drawn since. */
  prefetchLevel: -1,
  drawsSincePrefetch: 0,
});

export type FilesState = ReturnType<typeof createFilesState>;
