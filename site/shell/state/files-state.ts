/** The fetchers that load files of the archives ahead of their first read. */
import type { FileFetcher } from "../../files/file-fetcher.ts";
import { type Lazy, lazy } from "./lazy.ts";

export interface FilesState {
  readonly fetcher: Lazy<FileFetcher>;
  readonly filmFetcher: Lazy<FileFetcher>;
}

export const createFilesState = (): FilesState => ({ fetcher: lazy(), filmFetcher: lazy() });
