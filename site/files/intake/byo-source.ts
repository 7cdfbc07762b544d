/** The ways in which the player gives files: the browser's pickers, a plain file input, and drag and drop. */
import { chooseFiles } from "../../lib/choose-files.ts";
import { isArchiveName } from "./byo-archive.ts";
import { errorName, OCTET_STREAM } from "./file-bytes.ts";
import {
  isWantedName,
  joinPicked,
  NOTHING_PICKED,
  type PickedFiles,
  type ReportProgress,
  type ReportStep,
} from "./picked-files.ts";
import { stashFiles, unpackPicked } from "./private-folder.ts";

export interface PickOptions {
  readonly progress?: ReportProgress;
  readonly step?: ReportStep;
}

const EXTENSIONS = [".mpq", ".exe", ".zip", ".7z"];
const FOLDER_DEPTH = 3;

const isWanted = ({ name }: { readonly name: string }) => isWantedName(name);
const isArchive = ({ name }: { readonly name: string }) => isArchiveName(name);
const isPlain = (file: { readonly name: string }) => !isArchive(file);
const isCancelled = (error: unknown) => errorName(error) === "AbortError";

/** Android's chooser greys out every file of a type that it doesn't know. */
const acceptedFiles = () => (/android/i.test(navigator.userAgent) ? "" : EXTENSIONS.join());

let pickerIsOpen = false;

/** Resolves with undefined where the browser has no such picker or refuses it, with null when the player cancels. */
async function handlesFrom<T>(pick: () => Promise<T> | undefined): Promise<T | null | undefined> {
  // The second click of a double click.
  if (pickerIsOpen) return null;
  pickerIsOpen = true;
  try {
    return await pick();
  } catch (error) {
    return isCancelled(error) ? null : undefined;
  } finally {
    pickerIsOpen = false;
  }
}

export async function pickFiles(options: PickOptions = {}): Promise<PickedFiles> {
  const types = [{ description: "Quorvath archives", accept: { [OCTET_STREAM]: EXTENSIONS } }];
  const handles = await handlesFrom(() => window.showOpenFilePicker?.({ multiple: true, types }));
  if (handles) {
    const archives = await Promise.all(handles.filter(isArchive).map((handle) => handle.getFile()));
    return joinPicked({ handles: handles.filter(isPlain) }, await unpackPicked(archives, options.step));
  }
  const chosen = handles === null ? null : await chooseFiles({ accept: acceptedFiles() });
  if (!chosen) return NOTHING_PICKED;
  const unpacked = await unpackPicked(chosen.filter(isArchive), options.step);
  return joinPicked(unpacked, await keepFiles(chosen.filter(isWanted), options));
}

export async function pickFolder(options: PickOptions = {}): Promise<PickedFiles> {
  const folder = await handlesFrom(() => window.showDirectoryPicker?.());
  if (folder) {
    options.step?.({ kind: "reading" });
    return joinPicked({ handles: await walkFolder(folder) });
  }
  const chosen = folder === null ? null : await chooseFiles({ webkitdirectory: true });
  return chosen ? keepFiles(chosen.filter(isWanted), options) : NOTHING_PICKED;
}

/** Takes no zip or 7z file, and makes no copies. */
export async function fromDrop(dataTransfer: DataTransfer, step?: ReportStep): Promise<PickedFiles> {
  if (!dataTransfer.items) return joinPicked({ files: [...dataTransfer.files].filter(isWanted) });
  // The browser empties the items when the drop event ends, so all are asked before the first wait.
  const dropped = [...dataTransfer.items]
    .filter((item) => item.kind === "file")
    .map((item) => ({
      handle: item.getAsFileSystemHandle?.().catch(() => null),
      entry: item.webkitGetAsEntry?.(),
      file: item.getAsFile(),
    }));

  if (dropped.length === 0) return NOTHING_PICKED;

  const archive = dropped.find(({ file }) => file && isArchive(file))?.file;
  if (archive) step?.({ kind: "error", text: `To unpack ${archive.name}, choose it with CHOOSE FILES.` });
  const parts: Partial<PickedFiles>[] = [];
  for (const { handle: pendingHandle, entry, file } of dropped) {
    const handle = await pendingHandle;
    if (handle?.kind === "directory" || entry?.isDirectory) step?.({ kind: "reading" });
    if (handle) parts.push({ handles: handle.kind === "file" ? [handle].filter(isWanted) : await walkFolder(handle) });
    else if (entry) parts.push({ files: await walkEntry(entry) });
    else if (file) parts.push({ files: [file].filter(isWanted) });
  }
  return joinPicked(...parts);
}

/** For a subfolder that the player may not read, like the system's own ones on every disk: it has no game files. */
const nothingFound = () => [];

async function walkFolder(folder: FileSystemDirectoryHandle, depth = FOLDER_DEPTH): Promise<FileSystemFileHandle[]> {
  const found: FileSystemFileHandle[] = [];
  for await (const child of folder.values()) {
    if (child.kind === "file" && isWanted(child)) found.push(child);
    if (child.kind === "directory" && depth > 0) {
      found.push(...(await walkFolder(child, depth - 1).catch(nothingFound)));
    }
  }
  return found;
}

/** The same for the older interface of dropped files. */
async function walkEntry(entry: FileSystemEntry, depth = FOLDER_DEPTH): Promise<File[]> {
  if (entry.isFile) {
    if (!isWanted(entry)) return [];
    return [await new Promise<File>((resolve, reject) => (entry as FileSystemFileEntry).file(resolve, reject))];
  }
  if (depth === 0) return [];
  const reader = (entry as FileSystemDirectoryEntry).createReader();
  const nextBatch = () => new Promise<FileSystemEntry[]>((resolve, reject) => reader.readEntries(resolve, reject));
  const children: FileSystemEntry[] = [];
  for (let batch = await nextBatch(); batch.length > 0; batch = await nextBatch()) children.push(...batch);
  const walk = (child: FileSystemEntry) => {
    const found = walkEntry(child, depth - 1);
    return child.isDirectory ? found.catch(nothingFound) : found;
  };
  return (await Promise.all(children.map(walk))).flat();
}

/** A browser without pickers can remember a file only by copying it. */
async function keepFiles(files: readonly File[], { progress, step }: PickOptions): Promise<PickedFiles> {
  const uncopied = { handles: [], files };
  if (files.length === 0 || window.showOpenFilePicker || window.showDirectoryPicker) return uncopied;
  return stashFiles(files, progress, step).catch(() => uncopied);
}
