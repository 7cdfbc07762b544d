/** The fetchers that load files of the archives ahead of their first read. */
import type { AreaPrefetch } from "../../../files/area-prefetch.ts";
import type { FileFetcher } from "../../../files/file-fetcher.ts";
import { lazy } from "../lazy.ts";

export const createFilesState = () => ({
  fetcher: lazy<FileFetcher>(),
  filmFetcher: lazy<FileFetcher>(),
  areaPrefetch: lazy<AreaPrefetch>(),
  /** The files that screens have asked for, and those of them that have come. */
  arrivals: new Map<string, Promise<void>>(),
  here: new Set<string>(),
  /** The level of its last tick, and the game frames drawn since. */
  prefetchLevel: -1,
  drawsSincePrefetch: 0,
});

export type FilesState = ReturnType<typeof createFilesState>;
