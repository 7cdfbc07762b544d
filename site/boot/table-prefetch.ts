/**
 * Prefetches what the engine reads first into the stream cache while the engine is still downloading. Otherwise it
 * would block on each of these ranges, one round trip at a time.
 */
import { FRONTEND } from "../drawing/frontend-files.ts";
import type { ArchiveMount } from "../files/archive-roles.ts";
import { fetchMpqIndex } from "../files/file-fetcher.ts";
import { BOOT_ARCHIVE, enginePath, hostUrl } from "./engine-start.ts";

const READ_AT_MOUNT = ["(listfile)", "(attributes)"];
const TITLE_ART: readonly string[] = [...Object.values(FRONTEND).flat(), "data\\global\\palette\\Sky\\pal.pl2"];

/**
 * Resolves once the boot archive and the title's art are cached, or something went wrong on the way:
 * the engine then reads for itself what it needs.
 */
export async function prefetchTables(
  bootArchive: { readonly url: string; readonly size: number },
  archives: readonly ArchiveMount[],
): Promise<void> {
  try {
    StreamFS.register(BOOT_ARCHIVE, bootArchive.url, bootArchive.size);
    await Promise.all([StreamFS.fetched(BOOT_ARCHIVE, 0, bootArchive.size), prefetchArchives(archives)]);
  } catch (error) {
    console.warn("prefetch:", error);
  }
}

async function prefetchArchives(archives: readonly ArchiveMount[]): Promise<void> {
  const opened = (await Promise.all(archives.map(openArchive))).filter((archive) => archive !== null);
  StreamFS.warmRecorded();
  await Promise.all(
    TITLE_ART.map((name) => {
      for (const { path, find } of opened) {
        const place = find(name);
        if (place) return StreamFS.fetched(path, place.pos, place.size);
      }
      return undefined;
    }),
  );
}

/** Fetches all that mounting the archive reads; null for a file that is no plain archive. */
async function openArchive(archive: ArchiveMount) {
  const path = enginePath(archive);
  if (archive.blob) StreamFS.registerBlob(path, archive.blob, archive.size);
  else StreamFS.register(path, hostUrl(archive), archive.size);

  const find = await fetchMpqIndex(path);
  if (find === null) return null;
  await Promise.all(
    READ_AT_MOUNT.map((name) => {
      const place = find(name);
      return place && StreamFS.fetched(path, place.pos, place.size);
    }),
  );
  return { path, find };
}
