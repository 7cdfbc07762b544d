/**
 * Reads files out of an MPQ archive: stored, or in sectors that zlib or the old implode method
 * packed, encrypted or not. Other methods (sound, sparse data) are refused.
 */
import { inflate } from "../lib/inflate.ts";
import { joinBytes, viewOf } from "../lib/record.ts";
import { decrypt, hashString, type MpqEntry, type ReadAt } from "./mpq-index.ts";

const IMPLODED = 0x100;
export const COMPRESSED = 0x200;
export const ENCRYPTED = 0x10000;
const KEY_ADJUSTED = 0x20000;
const SINGLE_UNIT = 0x1000000;
const SECTOR_CHECKSUMS = 0x4000000;

export const METHOD_ZLIB = 0x02;
const METHOD_IMPLODE = 0x08;

/** Sectors of 16 MiB; a larger shift is a damaged header. */
const MAX_SECTOR_SHIFT = 15;
/** No method packs tighter, so a size beyond this is damage and is never allocated. */
const MAX_PACKING = 1032;

const has = (entry: MpqEntry, flag: number): boolean => (entry.flags & flag) !== 0;

/** Whether the file's bytes lie in the archive as they are, or only encrypted. */
const isPlain = (entry: MpqEntry): boolean =>
  !has(entry, IMPLODED | COMPRESSED) || (has(entry, SINGLE_UNIT) && entry.csize === entry.size);

function fileKey(entry: MpqEntry, name: string): number {
  const key = hashString(name.slice(name.lastIndexOf("\\") + 1), 3);
  return has(entry, KEY_ADJUSTED) ? (key + entry.pos) ^ entry.size : key;
}

/** A decrypted copy; the last one to three bytes that fill no word are stored as they are. */
function decrypted(bytes: Uint8Array, key: number): Uint8Array {
  const copy = new Uint8Array(bytes);
  decrypt(new Uint32Array(copy.buffer, 0, copy.length >> 2), key);
  return copy;
}

/** `size` is what the sector should hold. A zlib sector may hold more or less, but never more than `limit`. */
function unpackSector(entry: MpqEntry, sector: Uint8Array, size: number, limit: number): Uint8Array {
  if (sector.length >= size) return sector.subarray(0, size);
  if (has(entry, IMPLODED)) return explode(sector, size);
  const packed = sector.subarray(1);
  if (sector[0] === METHOD_ZLIB) return inflate(packed, limit);
  if (sector[0] === METHOD_IMPLODE) return explode(packed, size);
  throw new RangeError(`MPQ sector of unknown method ${sector[0]}`);
}

/** How many bytes of the archive, from the entry's `pos` on, `unpackMpqFile` needs. */
const mpqStoredSize = (entry: MpqEntry): number => (isPlain(entry) ? entry.size : entry.csize);

const sectorCount = (entry: MpqEntry, sectorShift: number) => Math.ceil(entry.size / (512 << sectorShift));

/** A file whose sectors are packed begins with a table of where they lie. */
export function sectorTableSize(entry: MpqEntry, sectorShift: number): number {
  if (isPlain(entry) || has(entry, SINGLE_UNIT)) return 0;
  return (sectorCount(entry, sectorShift) + (has(entry, SECTOR_CHECKSUMS) ? 2 : 1)) * 4;
}

/** Reads that table. Returns where a sector begins, counted from the entry's `pos`. */
function openSectorTable(readStored: ReadAt, sectorShift: number, entry: MpqEntry, name: string) {
  if (isPlain(entry)) return (sector: number) => Math.min(sector * (512 << sectorShift), entry.size);
  const bytes = readStored(0, sectorTableSize(entry, sectorShift));
  const table = viewOf(has(entry, ENCRYPTED) ? decrypted(bytes, fileKey(entry, name) - 1) : bytes);
  return (sector: number) => table.getUint32(sector * 4, true);
}

/** Returns how many stored bytes, from the entry's `pos` on, hold the file's content up to a position. */
export function openStoredLengths(readStored: ReadAt, sectorShift: number, entry: MpqEntry, name: string) {
  if (has(entry, SINGLE_UNIT)) return (position: number) => (position > 0 ? mpqStoredSize(entry) : 0);
  const startOf = openSectorTable(readStored, sectorShift, entry, name);
  const sectors = sectorCount(entry, sectorShift);
  return (position: number) =>
    Math.min(mpqStoredSize(entry), startOf(Math.min(sectors, Math.ceil(position / (512 << sectorShift)))));
}

/** Returns a file's content from one position up to another, or up to its end. Throws where it is damaged. */
export type ReadRange = (from: number, to: number) => Uint8Array;

/** Opens a file so that a read unpacks only the sectors that it needs. `readStored` counts from the entry's `pos`. */
export function openMpqFile(readStored: ReadAt, sectorShift: number, entry: MpqEntry, name: string): ReadRange {
  const storedSize = mpqStoredSize(entry);
  if (sectorShift > MAX_SECTOR_SHIFT) throw new RangeError(`MPQ sector shift ${sectorShift} is too large`);
  if (entry.size > storedSize * MAX_PACKING) throw new RangeError(`MPQ file size ${entry.size} is too large`);
  const isEncrypted = has(entry, ENCRYPTED);
  if (isEncrypted && name === "") throw new RangeError("an encrypted MPQ file needs its name");
  if (entry.size === 0) return () => new Uint8Array(0);
  const key = fileKey(entry, name);
  const open = (bytes: Uint8Array, part: number) => (isEncrypted ? decrypted(bytes, key + part) : bytes);
  const stored: ReadRange = (from, to) => {
    const length = Math.min(to, storedSize) - from;
    const bytes = length > 0 ? readStored(from, length) : new Uint8Array(0);
    if (bytes.length < length) throw new RangeError("truncated MPQ file");
    return bytes;
  };

  if (isPlain(entry) && !isEncrypted) return stored;
  if (has(entry, SINGLE_UNIT)) {
    const unit = open(stored(0, storedSize), 0);
    const content = isPlain(entry) ? unit : unpackSector(entry, unit, entry.size, entry.size);
    return (from, to) => content.subarray(from, to);
  }

  const sectorSize = 512 << sectorShift;
  const sectors = sectorCount(entry, sectorShift);
  if (sectorTableSize(entry, sectorShift) > storedSize) throw new RangeError("truncated MPQ sector table");
  const startOf = openSectorTable((from, length) => stored(from, from + length), sectorShift, entry, name);

  return (from, to) => {
    const first = Math.min(sectors, Math.floor(from / sectorSize));
    const last = Math.min(sectors, Math.ceil(to / sectorSize));
    const base = startOf(first);
    const packed = stored(base, startOf(last));
    const unpacked = Array.from({ length: last - first }, (_, n) => {
      const i = first + n;
      const [start, end] = [startOf(i) - base, startOf(i + 1) - base];
      if (start > end || end > packed.length) throw new RangeError(`MPQ sector ${i} lies outside its file`);
      const size = Math.min(sectorSize, entry.size - i * sectorSize);
      return unpackSector(entry, open(packed.subarray(start, end), i), size, sectorSize);
    });
    return joinBytes(unpacked).subarray(from - first * sectorSize, to - first * sectorSize);
  };
}

/** The file's content from the bytes that it takes up in the archive; throws what is wrong with them. */
export function unpackMpqFile(stored: Uint8Array, sectorShift: number, entry: MpqEntry, name: string): Uint8Array {
  if (stored.length < mpqStoredSize(entry)) throw new RangeError("truncated MPQ file");
  return openMpqFile((pos, len) => stored.subarray(pos, pos + len), sectorShift, entry, name)(0, Infinity);
}

/**
 * One file of an archive whose header lies at `base` of the blob; null when it can't be read here.
 * `name` is only needed for an encrypted file.
 */
export async function readMpqFile(
  blob: Blob,
  base: number,
  sectorShift: number,
  entry: MpqEntry,
  name = "",
): Promise<Blob | null> {
  const start = base + entry.pos;
  const end = start + mpqStoredSize(entry);
  if (end > blob.size || sectorShift > MAX_SECTOR_SHIFT) return null;
  const stored = blob.slice(start, end);
  // No bytes are read for these until the caller reads the result.
  if (isPlain(entry) && !has(entry, ENCRYPTED)) return stored;
  try {
    const bytes = new Uint8Array(await stored.arrayBuffer());
    return new Blob([unpackMpqFile(bytes, sectorShift, entry, name) as Uint8Array<ArrayBuffer>]);
  } catch {
    return null;
  }
}

/** A prefix code as a table over the next 8 bits: symbol << 4 | length. */
function implodeCode(lengths: readonly number[]): Uint16Array {
  const table = new Uint16Array(256);
  let code = 0;
  let previous = 0;
  lengths
    .map((length, symbol) => ({ length, symbol }))
    .sort((a, b) => a.length - b.length || a.symbol - b.symbol)
    .forEach(({ length, symbol }) => {
      code <<= length - previous;
      previous = length;
      // Stored with the first bit lowest and every bit turned over.
      let stored = 0;
      for (let bit = 0; bit < length; bit++) stored |= (~(code >> (length - 1 - bit)) & 1) << bit;
      for (let at = stored; at < 256; at += 1 << length) table[at] = (symbol << 4) | length;
      code++;
    });
  return table;
}

const repeat = (length: number, times: number): number[] => new Array<number>(times).fill(length);

const LENGTH_CODE = implodeCode([3, 2, 3, 3, 4, 4, 4, 5, 5, 5, 5, 6, 6, 6, 7, 7]);
const DISTANCE_CODE = implodeCode([
  2,
  ...repeat(4, 2),
  ...repeat(5, 4),
  ...repeat(6, 15),
  ...repeat(7, 26),
  ...repeat(8, 16),
]);
const LENGTH_BASES = [2, 3, 4, 5, 6, 7, 8, 9, 10, 12, 16, 24, 40, 72, 136, 264];
const LENGTH_EXTRA_BITS = [0, 0, 0, 0, 0, 0, 0, 0, 1, 2, 3, 4, 5, 6, 7, 8];
const END_OF_STREAM = 519;

/** Decodes one implode stream with plain literals. The result has `outSize` bytes, zero-filled after an early end. */
export function explode(src: Uint8Array, outSize: number): Uint8Array {
  if (src.length < 3) throw new Error("implode: short");
  const [literalMode = 0, windowBits = 0] = src;
  if (literalMode > 1 || windowBits < 4 || windowBits > 6) throw new Error("implode: bad header");

  const end = src.length * 8;
  let position = 16;
  const ahead = (): number => {
    const at = position >>> 3;
    return ((src[at] ?? 0) | ((src[at + 1] ?? 0) << 8)) >>> (position & 7);
  };
  const take = (count: number): number => {
    if (position + count > end) throw new Error("implode: eof");
    const value = ahead() & ((1 << count) - 1);
    position += count;
    return value;
  };
  const symbol = (code: Uint16Array): number => {
    const entry = code[ahead() & 0xff] as number;
    take(entry & 15);
    return entry >> 4;
  };

  const out = new Uint8Array(outSize);
  for (let at = 0; at < outSize; ) {
    if (take(1) === 0) {
      if (literalMode === 1) throw new Error("implode: coded literals unsupported");
      out[at++] = take(8);
      continue;
    }
    const lengthSymbol = symbol(LENGTH_CODE);
    const length = (LENGTH_BASES[lengthSymbol] as number) + take(LENGTH_EXTRA_BITS[lengthSymbol] as number);
    if (length === END_OF_STREAM) break;
    const lowBits = length === 2 ? 2 : windowBits;
    const distance = ((symbol(DISTANCE_CODE) << lowBits) | take(lowBits)) + 1;
    if (distance > at) throw new Error("implode: distance");
    for (const stop = Math.min(at + length, outSize); at < stop; at++) out[at] = out[at - distance] as number;
  }
  return out;
}
