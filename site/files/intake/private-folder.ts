/**
 * Copies in the browser's private file system, for files that have no handle to be remembered by. Each copy has a
 * numbered subfolder of its own, so writing one never touches another that is in use or remembered. No copy is deleted
 * while another page is open that may be reading or writing it.
 */
import { SITE_UPDATED, siteIsUpdated } from "../../lib/site-update.ts";
import { unpackArchive } from "./byo-archive.ts";
import { binaryFile, errorName } from "./file-bytes.ts";
import { ArchiveError, type OpenEntry, UNPACK_FAULTS, type UnpackFault } from "./packed-entry.ts";
import {
  isWantedName,
  NOTHING_PICKED,
  type PickedFiles,
  type ReportProgress,
  type ReportStep,
} from "./picked-files.ts";
import { readRemembered } from "./remembered.ts";

const FOLDER = "q9-byo";
/** The lock that every page with a front door shares for as long as it lives. */
const PAGES = "q9-byo-pages";
const SLICE_BYTES = 16 << 20;

const openFolder = async () => (await navigator.storage.getDirectory()).getDirectoryHandle(FOLDER, { create: true });

async function namesIn(folder: FileSystemDirectoryHandle): Promise<Set<string>> {
  const names = new Set<string>();
  for await (const name of folder.keys()) names.add(name);
  return names;
}

let joining: Promise<void> | undefined;

/** Sweeps the private folder unless another page is open, and counts this page as open from then on. Never rejects. */
export function joinPages(): Promise<void> {
  joining ??= join().catch(() => {});
  return joining;
}

async function join(): Promise<void> {
  await navigator.locks.request(
    PAGES,
    { ifAvailable: true },
    (lock) => lock && deleteForgottenCopies().catch(() => {}),
  );
  await new Promise<void>((resolve, reject) => {
    const holdWhileOpen = () => new Promise(() => resolve());
    navigator.locks.request(PAGES, { mode: "shared" }, holdWhileOpen).catch(reject);
  });
}

/** An upload that ended with its page leaves copies that nothing remembers. */
async function deleteForgottenCopies(): Promise<void> {
  const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle(FOLDER);
  const places = await Promise.all((await readRemembered()).map((handle) => folder.resolve(handle)));
  const kept = new Set(places.map((place) => place?.[0]));
  for (const name of await namesIn(folder)) {
    if (!kept.has(name)) await folder.removeEntry(name, { recursive: true }).catch(() => {});
  }
}

async function isOnlyPage(): Promise<boolean> {
  const { held = [] } = await navigator.locks.query();
  return held.filter(({ name }) => name === PAGES).length <= 1;
}

async function openForWriting(): Promise<FileSystemDirectoryHandle> {
  // Not awaited: a browser may ask the player, and the copies work without it.
  navigator.storage?.persist?.().catch(() => {});
  await joinPages();
  return openFolder();
}

/** The lock keeps two uploads or two tabs from taking the same number. */
const createSubfolder = (folder: FileSystemDirectoryHandle, prefix: string) =>
  navigator.locks.request(FOLDER, async () => {
    const taken = await namesIn(folder);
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

const notKept = (name: string, error: unknown) =>
  `${name} could not be copied (${errorName(error) || "error"}); it lasts this visit only`;

/** Returns the copies' handles, and the files that could not be copied. Rejects when there is no private folder. */
export async function stashFiles(
  given: readonly File[],
  progress?: ReportProgress,
  step?: ReportStep,
): Promise<PickedFiles> {
  const folder = await openForWriting();
  const total = given.reduce((sum, file) => sum + file.size, 0) || 1;
  // Firefox stores bytes twice as fast as a blob, and Chromium half as fast.
  const takesBytes = navigator.userAgent.includes("Firefox/");
  const handles: FileSystemFileHandle[] = [];
  const files: File[] = [];
  let done = 0;

  async function write(file: File, output: FileSystemWritableFileStream): Promise<void> {
    for (let at = 0; at < file.size; at += SLICE_BYTES) {
      const slice = file.slice(at, at + SLICE_BYTES);
      await output.write(takesBytes ? await slice.arrayBuffer() : slice);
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
      const text = notKept(file.name, error);
      progress?.(text);
      step?.({ kind: "error", text });
    }
    done += file.size;
  }
  return { handles, files };
}

const notUnpacked = (name: string, fault: UnpackFault) =>
  `${name} could not be unpacked: ${UNPACK_FAULTS[fault]}. Unpack it yourself and choose its files.`;

/** Unpacks the game's files out of zip and 7z files: to the private folder, or into memory where that refuses. */
export async function unpackPicked(archives: readonly File[], step?: ReportStep): Promise<PickedFiles> {
  if (archives.length === 0) return NOTHING_PICKED;
  const folder = await openForWriting().catch(() => null);
  const handles: FileSystemFileHandle[] = [];
  const files: File[] = [];

  async function keep(name: string, open: OpenEntry): Promise<void> {
    let refusal: unknown;
    try {
      if (folder) {
        handles.push(await writeCopy(folder, "archive", name, async (output) => (await open()).pipeTo(output)));
        return;
      }
    } catch (error) {
      if (error instanceof ArchiveError) throw error;
      refusal = error;
    }
    files.push(binaryFile(await new Response(await open()).blob(), name));
    if (refusal) step?.({ kind: "error", text: notKept(name, refusal) });
  }

  for (const [i, archive] of archives.entries()) {
    const unzip = { kind: "unzip", name: archive.name, n: i + 1, m: archives.length } as const;
    step?.(unzip);
    const fault = await unpackArchive(archive, {
      wanted: isWantedName,
      place(entry, _size, open) {
        step?.({ ...unzip, entry });
        return keep(entry, open);
      },
    });
    if (fault) step?.({ kind: "error", text: siteIsUpdated() ? SITE_UPDATED : notUnpacked(archive.name, fault) });
  }
  return { handles, files };
}

/** Deletes those that are copies in the private folder; the player's own files are never touched. Never rejects. */
export async function discardCopies(handles: readonly FileSystemFileHandle[]): Promise<void> {
  for (const handle of handles) {
    try {
      if (!(await isOnlyPage())) return;
      const folder = await openFolder();
      const [subfolder] = (await folder.resolve(handle)) ?? [];
      if (subfolder) await folder.removeEntry(subfolder, { recursive: true });
    } catch {
      // The copy takes up room until a later visit.
    }
  }
}
