/** One game archive, read file by file through whatever can read a range of its bytes at once. */
import { ENTRY_WORDS, MPQ_HEADER, MPQ_MAGIC, mpqLookup } from "../../site/files/mpq-index.ts";
import { mpqStoredSize, unpackMpqFile } from "../../site/files/mpq-read.ts";
import { viewOf } from "../../site/lib/record.ts";

export type ReadAt = (pos: number, len: number) => Uint8Array;

export interface Archive {
  /** The file's content; undefined when the archive lacks it. Throws what is wrong with a damaged one. */
  read(name: string): Uint8Array | undefined;
}

/** Undefined when these bytes are no archive. */
export function openArchive(readAt: ReadAt): Archive | undefined {
  const head = readAt(0, MPQ_HEADER.size);
  if (head.length < MPQ_HEADER.size) return undefined;
  const { magic, sectorShift, hashOffset, hashCount, blockOffset, blockCount } = MPQ_HEADER.read(viewOf(head));
  if (magic !== MPQ_MAGIC) return undefined;
  const find = mpqLookup({
    hash: readAt(hashOffset, hashCount * ENTRY_WORDS * 4),
    hashCount,
    block: readAt(blockOffset, blockCount * ENTRY_WORDS * 4),
    blockCount,
  });
  if (!find) return undefined;
  return {
    read(name) {
      const entry = find(name);
      return entry ? unpackMpqFile(readAt(entry.pos, mpqStoredSize(entry)), sectorShift, entry, name) : undefined;
    },
  };
}
