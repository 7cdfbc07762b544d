/**
 * Where a file lies inside an MPQ archive. An archive keeps no names, only hashes of them, in two
 * encrypted tables; this module has the hash, the cipher and the lookup that all archive code shares.
 */
import { record, u16, u32, viewOf } from "../lib/record.ts";

export const MPQ_MAGIC = 0x1a51504d;

/** The first 32 bytes of an archive; all offsets count from its first byte. */
export const MPQ_HEADER = record(32, {
  magic: u32(0),
  headerSize: u32(4),
  archiveSize: u32(8),
  version: u16(12),
  /** A sector holds 512 << shift bytes. */
  sectorShift: u16(14),
  hashOffset: u32(16),
  blockOffset: u32(20),
  hashCount: u32(24),
  blockCount: u32(28),
});

/** One file as the block table describes it. */
export interface MpqEntry {
  /** Offset from the archive's first byte. */
  readonly pos: number;
  /** The bytes that it takes up in the archive. */
  readonly csize: number;
  /** The bytes that it holds. */
  readonly size: number;
  readonly flags: number;
}

export const FILE_EXISTS = 0x80000000;
export const HASH_ENTRY_FREE = 0xffffffff;
/** One entry of either table. */
export const ENTRY_WORDS = 4;
export const ENTRY_BYTES = ENTRY_WORDS * 4;

/** No game archive comes near this; a header that says more is damaged, and its tables are never asked for. */
const MAX_TABLE_ENTRIES = 1 << 20;

/** Rows 0 to 3 serve the name hash of that type, row 4 the cipher. */
const CRYPT = (() => {
  const table = new Uint32Array(5 * 256);
  let seed = 0x00100001;
  const next = () => {
    seed = (seed * 125 + 3) % 0x2aaaab;
    return seed & 0xffff;
  };
  for (let column = 0; column < 256; column++) {
    for (let row = 0; row < 5; row++) table[row * 256 + column] = (next() << 16) | next();
  }
  return table;
})();

const CIPHER_ROW = 4 * 256;

const SLASH = 47;
const BACKSLASH = 92;

/** Types 0 to 3: the slot in the hash table, the two name checks, a cipher key. */
export function hashString(name: string, type: number): number {
  let s1 = 0x7fed7fed;
  let s2 = 0xeeeeeeee | 0;
  for (let i = 0; i < name.length; i++) {
    let code = name.charCodeAt(i) & 0xff;
    if (code === SLASH) code = BACKSLASH;
    else if (code >= 97 && code <= 122) code -= 32;
    s1 = (CRYPT[type * 256 + code] as number) ^ (s1 + s2);
    s2 = (code + s1 + s2 + (s2 << 5) + 3) | 0;
  }
  return s1 >>> 0;
}

export const HASH_TABLE_KEY = hashString("(hash table)", 3);
export const BLOCK_TABLE_KEY = hashString("(block table)", 3);

const nextKey = (key: number): number => ((~key << 21) + 0x11111111) | (key >>> 11);

/** Works in place. Either way, how a word is changed depends on the plain words before it. */
function cipher(words: Uint32Array, key: number, encrypts: boolean): void {
  let s1 = key | 0;
  let s2 = 0xeeeeeeee | 0;
  for (let i = 0; i < words.length; i++) {
    s2 = (s2 + (CRYPT[CIPHER_ROW + (s1 & 0xff)] as number)) | 0;
    const given = words[i] as number;
    const result = given ^ (s1 + s2);
    words[i] = result;
    s1 = nextKey(s1);
    s2 = ((encrypts ? given : result) + s2 + (s2 << 5) + 3) | 0;
  }
}

export const decrypt = (words: Uint32Array, key: number): void => cipher(words, key, false);
export const encrypt = (words: Uint32Array, key: number): void => cipher(words, key, true);

type TablePlace = readonly [offset: number, count: number];

/** Where the hash table and the block table lie, or null when these bytes begin no archive, or a damaged one. */
export function mpqTables(header: Uint8Array): readonly [hash: TablePlace, block: TablePlace] | null {
  if (header.length < MPQ_HEADER.size) return null;
  const { magic, hashOffset, hashCount, blockOffset, blockCount } = MPQ_HEADER.read(viewOf(header));
  if (magic !== MPQ_MAGIC || Math.max(hashCount, blockCount) > MAX_TABLE_ENTRIES) return null;
  return [
    [hashOffset, hashCount],
    [blockOffset, blockCount],
  ];
}

/** Returns bytes of an archive at once, and may block for them. */
export type ReadAt = (pos: number, len: number) => Uint8Array;

/** Bytes that are missing at the table's end count as 0. */
function readTable(readAt: ReadAt, [offset, count]: TablePlace, key: number): Uint32Array {
  const bytes = new Uint8Array(count * ENTRY_BYTES);
  bytes.set(readAt(offset, bytes.length));
  const words = new Uint32Array(bytes.buffer);
  decrypt(words, key);
  return words;
}

/** Reads header and tables, and nothing after that; null for what is no archive. */
export function openMpq(readAt: ReadAt) {
  const header = readAt(0, MPQ_HEADER.size);
  const tables = mpqTables(header);
  if (tables === null) return null;
  const hashes = readTable(readAt, tables[0], HASH_TABLE_KEY);
  const blocks = readTable(readAt, tables[1], BLOCK_TABLE_KEY);
  return { find: mpqLookup(hashes, blocks), sectorShift: MPQ_HEADER.read(viewOf(header)).sectorShift };
}

/** Returns a function that looks a file up in the two decrypted tables. */
export function mpqLookup(hashes: Uint32Array, blocks: Uint32Array) {
  const hashCount = hashes.length / ENTRY_WORDS;
  const blockCount = blocks.length / ENTRY_WORDS;
  const mask = hashCount - 1;
  return (name: string): MpqEntry | null => {
    const checkA = hashString(name, 1);
    const checkB = hashString(name, 2);
    let slot = hashString(name, 0) & mask;
    for (let visited = 0; visited < hashCount; visited++, slot = (slot + 1) & mask) {
      const at = slot * ENTRY_WORDS;
      const index = hashes[at + 3] as number;
      if (index === HASH_ENTRY_FREE) return null;
      if (index >= blockCount || hashes[at] !== checkA || hashes[at + 1] !== checkB) continue;
      const [pos = 0, csize = 0, size = 0, flags = 0] = blocks.subarray(index * ENTRY_WORDS);
      if ((flags & FILE_EXISTS) !== 0) return { pos, csize, size, flags };
    }
    return null;
  };
}

/** Finds only the byte range of a file. The page doesn't use it. */
export function openMpqIndex(readAt: ReadAt) {
  const archive = openMpq(readAt);
  if (archive === null) return null;
  return (name: string): { readonly pos: number; readonly size: number } | null => {
    const entry = archive.find(name);
    return entry && { pos: entry.pos, size: entry.csize };
  };
}
