/** Reads a zip file, zip64 included. Only its directory is held in memory; entries are streamed and checked. */
import { record, u16, u32, viewOf } from "../../lib/record.ts";
import { chunksOfAtLeast, chunksOfAtMost } from "./chunk-sizes.ts";
import { crc32 } from "./crc32.ts";
import { readSlice } from "./file-bytes.ts";
import { ArchiveError, type PackedEntry, type UnpackFault } from "./packed-entry.ts";

const END = record(22, {
  signature: u32(0),
  disk: u16(4),
  count: u16(10),
  size: u32(12),
  offset: u32(16),
  commentLength: u16(20),
});
const DIRECTORY_ENTRY = record(46, {
  signature: u32(0),
  flags: u16(8),
  method: u16(10),
  crc: u32(16),
  csize: u32(20),
  usize: u32(24),
  nameLength: u16(28),
  extraLength: u16(30),
  commentLength: u16(32),
  offset: u32(42),
});
const LOCAL_HEADER = record(30, { signature: u32(0), nameLength: u16(26), extraLength: u16(28) });
const LOCATOR_BYTES = 20;
const END64_BYTES = 56;

const SIGNATURE = { end: 0x06054b50, locator: 0x07064b50, end64: 0x06064b50, entry: 0x02014b50, local: 0x04034b50 };
const MAX_U16 = 0xffff;
/** In a 32-bit field: the value is in a zip64 record. */
const MAX_U32 = 0xffffffff;
const ZIP64_BLOCK = 1;
const ENCRYPTED = 1;
const STORED = 0;
const DEFLATED = 8;

/** The browser inflates each chunk in one go, and it may grow a thousandfold: a large one would freeze the page. */
const INFLATE_BYTES = 16 << 10;
/** Each write to storage is a round trip to another process. */
const OUTPUT_BYTES = 1 << 20;

interface ZipEntry {
  readonly flags: number;
  readonly method: number;
  readonly crc: number;
  readonly csize: number;
  readonly usize: number;
  readonly offset: number;
  readonly path: string;
}

/** Yields the wanted entries that can be unpacked, and fails after the last one if there were others. */
export async function* zipEntries(file: Blob, wanted: (path: string) => boolean): AsyncGenerator<PackedEntry> {
  let skipped: ArchiveError | undefined;
  for (const entry of await readDirectory(file)) {
    const { path, offset, csize, usize } = entry;
    if (!wanted(path)) continue;
    const fault = faultOf(entry);
    if (fault) {
      skipped ??= new ArchiveError(`${path} can't be unpacked`, fault);
      continue;
    }
    const local = LOCAL_HEADER.read(await readExactly(file, offset, LOCAL_HEADER.size));
    if (local.signature !== SIGNATURE.local) throw new ArchiveError("bad local header");
    const start = offset + LOCAL_HEADER.size + local.nameLength + local.extraLength;
    yield { path, size: usize, open: () => openEntry(file.slice(start, start + csize), entry) };
  }
  if (skipped) throw skipped;
}

function faultOf({ flags, method }: ZipEntry): UnpackFault | null {
  if (flags & ENCRYPTED) return "encrypted";
  return method === STORED || method === DEFLATED ? null : "method";
}

async function readExactly(file: Blob, start: number, length: number): Promise<DataView> {
  if (start < 0 || start + length > file.size) throw new ArchiveError("read past the end");
  return viewOf(await readSlice(file, start, length));
}

const u64At = (view: DataView, at: number) => Number(view.getBigUint64(at, true));

async function findDirectory(file: Blob): Promise<{ count: number; size: number; offset: number }> {
  const length = Math.min(file.size, LOCATOR_BYTES + END.size + MAX_U16);
  const tail = await readExactly(file, file.size - length, length);
  for (let at = length - END.size; at >= 0; at--) {
    if (tail.getUint32(at, true) !== SIGNATURE.end) continue;
    const end = END.read(tail, at);
    if (at + END.size + end.commentLength > length) continue;
    if (end.disk !== 0 && end.disk !== MAX_U16) throw new ArchiveError("one of several disks", "split");
    if (end.count !== MAX_U16 && end.size !== MAX_U32 && end.offset !== MAX_U32) return end;

    const locator = at - LOCATOR_BYTES;
    if (locator < 0 || tail.getUint32(locator, true) !== SIGNATURE.locator) {
      throw new ArchiveError("zip64 locator missing");
    }
    const end64 = await readExactly(file, u64At(tail, locator + 8), END64_BYTES);
    if (end64.getUint32(0, true) !== SIGNATURE.end64) throw new ArchiveError("zip64 directory missing");
    return { count: u64At(end64, 32), size: u64At(end64, 40), offset: u64At(end64, 48) };
  }
  throw new ArchiveError("no zip directory");
}

async function readDirectory(file: Blob): Promise<ZipEntry[]> {
  const { count, size, offset } = await findDirectory(file);
  const directory = await readExactly(file, offset, size);
  const decoder = new TextDecoder();
  const entries: ZipEntry[] = [];
  for (let at = 0; entries.length < count; ) {
    const entry = at + DIRECTORY_ENTRY.size <= size ? DIRECTORY_ENTRY.read(directory, at) : null;
    if (entry?.signature !== SIGNATURE.entry) throw new ArchiveError("bad directory entry");
    const name = at + DIRECTORY_ENTRY.size;
    const extra = name + entry.nameLength;
    const path = decoder.decode(new DataView(directory.buffer, name, entry.nameLength));
    entries.push(withZip64Values({ ...entry, path }, new DataView(directory.buffer, extra, entry.extraLength)));
    at = extra + entry.extraLength + entry.commentLength;
  }
  return entries;
}

function withZip64Values(entry: ZipEntry, extra: DataView): ZipEntry {
  for (let at = 0; at + 4 <= extra.byteLength; at += 4 + extra.getUint16(at + 2, true)) {
    if (extra.getUint16(at, true) !== ZIP64_BLOCK) continue;
    const large = (["usize", "csize", "offset"] as const).filter((field) => entry[field] === MAX_U32);
    return { ...entry, ...Object.fromEntries(large.map((field, i) => [field, u64At(extra, at + 4 + 8 * i)])) };
  }
  return entry;
}

function openEntry(packed: Blob, entry: ZipEntry): ReadableStream<Uint8Array> {
  const input = packed.stream();
  const bytes =
    entry.method === DEFLATED ? input.pipeThrough(chunksOfAtMost(INFLATE_BYTES)).pipeThrough(inflater()) : input;
  return bytes.pipeThrough(chunksOfAtLeast(OUTPUT_BYTES)).pipeThrough(checker(entry));
}

function inflater(): DecompressionStream {
  try {
    return new DecompressionStream("deflate-raw");
  } catch {
    throw new Error("archive: this browser cannot inflate zip entries");
  }
}

/** Passes bytes through, and fails the stream unless their count and checksum are those of the directory. */
function checker({ path, usize, crc }: ZipEntry): TransformStream<Uint8Array, Uint8Array> {
  const mismatch = () => new ArchiveError(`${path} does not match its directory entry`);
  let count = 0;
  let sum = 0;
  return new TransformStream({
    transform(chunk, output) {
      count += chunk.length;
      // An entry that understates its size must not fill the disk first.
      if (count > usize) throw mismatch();
      sum = crc32(chunk, sum);
      output.enqueue(chunk);
    },
    flush() {
      if (count !== usize || sum !== crc) throw mismatch();
    },
  });
}
