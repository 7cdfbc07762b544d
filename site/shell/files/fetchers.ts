/** Waits for files of the game before they are read: a read from the network would hold up the page. */
import { FILM_ARCHIVES } from "../../files/archive-roles.ts";
import { createFileFetcher, type FileFetcher } from "../../files/file-fetcher.ts";
import { FAILURE_MS, getOrCreate } from "../../lib/memo.ts";
import { TABLE_FOLDER } from "../../lib/tables.ts";
import { ensure } from "../state/lazy.ts";
import { engineIsReady, type Shell } from "../state/shell.ts";

/** Resolves once the first of these files that the archives hold can be read without waiting for the network. */
export const whenFetched = (shell: Shell) => (paths: readonly string[]) =>
  engineIsReady(shell) ? fileFetcher(shell)?.(paths) : undefined;

/** A file that is out of reach counts as come for a moment, in which its read says why, and is then fetched anew. */
const bring = (shell: Shell, path: string): Promise<void> =>
  getOrCreate(shell.files.arrivals, path, async () => {
    const { arrivals, here } = shell.files;
    const hasCome = await whenFetched(shell)([path]);
    here.add(path);
    if (hasCome !== false) return;
    setTimeout(() => {
      arrivals.delete(path);
      here.delete(path);
    }, FAILURE_MS);
  });

export const bringAll = (shell: Shell, paths: readonly string[]): Promise<unknown> =>
  Promise.all(paths.map((path) => bring(shell, path)));

/** One file after the other, which leaves the line to what is needed sooner. */
export async function bringInTurn(shell: Shell, paths: readonly string[]): Promise<void> {
  for (const path of paths) await bring(shell, path);
}

/** The engine reads tables that only it knows. */
export const tableFiles = async (shell: Shell): Promise<readonly string[]> =>
  (await fileFetcher(shell)?.namesIn(TABLE_FOLDER)) ?? [];

export const bringTables = (shell: Shell): Promise<void> =>
  getOrCreate(shell.files.arrivals, TABLE_FOLDER, async () => void (await bringAll(shell, await tableFiles(shell))));

/** Whether all of these files have come; what hasn't is fetched. A script's screens are built at once. */
export function haveCome(shell: Shell, paths: readonly string[]): boolean {
  if (shell.page.automated || paths.every((path) => shell.files.here.has(path))) return true;
  void bringAll(shell, paths);
  return false;
}

export const fileFetcher = (shell: Shell): FileFetcher | null => ensure(shell.files.fetcher, createFileFetcher);

export const filmFetcher = (shell: Shell): FileFetcher | null =>
  ensure(shell.files.filmFetcher, () => createFileFetcher(FILM_ARCHIVES));
