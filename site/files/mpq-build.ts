/** Writes an MPQ archive: files back to back, and the two tables after them. */
import {
  BLOCK_TABLE_KEY,
  ENTRY_WORDS,
  encrypt,
  FILE_EXISTS,
  HASH_ENTRY_FREE,
  HASH_TABLE_KEY,
  hashString,
  MPQ_HEADER,
  MPQ_MAGIC,
  type MpqEntry,
} from "./mpq-index.ts";

export interface MpqFile {
  /** The path inside the archive, with backslashes. */
  readonly name: string;
  /** The bytes as they will lie in the archive. */
  readonly data: Uint8Array;
  /** For data that is packed or encrypted: how, and the size of what comes out. */
  readonly form?: Pick<MpqEntry, "flags" | "size">;
}

/** 4096-byte sectors. */
export const SECTOR_SHIFT = 3;

function hashTableSize(files: number): number {
  let size = 16;
  while (size < files * 2) size *= 2;
  return size;
}

export function buildMpq(files: readonly MpqFile[]): Uint8Array {
  const hashCount = hashTableSize(files.length);
  const hashes = new Uint32Array(hashCount * ENTRY_WORDS).fill(HASH_ENTRY_FREE);
  const blocks = new Uint32Array(files.length * ENTRY_WORDS);
  // Files that share their bytes share their place.
  const places = new Map<Uint8Array, number>();
  let hashOffset = MPQ_HEADER.size;
  for (const { data } of files) {
    if (places.has(data)) continue;
    places.set(data, hashOffset);
    hashOffset += data.length;
  }
  const blockOffset = hashOffset + hashes.byteLength;
  const archive = new Uint8Array(blockOffset + blocks.byteLength);

  for (const [data, place] of places) archive.set(data, place);
  files.forEach(({ name, data, form = { flags: 0, size: data.length } }, index) => {
    blocks.set([places.get(data)!, data.length, form.size, FILE_EXISTS | form.flags], index * ENTRY_WORDS);

    let slot = hashString(name, 0) & (hashCount - 1);
    while (hashes[slot * ENTRY_WORDS + 3] !== HASH_ENTRY_FREE) slot = (slot + 1) & (hashCount - 1);
    hashes.set([hashString(name, 1), hashString(name, 2), 0, index], slot * ENTRY_WORDS);
  });

  encrypt(hashes, HASH_TABLE_KEY);
  encrypt(blocks, BLOCK_TABLE_KEY);
  archive.set(new Uint8Array(hashes.buffer), hashOffset);
  archive.set(new Uint8Array(blocks.buffer), blockOffset);
  const header = MPQ_HEADER.bytes({
    magic: MPQ_MAGIC,
    headerSize: MPQ_HEADER.size,
    archiveSize: archive.length,
    version: 0,
    sectorShift: SECTOR_SHIFT,
    hashOffset,
    blockOffset,
    hashCount,
    blockCount: files.length,
  });
  archive.set(header);
  return archive;
}
