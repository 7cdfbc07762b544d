/** Waits for files of the game before they are read: a read from the network would hold up the page. */
import { FILM_ARCHIVES } from "../../files/archive-roles.ts";
import { createFileFetcher, type FileFetcher } from "../../files/file-fetcher.ts";
import { getOrCreate } from "../../lib/memo.ts";
import { ensure } from "../state/lazy.ts";
import { engineIsReady, type Shell } from "../state/shell.ts";

/** Resolves once the first of these files that the archives hold can be read without waiting for the network. */
export const whenFetched = (shell: Shell) => (paths: readonly string[]) =>
  engineIsReady(shell) ? fileFetcher(shell)?.(paths) : undefined;

const bring = (shell: Shell, path: string): Promise<void> =>
  getOrCreate(shell.files.arrivals, path, async () => {
    await whenFetched(shell)([path]);
    shell.files.here.add(path);
  });

export const bringAll = (shell: Shell, paths: readonly string[]): Promise<unknown> =>
  Promise.all(paths.map((path) => bring(shell, path)));

/** One file after the other, which leaves the line to what is needed sooner. */
export async function bringInTurn(shell: Shell, paths: readonly string[]): Promise<void> {
  for (const path of paths) await bring(shell, path);
}

/** Whether all of these files have come; what hasn't is fetched. A script's screens are built at once. */
export function haveCome(shell: Shell, paths: readonly string[]): boolean {
  if (shell.page.automated || paths.every((path) => shell.files.here.has(path))) return true;
  void bringAll(shell, paths);
  return false;
}

export const fileFetcher = (shell: Shell): FileFetcher | null => ensure(shell.files.fetcher, createFileFetcher);

export const filmFetcher = (shell: Shell): FileFetcher | null =>
  ensure(shell.files.filmFetcher, () => createFileFetcher(FILM_ARCHIVES));
