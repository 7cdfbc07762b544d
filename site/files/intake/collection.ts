/** All files that the player has given on this visit: judged, sorted into roles and remembered for the next. */
import { type ArchiveMount, ORDER, type Role, roleFile } from "../archive-roles.ts";
import { isCoffrelFile } from "../coffrel-files.ts";
import { extractInnerPatch, type FileInfo, inspect } from "./byo-detect.ts";
import { type Classification, classify } from "./classify.ts";
import type { PickedFiles, ReportStep } from "./picked-files.ts";
import { discardCopies } from "./private-folder.ts";
import { awaitingPermission, remember } from "./remembered.ts";
import { knownMpqs, patchShim } from "./served-patch.ts";

interface Incoming {
  readonly file: File;
  readonly handle?: FileSystemFileHandle;
}

export interface CollectionEntry extends Incoming {
  readonly info: FileInfo;
  /** The installer that this patch was lifted out of. */
  readonly from?: string;
}

export interface CollectionState extends Classification {
  /** The number of `add` calls that are running. */
  busy: number;
  /** What to mount for each role. */
  files?: ReadonlyMap<Role, File>;
}

export type Collection = ReturnType<typeof createCollection>;

export function createCollection() {
  const state: CollectionState = {
    slots: [],
    issues: [],
    missing: [],
    ready: false,
    patch: { level: "missing" },
    busy: 0,
  };
  const entries: CollectionEntry[] = [];
  const coffrel = new Map<string, File>();
  const coffrelHandles = new Map<string, FileSystemFileHandle>();
  const seenKeys = new Set<string>();
  /** Handles that were taken in; those that turn out not to be worth keeping are discarded. */
  const takenHandles = new Set<FileSystemFileHandle>();

  async function take({ file, handle }: Incoming): Promise<void> {
    if (isCoffrelFile(file.name)) {
      coffrel.set(file.name.toLowerCase(), file);
      if (handle) coffrelHandles.set(file.name.toLowerCase(), handle);
      return;
    }
    const info = await inspect(file);
    const patch = isInstaller(info) ? await extractInnerPatch(file, info).catch(() => null) : null;
    entries.push({ file, info, ...(handle && { handle }) });
    if (patch) entries.push({ file: patch, info: patch.info, from: patch.from });
  }

  async function takeOnce(incoming: Incoming): Promise<void> {
    const { name, size, lastModified } = incoming.file;
    const key = [name, size, lastModified].join(":");
    if (seenKeys.has(key)) return;
    seenKeys.add(key);
    try {
      await take(incoming);
    } catch (error) {
      // The player is asked to choose it again.
      seenKeys.delete(key);
      throw error;
    }
    if (incoming.handle) takenHandles.add(incoming.handle);
  }

  /** The entry that fills a role. */
  function winner(role: Role): CollectionEntry | undefined {
    const info = state.slots.find((slot) => slot.role === role)?.file;
    return entries.find((entry) => entry.info === info);
  }

  async function fold(): Promise<void> {
    const known = await knownMpqs();
    const isVerified = (info: FileInfo) =>
      info.kind === "mpq" && known.patch_q9.some((row) => row.compat === "verified" && row.sha256 === info.sha256);
    const infos = entries.map((entry) => entry.info);
    Object.assign(state, classify([...infos.filter(isVerified), ...infos.filter((info) => !isVerified(info))], known));

    const shim = winner("patch_q9") && (await patchShim());
    const files = new Map(ORDER.flatMap((role) => (winner(role) ? [[role, winner(role)!.file] as const] : [])));
    state.files = shim ? files.set("patch_q9", shim) : files;
  }

  /** Archives and installers. Of several copies of one archive only the one in use, so that copies don't pile up. */
  function handlesToKeep(): FileSystemFileHandle[] {
    const isRedundant = (entry: CollectionEntry, role: Role) => winner(role)?.handle && winner(role) !== entry;
    const worthKeeping = entries.filter((entry) => {
      const role = entry.info.kind === "mpq" ? entry.info.role : undefined;
      return role ? !isRedundant(entry, role) : isInstaller(entry.info);
    });
    return [...worthKeeping.flatMap((entry) => entry.handle ?? []), ...coffrelHandles.values()];
  }

  async function rememberHandles(): Promise<void> {
    // Files of the last visit that wait for the player's permission must stay on offer.
    const waiting = await awaitingPermission();
    const kept = handlesToKeep();
    const unused = [...takenHandles].filter((handle) => !kept.includes(handle));
    // A new file takes the place of a waiting one of its name, unless it is a bad copy.
    const refused = entries.filter(({ info }) => isBadCopy(info)).map((entry) => entry.handle);
    const replacing = kept.filter((handle) => !refused.includes(handle));
    const stillWaiting = waiting.filter(({ name }) => !replacing.some((handle) => handle.name === name));
    if (kept.length > 0 && !(await remember([...kept, ...stillWaiting]))) return;
    // A running `add` may still give a role to one of these, and tidies up itself.
    if (state.busy > 0) return;
    for (const handle of unused) takenHandles.delete(handle);
    await discardCopies(unused);
  }

  return {
    state: state as Readonly<CollectionState>,
    entries: entries as readonly CollectionEntry[],
    /** The files of the extra stash pages, by lower-case name. */
    coffrel: coffrel as ReadonlyMap<string, File>,
    winner,

    /** Rejects when a file can't be read; the files before it stay in the collection. */
    async add(picked: PickedFiles, step?: ReportStep): Promise<Readonly<CollectionState>> {
      state.busy++;
      try {
        const incoming = await incomingFiles(picked);
        for (const [i, item] of incoming.entries()) {
          step?.({ kind: "process", name: item.file.name, n: i + 1, m: incoming.length });
          await takeOnce(item);
        }
        await fold();
        void rememberHandles();
        return state;
      } finally {
        state.busy--;
      }
    },

    mounts: (): ArchiveMount[] =>
      [...(state.files ?? [])].map(([role, blob]) => ({ f: roleFile(role), size: blob.size, blob })),
  };
}

const isInstaller = (info: FileInfo) => info.kind === "mpq" && info.installer === true;
const isBadCopy = (info: FileInfo) => info.kind === "mpq" && (info.truncated || info.damaged !== undefined);

/** A handle whose file has moved or may not be read is left out. */
async function incomingFiles({ handles, files }: PickedFiles): Promise<Incoming[]> {
  const opened = await Promise.allSettled(handles.map(async (handle) => ({ handle, file: await handle.getFile() })));
  return [
    ...opened.flatMap((result) => (result.status === "fulfilled" ? [result.value] : [])),
    ...files.map((file) => ({ file })),
  ];
}
