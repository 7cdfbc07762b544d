/** Compressed and encrypted forms of a file in an archive. */
import { deflateSync } from "node:zlib";
import { type MpqFile, SECTOR_SHIFT } from "../../site/files/mpq-build.ts";
import { encrypt, hashString } from "../../site/files/mpq-index.ts";
import { COMPRESSED, ENCRYPTED, METHOD_ZLIB } from "../../site/files/mpq-read.ts";
import { byteWriter } from "./bytes.ts";

const SECTOR = 512 << SECTOR_SHIFT;

const sectorsOf = (bytes: Uint8Array) =>
  Array.from({ length: Math.ceil(bytes.length / SECTOR) }, (_, i) => bytes.subarray(i * SECTOR, (i + 1) * SECTOR));

/** Compresses each sector, after a table of sector offsets; a sector that doesn't shrink is stored as it is. */
export function packed({ name, data }: MpqFile): MpqFile {
  const sectors = sectorsOf(data).map((sector) => {
    const shorter = Uint8Array.of(METHOD_ZLIB, ...deflateSync(sector));
    return shorter.length < sector.length ? shorter : sector;
  });
  const out = byteWriter();
  let at = 4 * (sectors.length + 1);
  out.u32(at);
  for (const sector of sectors) {
    at += sector.length;
    out.u32(at);
  }
  for (const sector of sectors) out.append(sector);
  return { name, data: out.done(), form: { flags: COMPRESSED, size: data.length } };
}

/** The key comes from the file's name without its folders, and moves on by one with each sector. */
export function encrypted({ name, data }: MpqFile): MpqFile {
  const key = hashString(name.slice(name.lastIndexOf("\\") + 1), 3);
  const copy = new Uint8Array(data);
  sectorsOf(copy).forEach((sector, i) =>
    encrypt(new Uint32Array(copy.buffer, i * SECTOR, sector.length >> 2), key + i),
  );
  return { name, data: copy, form: { flags: ENCRYPTED, size: data.length } };
}
