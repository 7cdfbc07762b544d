/**
 * Some patch installers carry the patch as loose files, which their own patcher folds into an archive.
 * This does the same with an installer that the player has given. The page doesn't use it.
 */
import { buildMpq, type MpqFile } from "./mpq-build.ts";
import type { MpqEntry } from "./mpq-index.ts";
import { readMpqFile } from "./mpq-read.ts";

/** What is known of the installer's own archive. */
export interface InstallerArchive {
  readonly names: (name: string) => MpqEntry | null;
  /** Where the archive begins behind the installer's program. */
  readonly base: number;
  readonly shift: number;
}

export interface FoldedPatch {
  readonly bytes: Uint8Array;
  readonly files: number;
  /** Patch paths that could not be taken. */
  readonly skipped: readonly string[];
}

const PIECE_HEADER = 24;
const WHOLE_FILE = 1;

/** A piece can also hold a difference to an installed file, which can't be used alone. */
const beginsWholeFile = (bytes: Uint8Array): boolean =>
  bytes.length >= PIECE_HEADER && bytes[0] === PIECE_HEADER && bytes[2] === 4 && bytes[3] === WHOLE_FILE;

/** Null when the installer has no list of its files, or none that can be taken. */
export async function foldInstaller(file: Blob, info: InstallerArchive): Promise<FoldedPatch | null> {
  const read = async (name: string): Promise<Blob | null> => {
    const entry = info.names(name);
    return entry && readMpqFile(file, info.base, info.shift, entry, name);
  };
  const list = await read("patch.lst");
  if (!list) return null;

  const files: MpqFile[] = [];
  const skipped: string[] = [];
  for (const line of (await list.text()).split(/\r?\n/)) {
    const [path = "", source = ""] = line.split(";");
    // The installer's own programs are listed too.
    if (source === "" || !/^data\\/i.test(path)) continue;
    const pieces = await Promise.all(piecesOf(source, info).map(read));
    const whole = pieces.includes(null) ? null : new Uint8Array(await new Blob(pieces as Blob[]).arrayBuffer());
    if (whole && beginsWholeFile(whole)) files.push({ name: path, data: whole.subarray(PIECE_HEADER) });
    else skipped.push(path);
  }
  return files.length === 0 ? null : { bytes: buildMpq(files), files: files.length, skipped };
}

/** A file lies in the installer under its own name, or in pieces numbered from .000 on. */
function piecesOf(source: string, { names }: InstallerArchive): string[] {
  if (names(source)) return [source];
  const pieces: string[] = [];
  const next = () => `${source}.${String(pieces.length).padStart(3, "0")}`;
  while (names(next())) pieces.push(next());
  return pieces;
}
