/** Waits for files of the game before they are read: a read from the network would hold up the page. */
import { FILM_ARCHIVES } from "../../files/archive-roles.ts";
import { createFileFetcher, type FileFetcher } from "../../files/file-fetcher.ts";
import { withoutWaiting } from "../../files/mpq-assets.ts";
import { FAILURE_MS, getOrCreate, noteArrival, noteUnreachableFile } from "../../lib/memo.ts";
import { onceHere } from "../../lib/read-asset.ts";
import { TABLE_FOLDER } from "../../lib/tables.ts";
import { ensure } from "../state/lazy.ts";
import { engineIsReady, type Shell } from "../state/shell.ts";

/** The stream cache keeps what has come for at least as many bytes. */
const KEPT_BYTES = 64 * 1024 * 1024;

const receivedBytes = (): number => globalThis.StreamFS?.stats().received ?? 0;

/** Archive names ignore case. */
const keyOf = (path: string): string => path.toLowerCase();

const noteHere = ({ files }: Shell, path: string): void => void files.here.set(keyOf(path), receivedBytes());

function forget({ files }: Shell, path: string): void {
  files.here.delete(keyOf(path));
  files.arrivals.delete(keyOf(path));
}

function isHere(shell: Shell, path: string): boolean {
  const since = shell.files.here.get(keyOf(path));
  if (since === undefined) return false;
  const isKept = receivedBytes() - since < KEPT_BYTES;
  if (!isKept) forget(shell, path);
  return isKept;
}

/** Resolves once the first of these files that the archives hold can be read without waiting for the network. */
export const whenFetched = (shell: Shell) => async (paths: readonly string[]) => {
  const hasCome = engineIsReady(shell) ? await fileFetcher(shell)?.(paths) : undefined;
  // If no archive holds the first one, no read of it waits either.
  if (hasCome && paths[0]) noteHere(shell, paths[0]);
  return hasCome;
};

/** A file that is out of reach counts as come for a moment, in which its read says why, and is then fetched anew. */
async function bring(shell: Shell, path: string): Promise<void> {
  if (isHere(shell, path)) return;
  await getOrCreate(shell.files.arrivals, keyOf(path), async () => {
    const hasCome = await whenFetched(shell)([path]);
    noteHere(shell, path);
    if (hasCome === false) setTimeout(() => forget(shell, path), FAILURE_MS);
  });
}

export const bringAll = (shell: Shell, paths: readonly string[]): Promise<unknown> =>
  Promise.all(paths.map((path) => bring(shell, path)));

/** One file after the other, which leaves the line to what is needed sooner. */
export async function bringInTurn(shell: Shell, paths: readonly string[]): Promise<void> {
  for (const path of paths) {
    await untilNobodyWaits(shell);
    await shell.files.song;
    await bring(shell, path);
  }
}

/** The engine reads tables that only it knows. */
export const tableFiles = async (shell: Shell): Promise<readonly string[]> =>
  (await fileFetcher(shell)?.namesIn(TABLE_FOLDER)) ?? [];

export const bringTables = (shell: Shell): Promise<void> =>
  getOrCreate(shell.files.arrivals, TABLE_FOLDER, async () => {
    await bringAll(shell, await tableFiles(shell));
    noteHere(shell, TABLE_FOLDER);
  });

/** Whether all of these files have come; what hasn't is fetched. A script's screens are built at once. */
export function haveCome(shell: Shell, paths: readonly string[]): boolean {
  if (shell.page.automated || paths.every((path) => isHere(shell, path))) return true;
  shell.files.awaited = bringAll(shell, paths);
  return false;
}

/** The same for a panel that is about to be drawn. What was drawn stays decoded, so it isn't asked for again. */
export function mayDraw(shell: Shell, paths: readonly string[]): boolean {
  const { drawn } = shell.files;
  const isReady = haveCome(
    shell,
    paths.filter((path) => !drawn.has(path)),
  );
  if (isReady) for (const path of paths) drawn.add(path);
  return isReady;
}

/** For what comes ahead of its use, and for songs and paintings: on a slow line it would hold up a screen or a game. */
export async function untilNobodyWaits({ files, game }: Shell): Promise<void> {
  const awaited = () => (game.stage === "entering" ? game.entry : files.awaited);
  for (let last: unknown = null; last !== awaited(); await last) last = awaited();
}

/**
 * For songs. The next screen or level may be asked for at any moment, so they come in the background, but before what is
 * read ahead. A song that another has replaced isn't fetched any more.
 */
export const whenSongFetched = (shell: Shell) => (paths: readonly string[]) => {
  const { files } = shell;
  const signal = files.latestSong.begin();
  const song = untilNobodyWaits(shell).then(async () => {
    signal.throwIfAborted();
    if (engineIsReady(shell)) for (const path of paths) await fileFetcher(shell)?.warm(path, true);
    return whenFetched(shell)(paths);
  });
  files.song = song.catch(() => {});
  return song;
};

/** For a game's sounds: one after the other, so that pictures and levels needn't queue behind them. */
export const whenFetchedInTurn = (shell: Shell) => (paths: readonly string[]) => {
  const { files } = shell;
  files.lastSound = files.lastSound.then(async () => {
    await untilNobodyWaits(shell);
    await whenFetched(shell)(paths);
  });
  return files.lastSound;
};

/** Tiles and palettes: without them a hero would fight in the dark, so the game rather stands still. */
const isGround = (path: string): boolean => /\.dt1$|\\palette\\/i.test(path);

/** Whether a frame may read the file. What hasn't come is fetched, and whoever went without it then tries again. */
export function mayReadInFrame(shell: Shell, path: string): boolean {
  if (shell.page.automated || isGround(path) || isHere(shell, path)) return true;
  void bring(shell, path).then(noteArrival);
  return false;
}

/** Does a part of a frame's work outside of it, without waiting for a file either. */
export const aheadOfFrame = <T>(shell: Shell, work: () => T): T | undefined =>
  withoutWaiting(
    (path) => mayReadInFrame(shell, path),
    () => onceHere(work),
  );

/** The same as `mayReadInFrame`, for a call in which the engine reads its tables. */
export function mayReadTablesInFrame(shell: Shell): boolean {
  if (shell.page.automated || isHere(shell, TABLE_FOLDER)) return true;
  noteUnreachableFile();
  void bringTables(shell).then(noteArrival);
  return false;
}

export const fileFetcher = (shell: Shell): FileFetcher | null => ensure(shell.files.fetcher, createFileFetcher);

export const filmFetcher = (shell: Shell): FileFetcher | null =>
  ensure(shell.files.filmFetcher, () => createFileFetcher(FILM_ARCHIVES));
