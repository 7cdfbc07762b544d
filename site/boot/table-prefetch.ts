/**
 * Prefetches into the stream cache while the engine is still downloading: what the engine reads at its start, where it
 * would block on each range, one round trip at a time, and then the films that a visitor sees first.
 */
import type { ArchiveMount } from "../files/archive-roles.ts";
import { BOOT_MOVIES } from "../files/boot-movies.ts";
import { fetchMpqIndex, type MpqFind } from "../files/file-fetcher.ts";
import { BOOT_ARCHIVE, enginePath, hostUrl } from "./engine-start.ts";

const READ_AT_MOUNT = ["(listfile)", "(attributes)"];

/** An archive and where its files lie. */
interface OpenedArchive {
  readonly path: string;
  readonly find: MpqFind;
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

  const find = await fetchMpqIndex(path);
  if (find === null) return null;
  await Promise.all(READ_AT_MOUNT.map((name) => fetchFile({ path, find }, name)));
  return { path, find };
}

async function fetchFilms(archives: readonly OpenedArchive[]): Promise<void> {
  for (const { path } of BOOT_MOVIES) {
    const holder = archives.find(({ find }) => find(path));
    // A film that doesn't come is reported when it is opened.
    if (holder) await fetchFile(holder, path).catch(() => {});
  }
}

async function fetchFile({ path, find }: OpenedArchive, name: string): Promise<void> {
  const place = find(name);
  if (place) await StreamFS.fetched(path, place.pos, place.size);
}
