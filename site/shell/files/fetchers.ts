/** Waits for files of the game before they are read: a read from the network would hold up the page. */
import { FILM_ARCHIVES } from "../../files/archive-roles.ts";
import { createFileFetcher, type FileFetcher } from "../../files/file-fetcher.ts";
import { ensure } from "../state/lazy.ts";
import { engineIsReady, type Shell } from "../state/shell.ts";

/** Resolves once the first of these files that the archives hold can be read without waiting for the network. */
export const whenFetched = (shell: Shell) => (paths: readonly string[]) =>
  engineIsReady(shell) ? fileFetcher(shell)?.(paths) : undefined;

export const fileFetcher = (shell: Shell): FileFetcher | null => ensure(shell.files.fetcher, createFileFetcher);

export const filmFetcher = (shell: Shell): FileFetcher | null =>
  ensure(shell.files.filmFetcher, () => createFileFetcher(FILM_ARCHIVES));
