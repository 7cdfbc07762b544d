/** Writes the generated files to disk. */
import { mkdirSync, readdirSync, readFileSync, renameSync, rmdirSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join, relative } from "node:path";

/** What a folder holds, by paths with slashes. */
export type FolderFiles = ReadonlyMap<string, string | Uint8Array>;

function holds(path: string, content: string | Uint8Array): boolean {
  try {
    return readFileSync(path).equals(typeof content === "string" ? Buffer.from(content) : content);
  } catch {
    return false;
  }
}

/**
 * Replaces a folder's content. What stays the same isn't touched, or a page that plays with it would have to be reloaded.
 * Each other file is replaced atomically and obsolete files are deleted last, so a server or test that reads the folder
 * meanwhile always finds every file.
 */
export function writeFolder(folder: string, files: FolderFiles): void {
  // Written beside the folder, since another program may be tidying up in it.
  const fresh = `${folder}.new-${process.pid}`;
  for (const [name, content] of files) {
    if (holds(join(folder, name), content)) continue;
    mkdirSync(dirname(join(fresh, name)), { recursive: true });
    mkdirSync(dirname(join(folder, name)), { recursive: true });
    writeFileSync(join(fresh, name), content);
    renameSync(join(fresh, name), join(folder, name));
  }
  rmSync(fresh, { recursive: true, force: true });

  for (const entry of readdirSync(folder, { recursive: true, withFileTypes: true })) {
    const path = join(entry.parentPath, entry.name);
    if (entry.isDirectory() || files.has(relative(folder, path).replaceAll("\\", "/"))) continue;
    rmSync(path, { force: true });
    if (readdirSync(entry.parentPath).length === 0) rmdirSync(entry.parentPath);
  }
}
