/** Reads files from one game archive, given a synchronous reader of its bytes. */
import { openMpq, type ReadAt } from "../../site/files/mpq-index.ts";
import { openMpqFile, type ReadRange } from "../../site/files/mpq-read.ts";

export interface ArchiveFile {
  readonly size: number;
  readonly read: ReadRange;
}

export interface Archive {
  /** Returns undefined when the archive lacks the file. Throws when the file is damaged. */
  open(name: string): ArchiveFile | undefined;
  /** The whole file, on the same terms. */
  read(name: string): Uint8Array | undefined;
}

/** Returns undefined when the bytes are not an archive. */
export function openArchive(readAt: ReadAt): Archive | undefined {
  const archive = openMpq(readAt);
  if (!archive) return undefined;
  const { find, sectorShift } = archive;

  function open(name: string): ArchiveFile | undefined {
    const entry = find(name);
    if (!entry) return undefined;
    const readStored: ReadAt = (pos, len) => readAt(entry.pos + pos, len);
    return { size: entry.size, read: openMpqFile(readStored, sectorShift, entry, name) };
  }

  return { open, read: (name) => open(name)?.read(0, Infinity) };
}
