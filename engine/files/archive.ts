/** Reads files from one game archive, given a synchronous reader of its bytes. */
import { openMpq, type ReadAt } from "../../site/files/mpq-index.ts";
import { openMpqFile, type ReadRange } from "../../site/files/mpq-read.ts";

/** Whether these bytes can be read without waiting for them. If not, they are fetched. */
export type HasCome = (pos: number, len: number) => boolean;

export interface ArchiveFile {
  readonly size: number;
  readonly read: ReadRange;
}

export interface Archive {
  /** Returns undefined when the archive lacks the file. Throws when the file is damaged. */
  open(name: string): ArchiveFile | undefined;
  /** The whole file, on the same terms. */
  read(name: string): Uint8Array | undefined;
  /** Whether the file can be read without waiting for it; null when the archive lacks it. */
  hasCome(name: string): boolean | null;
}

/** Returns undefined when the bytes are not an archive. */
export function openArchive(readAt: ReadAt, hasCome: HasCome = () => true): Archive | undefined {
  const archive = openMpq(readAt);
  if (!archive) return undefined;
  const { find, sectorShift } = archive;

  function open(name: string): ArchiveFile | undefined {
    const entry = find(name);
    if (!entry) return undefined;
    const readStored: ReadAt = (pos, len) => readAt(entry.pos + pos, len);
    return { size: entry.size, read: openMpqFile(readStored, sectorShift, entry, name) };
  }

  return {
    open,
    read: (name) => open(name)?.read(0, Infinity),
    hasCome(name) {
      const entry = find(name);
      return entry && hasCome(entry.pos, entry.csize);
    },
  };
}
