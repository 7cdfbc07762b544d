/** One game archive, read file by file through whatever can read a range of its bytes at once. */
import { openMpq, type ReadAt } from "../../site/files/mpq-index.ts";
import { mpqStoredSize, unpackMpqFile } from "../../site/files/mpq-read.ts";

export interface Archive {
  /** The file's content; undefined when the archive lacks it. Throws what is wrong with a damaged one. */
  read(name: string): Uint8Array | undefined;
}

/** Undefined when these bytes are no archive. */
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
