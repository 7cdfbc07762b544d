/** The fetchers that load files of the archives ahead of their first read. */
import type { AreaPrefetch } from "../../../files/area-prefetch.ts";
import type { FileFetcher } from "../../../files/file-fetcher.ts";
import { type Lazy, lazy } from "../lazy.ts";

export interface FilesState {
  readonly fetcher: Lazy<FileFetcher>;
  readonly filmFetcher: Lazy<FileFetcher>;
  readonly areaPrefetch: Lazy<AreaPrefetch>;
  /** The files that screens have asked for, and those of them that have come. */
  readonly arrivals: Map<string, Promise<void>>;
  readonly here: Set<string>;
  /** The level of its last tick, and the game frames drawn since. */
  prefetchLevel: number;
  drawsSincePrefetch: number;
}

export const createFilesState = (): FilesState => ({
  fetcher: lazy(),
  filmFetcher: lazy(),
  areaPrefetch: lazy(),
  arrivals: new Map(),
  here: new Set(),
  prefetchLevel: -1,
  drawsSincePrefetch: 0,
});
