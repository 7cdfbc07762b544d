/**
 * Prefetches into the stream cache while the engine is still downloading: what the engine reads at its start, where it
 * would block on each range, one round trip at a time, and then the films that a visitor sees first.
 */
import { type ArchiveMount, enginePath } from "../files/archive-roles.ts";
import { BOOT_MOVIES } from "../files/boot-movies.ts";
import { fetchMpqIndex, type MpqIndex } from "../files/file-fetcher.ts";
import { tablePath } from "../lib/tables.ts";
import { BOOT_ARCHIVE, hostUrl } from "./archives.ts";

/** A few seconds of most films. The rest follows while they play. */
const FILM_START_BYTES = 1024 * 1024;
/** An engine may judge the archives by their levels. */
const READ_AT_MOUNT = ["(listfile)", "(attributes)", tablePath("Levels")];

/** An archive and where its files lie. */
interface OpenedArchive {
  readonly path: string;
  readonly find: MpqIndex["find"];
}

/**
 * Resolves once all that the engine reads at its start is cached, or something went wrong on the way: the engine then
 * reads for itself what it needs. The films follow.
 */
export async function prefetchTables(
  bootArchive: { readonly url: string; readonly size: number },
  archives: readonly ArchiveMount[],
): Promise<void> {
  try {
    StreamFS.register(BOOT_ARCHIVE, bootArchive.url, bootArchive.size);
    const [opened] = await Promise.all([
      Promise.all(archives.map(openArchive)),
      StreamFS.fetched(BOOT_ARCHIVE, 0, bootArchive.size),
    ]);
    void fetchFilms(opened.filter((archive) => archive !== null));
  } catch (error) {
    console.warn("prefetch:", error);
  }
}

/** Fetches all that mounting the archive reads; null for a file that is no plain archive. */
async function openArchive(archive: ArchiveMount): Promise<OpenedArchive | null> {
  const path = enginePath(archive);
  if (archive.blob) StreamFS.registerBlob(path, archive.blob, archive.size);
  else StreamFS.register(path, hostUrl(archive), archive.size);

  const index = await fetchMpqIndex(path);
  if (index === null) return null;
  const { find } = index;
  await Promise.all(READ_AT_MOUNT.map((name) => fetchFile({ path, find }, name)));
  return { path, find };
}

/** Fetches the beginning of the first film, and then in the background those of the others. */
async function fetchFilms(archives: readonly OpenedArchive[]): Promise<void> {
  for (const [i, film] of BOOT_MOVIES.entries()) {
    const holder = archives.find(({ find }) => find(film.path));
    const entry = holder?.find(film.path);
    if (!holder || !entry) continue;
    const start = [holder.path, entry.pos, Math.min(entry.csize, FILM_START_BYTES)] as const;
    // A film that doesn't come is reported when it is opened.
    if (i === 0) await StreamFS.fetched(...start).catch(() => {});
    else await StreamFS.warm(...start);
  }
}

async function fetchFile({ path, find }: OpenedArchive, name: string): Promise<void> {
  const entry = find(name);
  if (entry) await StreamFS.fetched(path, entry.pos, entry.csize);
}
