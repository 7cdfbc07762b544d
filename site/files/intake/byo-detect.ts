/**
 * Judges a file by its bytes: whether it is one of the game's archives, which one, and whether it is whole. Only the
 * header, the two tables and a few probes are read, however large the file is.
 */
import { joinBytes, type RecordOf, viewOf } from "../../lib/record.ts";
import { tablePath } from "../../lib/tables.ts";
import { ROLES, type Role, roleNamed } from "../archive-roles.ts";
import {
  BLOCK_TABLE_KEY,
  decrypt,
  ENTRY_BYTES,
  HASH_TABLE_KEY,
  MPQ_HEADER,
  MPQ_MAGIC,
  type MpqEntry,
  mpqLookup,
  mpqTables,
} from "../mpq-index.ts";
import { readMpqFile } from "../mpq-read.ts";
import { binaryFile, readSlice } from "./file-bytes.ts";

interface OtherInfo {
  readonly name: string;
  readonly size: number;
  /** "casc" is data of a later edition of the game. */
  readonly kind: "other" | "casc";
  readonly unsupported?: "newer-mpq";
}

export interface MpqInfo {
  readonly name: string;
  readonly size: number;
  readonly kind: "mpq";
  /** The header's offset in the file: above 0 behind an installer's program. */
  readonly base: number;
  readonly hdrSize: number;
  readonly archive: number;
  readonly ver: number;
  readonly shift: number;
  readonly hashN: number;
  readonly blockN: number;
  readonly truncated: boolean;
  /** By the header and the name alone when the tables are cut off; what follows `byName` is then absent. */
  readonly role: Role | undefined;
  readonly byName: boolean;
  /** Of the header and the decrypted block table. */
  readonly sha256?: string;
  readonly names?: Lookup;
  /** The first probe file that reads as zeros. */
  readonly damaged?: string | undefined;
  readonly installer?: boolean;
  /** The patch archive inside an installer. */
  readonly inner?: MpqEntry | null;
  /** The installer that this patch was lifted out of. */
  readonly from?: string;
}

export type FileInfo = OtherInfo | MpqInfo;

type Lookup = (name: string) => MpqEntry | null;
type Header = RecordOf<typeof MPQ_HEADER>;

export const PATCH_FILE = "Patch_Q9.mpq";

const LATER_EDITION = /^(data\.\d+|\.build\.info|.*\.(idx|index|db|casc))$/i;

/** A copy of a scratched disc has zeros here; intact, each begins with its format's signature. */
export const DAMAGE_PROBES: readonly string[] = [
  "data\\global\\objects\\8o\\tr\\8otrlitophth.dcc",
  "data\\global\\objects\\8p\\tr\\8ptrlitophth.dcc",
  "data\\global\\objects\\5h\\tr\\5htrlitophth.dcc",
  "data\\global\\objects\\yy\\tr\\yytrlitonhth.dcc",
];
const PROBE_BYTES = 4;

/** Every patch archive holds at least one of these. */
const PATCH_NAMES = [tablePath("Levels"), tablePath("Skills"), "data\\local\\lng\\eng\\patchstring.tbl"];

const SCAN_PIECE = 1 << 20;
const HEADER_ALIGNMENT = 512;

const hasMagicAt = (bytes: Uint8Array, at: number) =>
  at + 4 <= bytes.length && viewOf(bytes).getUint32(at, true) === MPQ_MAGIC;

/** Returns the offset of the archive's header, or -1. Only a program file is searched beyond its start. */
async function findMpqBase(blob: Blob, { scanLimit = 8 * SCAN_PIECE } = {}): Promise<number> {
  const start = await readSlice(blob, 0, 4);
  if (hasMagicAt(start, 0)) return 0;
  if (String.fromCharCode(...start.subarray(0, 2)) !== "MZ") return -1;
  const end = Math.min(blob.size, scanLimit);
  for (let offset = 0; offset < end; offset += SCAN_PIECE) {
    const piece = await readSlice(blob, offset, Math.min(SCAN_PIECE, end - offset));
    for (let at = 0; at < piece.length; at += HEADER_ALIGNMENT) if (hasMagicAt(piece, at)) return offset + at;
  }
  return -1;
}

/** Rejects only when the file can't be read; whatever is wrong with its content is a field of the result. */
export async function inspect(file: File): Promise<FileInfo> {
  const { name = "", size } = file;
  if (LATER_EDITION.test(name)) return { name, size, kind: "casc" };
  const base = await findMpqBase(file);
  if (base < 0 || size - base < MPQ_HEADER.size) return { name, size, kind: "other" };

  const archive = file.slice(base);
  const headerBytes = await readSlice(archive, 0, MPQ_HEADER.size);
  const header = MPQ_HEADER.read(viewOf(headerBytes));
  const { headerSize: hdrSize, version: ver, sectorShift: shift, hashCount: hashN, blockCount: blockN } = header;
  const info = { name, size, base, hdrSize, archive: header.archiveSize, ver, shift, hashN, blockN };
  if (ver !== 0 || hdrSize !== MPQ_HEADER.size) return { ...info, kind: "casc", unsupported: "newer-mpq" };

  const tables = await readTables(archive, headerBytes);
  const { role, byName } = roleOf(header, base === 0 ? name : "", tables?.names);
  if (!tables) return { ...info, kind: "mpq", truncated: true, role, byName };
  return {
    ...info,
    ...tables,
    kind: "mpq",
    truncated: header.archiveSize > archive.size,
    role,
    byName,
    damaged: role === "q9exp" ? await firstBlankProbe(archive, tables.names) : undefined,
    ...(base > 0 && { inner: tables.names(PATCH_FILE), installer: role === undefined }),
  };
}

/** Null when the header describes tables that can't be, or that the file doesn't hold. */
async function readTables(archive: Blob, header: Uint8Array): Promise<{ names: Lookup; sha256: string } | null> {
  const places = mpqTables(header);
  if (!places || !Number.isInteger(Math.log2(places[0][1]))) return null;
  if (places.some(([offset, count]) => offset + count * ENTRY_BYTES > archive.size)) return null;

  async function read([offset, count]: readonly [number, number], key: number): Promise<Uint32Array> {
    const words = new Uint32Array((await readSlice(archive, offset, count * ENTRY_BYTES)).buffer);
    decrypt(words, key);
    return words;
  }
  const [hashes, blocks] = await Promise.all([read(places[0], HASH_TABLE_KEY), read(places[1], BLOCK_TABLE_KEY)]);
  const digest = await crypto.subtle.digest("SHA-256", joinBytes([header, new Uint8Array(blocks.buffer)]));
  const sha256 = Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, "0")).join("");
  return { names: mpqLookup(hashes, blocks), sha256 };
}

function roleOf({ hashCount, blockCount }: Header, fileName: string, names: Lookup | undefined) {
  const bySignature = ROLES.find(
    ({ hashN, blockN, alt }) => hashN === hashCount && (blockN === null || [blockN, ...alt].includes(blockCount)),
  );
  const role = bySignature?.role ?? roleNamed(fileName);
  if (!role || (role === "patch_q9" && names && !PATCH_NAMES.some(names))) return { role: undefined, byName: false };
  return { role, byName: !bySignature };
}

async function firstBlankProbe(archive: Blob, names: Lookup): Promise<string | undefined> {
  for (const probe of DAMAGE_PROBES) {
    const entry = names(probe);
    if (!entry || entry.csize < PROBE_BYTES || entry.pos + PROBE_BYTES > archive.size) continue;
    if ((await readSlice(archive, entry.pos, PROBE_BYTES)).every((byte) => byte === 0)) return probe;
  }
  return undefined;
}

export type LiftedPatch = File & { readonly info: MpqInfo; readonly from: string };

/** Returns the patch archive that an installer holds, or null when it holds none that is whole. */
export async function extractInnerPatch(file: File, info: FileInfo | null): Promise<LiftedPatch | null> {
  if (info?.kind !== "mpq" || !info.inner) return null;
  const content = await readMpqFile(file, info.base, info.shift, info.inner);
  if (!content) return null;
  const patch = binaryFile(content, PATCH_FILE);
  const patchInfo = await inspect(patch);
  if (patchInfo.kind !== "mpq" || patchInfo.role !== "patch_q9" || patchInfo.truncated) return null;
  return Object.assign(patch, { info: { ...patchInfo, from: file.name }, from: file.name });
}
