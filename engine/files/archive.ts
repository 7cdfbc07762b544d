/** Reads files from one game archive, given a synchronous reader of its bytes. */
import { openMpq, type ReadAt } from "../../site/files/mpq-index.ts";
import { mpqStoredSize, unpackMpqFile } from "../../site/files/mpq-read.ts";

export interface Archive {
  /** Returns the file's content, or undefined when the archive lacks it. Throws when the file is damaged. */
  read(name: string): Uint8Array | undefined;
}

/** Returns undefined when the bytes are not an archive. */
export function openArchive(readAt: ReadAt): Archive | undefined {
  const archive = openMpq(readAt);
  if (!archive) return undefined;
  const { find, sectorShift } = archive;
  return {
    read(name) {
      const entry = find(name);
      return entry ? unpackMpqFile(readAt(entry.pos, mpqStoredSize(entry)), sectorShift, entry, name) : undefined;
    },
  };
}
