/** Small archives for tests of the front door. */
import { viewOf } from "../../../lib/record.ts";
import { buildMpq } from "../../mpq-build.ts";
import { MPQ_HEADER } from "../../mpq-index.ts";

export const fileOf = (name: string, ...parts: Uint8Array[]): File =>
  new File(parts as Uint8Array<ArrayBuffer>[], name, { lastModified: 1 });

/** `fillers` more files make the tables larger: the hash table has at least twice as many entries as there are files. */
export function mpqOf(files: Readonly<Record<string, Uint8Array>> = {}, fillers = 0): Uint8Array {
  const data = new Uint8Array(0);
  return buildMpq([
    ...Object.entries(files).map(([name, data]) => ({ name, data })),
    ...Array.from({ length: fillers }, (_, i) => ({ name: `filler${i}`, data })),
  ]);
}

export const patchOf = (fillers = 0): Uint8Array =>
  mpqOf({ "data\\global\\excel\\Skills.txt": Uint8Array.of(1) }, fillers);

/** A copy with other values in its header. */
export function withHeader(archive: Uint8Array, values: Partial<ReturnType<typeof MPQ_HEADER.read>>): Uint8Array {
  const copy = archive.slice();
  copy.set(MPQ_HEADER.bytes({ ...MPQ_HEADER.read(viewOf(archive)), ...values }));
  return copy;
}

/** The archive behind a program of this many bytes. */
export function installerOf(archive: Uint8Array, programBytes = 1536): File {
  return fileOf("setup.exe", new TextEncoder().encode("MZ".padEnd(programBytes)), archive);
}
