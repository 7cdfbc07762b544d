/** File operations that leave a consistent state whenever the process is killed. */
import { closeSync, fsyncSync, mkdirSync, openSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";

const OWNER_ONLY = { file: 0o600, folder: 0o700 };

const codeOf = (error: unknown) => (error as NodeJS.ErrnoException).code;

/** Returns null when there is no such file. */
export function readIfPresent(path: string): Buffer | null {
  try {
    return readFileSync(path);
  } catch (error) {
    if (codeOf(error) === "ENOENT") return null;
    throw error;
  }
}

/** The file has its old content or its new one at every moment, and the new one is on disk when this returns. */
export function replaceFile(path: string, content: string | Uint8Array): void {
  mkdirSync(dirname(path), { recursive: true, mode: OWNER_ONLY.folder });
  const draft = `${path}.new`;
  writeFileSync(draft, content, { mode: OWNER_ONLY.file });
  flush(draft, "r+");
  renameSync(draft, path);
  // Windows can't open a folder.
  if (process.platform !== "win32") flush(dirname(path), "r");
}

function flush(path: string, flags: string): void {
  const descriptor = openSync(path, flags);
  try {
    fsyncSync(descriptor);
  } finally {
    closeSync(descriptor);
  }
}

/** Keeps a second service from overwriting this one's saves. Returns the function that unlocks the folder. */
export function lockFolder(folder: string): () => void {
  const path = join(folder, "lock");
  const holder = Number(readIfPresent(path)?.toString());
  if (holder > 0 && holder !== process.pid && isRunning(holder)) {
    throw new Error(`${folder} is in use by process ${holder}. If that is no service, delete ${path}.`);
  }
  replaceFile(path, String(process.pid));
  return () => rmSync(path, { force: true });
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return codeOf(error) === "EPERM";
  }
}
