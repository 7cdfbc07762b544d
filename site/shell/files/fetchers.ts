/** Waits for files of the game before they are read: a read from the network would hold up the page. */
import { isDeadPlayerMode } from "../../engine/values.ts";
import { FILM_ARCHIVES } from "../../files/archive-roles.ts";
import { createFileFetcher, type FileFetcher } from "../../files/file-fetcher.ts";
import { withoutWaiting } from "../../files/mpq-assets.ts";
import { getOrCreate, noteArrival, noteUnreachableFile } from "../../lib/memo.ts";
import { onceHere } from "../../lib/read-asset.ts";
import { TABLE_FOLDER } from "../../lib/tables.ts";
import { ensure } from "../state/lazy.ts";
import { engineIsReady, type Shell } from "../state/shell.ts";

/** The pause between two requests for a file that is out of reach. Each fails at once until the host is back. */
const RETRY_MS = 1000;

/** Archive names ignore case. */
const keyOf = (path: string): string => path.toLowerCase();

/** Whether the file can be read without waiting. */
const isHere = (shell: Shell, path: string): boolean => fileFetcher(shell)?.holds(path) === true;

/** Resolves once the first of these files that the archives hold can be read without waiting for the network. */
export const whenFetched = (shell: Shell) => async (paths: readonly string[]) => fileFetcher(shell)?.(paths);

/** Fetches a file. Resolves once it has come, however long the host doesn't answer. */
async function bring(shell: Shell, path: string): Promise<void> {
  if (isHere(shell, path)) return;
  const { arrivals } = shell.files;
  await getOrCreate(arrivals, keyOf(path), async () => {
    await untilFetched(shell, () => whenFetched(shell)([path]));
    arrivals.delete(keyOf(path));
  });
}

/** Repeats a request that resolves with false while a file is out of reach. */
export async function untilFetched(
  { files }: Shell,
  request: () => Promise<boolean | undefined>,
  isWanted = () => true,
): Promise<void> {
  files.waiting++;
  try {
    while ((await request()) === false && isWanted()) await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
  } finally {
    files.waiting--;
  }
}

export const bringAll = (shell: Shell, paths: readonly string[]): Promise<unknown> =>
  Promise.all(paths.map((path) => bring(shell, path)));

/** Fetches one file after the other, so that what is needed sooner needn't wait. */
export async function bringInTurn(shell: Shell, paths: readonly string[]): Promise<void> {
  for (const path of paths) {
    await untilNobodyWaits(shell);
    await shell.files.song;
    await bring(shell, path);
  }
}

/** The paths of all tables: only the engine knows which of them it reads. */
export async function tableFiles(shell: Shell): Promise<readonly string[]> {
  let names: readonly string[] | null | undefined;
  await untilFetched(shell, async () => {
    names = await fileFetcher(shell)?.namesIn(TABLE_FOLDER);
    return names !== null;
  });
  return names ?? [];
}

export async function bringTables(shell: Shell): Promise<void> {
  shell.files.tables = await tableFiles(shell);
  await bringAll(shell, shell.files.tables);
}

/** Whether all of these files have come; what hasn't is fetched. A script's screens are built at once. */
export function haveCome(shell: Shell, paths: readonly string[]): boolean {
  if (shell.page.automated || paths.every((path) => isHere(shell, path))) return true;
  shell.files.awaited = bringAll(shell, paths);
  return false;
}

/** Whether a panel can be drawn: its files have come, or were drawn before and are still decoded. */
export function mayDraw(shell: Shell, paths: readonly string[]): boolean {
  const { drawn } = shell.files;
  const isReady = haveCome(
    shell,
    paths.filter((path) => !drawn.has(path)),
  );
  if (isReady) for (const path of paths) drawn.add(path);
  return isReady;
}

/** Resolves when no screen or game waits for files. Songs, paintings and what is read ahead come only then. */
export async function untilNobodyWaits({ files, game }: Shell): Promise<void> {
  const awaited = () => (game.stage === "entering" ? game.entry : files.awaited);
  for (let last: unknown = null; last !== awaited(); await last) last = awaited();
}

/**
 * Fetches a song in the background, as the next screen or level may be asked for at any moment, but before what is read
 * ahead. A song that another has replaced isn't fetched any more.
 */
export const whenSongFetched = (shell: Shell) => (paths: readonly string[]) => {
  const { files } = shell;
  const signal = files.latestSong.begin();
  const song = untilNobodyWaits(shell).then(async () => {
    signal.throwIfAborted();
    for (const path of paths) await fileFetcher(shell)?.warm(path, true);
    return whenFetched(shell)(paths);
  });
  files.song = song.catch(() => {});
  return song;
};

/**
 * Fetches a game's sounds one after the other, so that pictures and levels needn't queue behind them. A sound that is
 * out of reach queues again, as a fire or the rain asks for its sound only once.
 */
export const whenFetchedInTurn = (shell: Shell) => (paths: readonly string[]) =>
  untilFetched(shell, () => {
    const { files } = shell;
    files.lastSound = files.lastSound.then(async () => {
      await untilNobodyWaits(shell);
      return whenFetched(shell)(paths);
    });
    return files.lastSound;
  });

/** Most files come sooner than this. Until then the page shows no notice, and no game stands still. */
export const BRIEF_MS = 500;
/** The same for a figure: on a slow connection, the files of each new movement take a second. */
const FIGURE_MS = 2000;

/**
 * How long a game goes on without the file. It stops only for the ground, players, monsters and missiles, as the player
 * must see what can kill his hero.
 */
function patienceWithout(path: string): number {
  if (/\.dt1$|\\palette\\/i.test(path)) return BRIEF_MS;
  return /\\(chars|monsters|missiles)\\/i.test(path) ? FIGURE_MS : Number.POSITIVE_INFINITY;
}

/** Whether a frame may read the file. If not, the file is fetched, and what lacks it is built again then. */
export function mayReadInFrame(shell: Shell, path: string): boolean {
  if (shell.page.automated || isHere(shell, path)) return true;
  void unseenUntil(shell, path, bring(shell, path), patienceWithout(path)).then(noteArrival);
  return false;
}

/** Notes what is missing from the game's picture until it has come, and when the game can't go on without it. */
export async function unseenUntil(
  { joined, page }: Shell,
  what: string,
  arrival: Promise<unknown>,
  patience = BRIEF_MS,
): Promise<void> {
  const { unseen } = joined;
  if (!unseen.has(what)) unseen.set(what, page.now() + patience);
  await arrival;
  unseen.delete(what);
}

/** Whether the player has waited too long to see what can kill his hero. A fallen hero has nothing to fear. */
export const isBlind = ({ game, joined, page }: Shell): boolean =>
  !isDeadPlayerMode(game.snapshot.mode) && Math.min(...joined.unseen.values()) < page.now();

/** Runs work without waiting for files: a read of a file that hasn't come fails at once, and has it fetched. */
export const onlyFromCache = <T>(shell: Shell, work: () => T): T =>
  withoutWaiting((path) => mayReadInFrame(shell, path), work);

/** Does a part of a frame's work outside of it, without waiting for a file either. */
export const aheadOfFrame = <T>(shell: Shell, work: () => T): T | undefined =>
  onlyFromCache(shell, () => onceHere(work));

/** The same as `mayReadInFrame`, for a call in which the engine reads its tables. */
export function mayReadTablesInFrame(shell: Shell): boolean {
  if (shell.page.automated || shell.files.tables?.every((path) => isHere(shell, path))) return true;
  noteUnreachableFile();
  void bringTables(shell).then(noteArrival);
  return false;
}

/** Null until the engine is ready. */
export const fileFetcher = (shell: Shell): FileFetcher | null =>
  engineIsReady(shell) ? ensure(shell.files.fetcher, createFileFetcher) : null;

export const filmFetcher = (shell: Shell): FileFetcher | null =>
  ensure(shell.files.filmFetcher, () => createFileFetcher(FILM_ARCHIVES));
