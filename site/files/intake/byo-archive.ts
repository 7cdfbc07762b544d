/** Hands the wanted entries of a .zip or .7z file to the caller, one at a time. */
import { ArchiveError, type OpenEntry, type UnpackFault } from "./packed-entry.ts";
import { isShadowName } from "./picked-files.ts";
import { sevenZipEntries } from "./seven-zip.ts";
import { zipEntries } from "./zip.ts";

export interface UnpackOptions {
  /** Is asked with an entry's name without its folders. */
  wanted(name: string): boolean;
  place(name: string, size: number, open: OpenEntry): Promise<void>;
}

const isPartName = (name: string) => /\.((zip|7z)\.\d+|z\d+)$/i.test(name);

export const isArchiveName = (name: string): boolean => /\.(zip|7z)$/i.test(name) || isPartName(name);

/** Folders are dropped, so no entry can name a place of its own choosing. */
const leafOf = (path: string) => path.split(/[\\/]/).at(-1) ?? "";

const isJunk = (path: string) => path.split(/[\\/]/).includes("__MACOSX") || isShadowName(leafOf(path));

const faultOf = (error: unknown): UnpackFault => (error instanceof ArchiveError ? error.fault : "unreadable");

/** Never rejects: it returns the first fault, and whatever could be unpacked is with the caller. */
export async function unpackArchive(file: File, { wanted, place }: UnpackOptions): Promise<UnpackFault | null> {
  if (!isArchiveName(file.name)) return null;
  if (isPartName(file.name)) return "split";
  const entriesOf = /\.zip$/i.test(file.name) ? zipEntries : sevenZipEntries;
  const entries = entriesOf(file, (path) => leafOf(path) !== "" && !isJunk(path) && wanted(leafOf(path)));
  let fault: UnpackFault | null = null;
  const note = (error: unknown) => {
    fault ??= faultOf(error);
  };
  try {
    // One bad entry doesn't keep the player from the others.
    for await (const { path, size, open } of entries) await place(leafOf(path), size, open).catch(note);
  } catch (error) {
    note(error);
  }
  return fault;
}
