/**
 * Copies in the browser's private file system, for files that have no handle to be remembered by. Each copy has a
 * numbered subfolder of its own, so writing one never touches another that is in use or remembered.
 */
import { unpackArchive } from "./byo-archive.ts";
import { binaryFile, errorName } from "./file-bytes.ts";
import { CorruptArchiveError, type OpenEntry } from "./packed-entry.ts";
import {
  isWantedName,
  NOTHING_PICKED,
  type PickedFiles,
  type ReportProgress,
  type ReportStep,
} from "./picked-files.ts";

const FOLDER = "q9-byo";
const SLICE_BYTES = 16 << 20;

const openFolder = async () => (await navigator.storage.getDirectory()).getDirectoryHandle(FOLDER, { create: true });

function openForWriting(): Promise<FileSystemDirectoryHandle> {
  // Not awaited: a browser may ask the player, and the copies work without it.
  navigator.storage?.persist?.().catch(() => {});
  return openFolder();
}

/** The lock keeps two uploads or two tabs from taking the same number. */
const createSubfolder = (folder: FileSystemDirectoryHandle, prefix: string) =>
  navigator.locks.request(FOLDER, async () => {
    const taken = new Set<string>();
    for await (const name of folder.keys()) taken.add(name);
    let number = 0;
    while (taken.has(`${prefix}-${number}`)) number++;
    return folder.getDirectoryHandle(`${prefix}-${number}`, { create: true });
  });

/** `write` must close the stream. A copy that fails leaves nothing behind. */
async function writeCopy(
  folder: FileSystemDirectoryHandle,
  prefix: "archive" | "copy",
  name: string,
  write: (output: FileSystemWritableFileStream) => Promise<void>,
): Promise<FileSystemFileHandle> {
  const subfolder = await createSubfolder(folder, prefix);
  let output: FileSystemWritableFileStream | undefined;
  try {
    const handle = await subfolder.getFileHandle(name, { create: true });
    output = await handle.createWritable();
    await write(output);
    return handle;
  } catch (error) {
    await output?.abort().catch(() => {});
    await folder.removeEntry(subfolder.name, { recursive: true }).catch(() => {});
    throw error;
  }
}

/** Returns the copies' handles, and the files that could not be copied. Rejects when there is no private folder. */
export async function stashFiles(
  given: readonly File[],
  progress?: ReportProgress,
  step?: ReportStep,
): Promise<PickedFiles> {
  const folder = await openForWriting();
  const total = given.reduce((sum, file) => sum + file.size, 0) || 1;
  const handles: FileSystemFileHandle[] = [];
  const files: File[] = [];
  let done = 0;

  async function write(file: File, output: FileSystemWritableFileStream): Promise<void> {
    for (let at = 0; at < file.size; at += SLICE_BYTES) {
      await output.write(file.slice(at, at + SLICE_BYTES));
      const pct = Math.floor((100 * (done + Math.min(at + SLICE_BYTES, file.size))) / total);
      step?.({ kind: "store", name: file.name, pct });
      progress?.(`Copying your files to this browser: ${pct}%`);
    }
    await output.close();
  }

  for (const [i, file] of given.entries()) {
    const isRepeat = given.findIndex(({ name }) => name === file.name) < i;
    try {
      if (isRepeat) files.push(file);
      else handles.push(await writeCopy(folder, "copy", file.name, (output) => write(file, output)));
    } catch (error) {
      files.push(file);
      progress?.(`${file.name} could not be copied (${errorName(error) || "error"}); it lasts this visit only`);
    }
    done += file.size;
  }
  return { handles, files };
}

/** Unpacks the game's files out of zip and 7z files: to the private folder, or into memory where that refuses. */
export async function unpackPicked(archives: readonly File[], step?: ReportStep): Promise<PickedFiles> {
  if (archives.length === 0) return NOTHING_PICKED;
  const folder = await openForWriting().catch(() => null);
  const handles: FileSystemFileHandle[] = [];
  const files: File[] = [];

  async function keep(name: string, open: OpenEntry): Promise<void> {
    try {
      if (folder) {
        handles.push(await writeCopy(folder, "archive", name, async (output) => (await open()).pipeTo(output)));
        return;
      }
    } catch (error) {
      if (error instanceof CorruptArchiveError) return;
    }
    files.push(binaryFile(await new Response(await open()).blob(), name));
  }

  for (const [i, archive] of archives.entries()) {
    const unzip = { kind: "unzip", name: archive.name, n: i + 1, m: archives.length } as const;
    step?.(unzip);
    await unpackArchive(archive, {
      wanted: isWantedName,
      place(entry, _size, open) {
        step?.({ ...unzip, entry });
        return keep(entry, open);
      },
    });
  }
  return { handles, files };
}

/** Deletes those that are copies in the private folder; the player's own files are never touched. Never rejects. */
export async function discardCopies(handles: readonly FileSystemFileHandle[]): Promise<void> {
  for (const handle of handles) {
    try {
      const folder = await openFolder();
      const [subfolder] = (await folder.resolve(handle)) ?? [];
      if (subfolder) await folder.removeEntry(subfolder, { recursive: true });
    } catch {
      // The copy stays, and only takes up room.
    }
  }
}
