/** File operations that leave a consistent state whenever the process is killed. */
import {
  closeSync,
  fsync,
  fsyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
  writev,
} from "node:fs";
import { dirname } from "node:path";
import { promisify } from "node:util";

export const OWNER_ONLY = { file: 0o600, folder: 0o700 };

/** Returns null when there is no such file. */
export function readIfPresent(path: string): Buffer | null {
  try {
    return readFileSync(path);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === "ENOENT") return null;
    throw error;
  }
}

/** Windows can't open a folder. */
const FOLDERS_OPEN = process.platform !== "win32";

/** Names the file that takes a path's new content. One of a write that was given up is deleted, since that may go on. */
function newDraft(path: string): string {
  mkdirSync(dirname(path), { recursive: true, mode: OWNER_ONLY.folder });
  const draft = `${path}.new`;
  rmSync(draft, { force: true });
  return draft;
}

/** The file has its old content or its new one at every moment, and the new one is on disk when this returns. */
export function replaceFile(path: string, content: string | Uint8Array): void {
  const draft = newDraft(path);
  writeFileSync(draft, content, { mode: OWNER_ONLY.file });
  flush(draft, "r+");
  renameSync(draft, path);
  if (FOLDERS_OPEN) flush(dirname(path), "r");
}

function flush(path: string, flags: string): void {
  const descriptor = openSync(path, flags);
  try {
    fsyncSync(descriptor);
  } finally {
    closeSync(descriptor);
  }
}

/**
 * The same, but this thread goes on while the parts are written, however many they are. The file stays as it is when
 * `isWanted` has become false meanwhile. Files are opened and renamed on this thread, or an old write could overtake a
 * newer one.
 */
export async function replaceInBackground(
  path: string,
  parts: readonly Uint8Array[],
  isWanted: () => boolean,
): Promise<void> {
  const draft = newDraft(path);
  const descriptor = openSync(draft, "w", OWNER_ONLY.file);
  try {
    const { bytesWritten } = await promisify(writev)(descriptor, parts);
    // A disk that fills up takes a part without an error.
    if (bytesWritten < parts.reduce((sum, { length }) => sum + length, 0)) throw new Error("the disk is full");
    await promisify(fsync)(descriptor);
  } finally {
    closeSync(descriptor);
  }
  if (!isWanted()) return;
  renameSync(draft, path);
  if (!FOLDERS_OPEN) return;
  const folder = openSync(dirname(path), "r");
  try {
    await promisify(fsync)(folder);
  } finally {
    closeSync(folder);
  }
}
