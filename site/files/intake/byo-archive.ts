/** Hands the wanted entries of a .zip or .7z file to the caller, one at a time. */
import type { OpenEntry } from "./packed-entry.ts";
import { sevenZipEntries } from "./seven-zip.ts";
import { zipEntries } from "./zip.ts";

export interface UnpackOptions {
  /** Is asked with an entry's name without its folders. */
  wanted(name: string): boolean;
  place(name: string, size: number, open: OpenEntry): Promise<void>;
}

export const isArchiveName = (name: string): boolean => /\.(zip|7z)$/i.test(name);

/** Folders are dropped, so no entry can name a place of its own choosing. */
const leafOf = (path: string) => path.split(/[\\/]/).at(-1) ?? "";

/** The shadow files that macOS adds to an archive. */
const isJunk = (path: string) => path.split(/[\\/]/).includes("__MACOSX") || leafOf(path).startsWith("._");

/** Never rejects: what can't be unpacked shows as missing files. */
export async function unpackArchive(file: File, { wanted, place }: UnpackOptions): Promise<void> {
  if (!isArchiveName(file.name)) return;
  const entriesOf = /\.zip$/i.test(file.name) ? zipEntries : sevenZipEntries;
  const entries = entriesOf(file, (path) => leafOf(path) !== "" && !isJunk(path) && wanted(leafOf(path)));
  try {
    // One bad entry doesn't keep the player from the others.
    for await (const { path, size, open } of entries) await place(leafOf(path), size, open).catch(() => {});
  } catch {
    // The entries that were placed before the fault stay with the caller.
  }
}
