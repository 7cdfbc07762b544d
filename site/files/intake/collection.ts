/** All files that the player has given on this visit: judged, sorted into roles and remembered for the next. */
import { type ArchiveMount, ORDER, type Role, roleFile, roleNamed } from "../archive-roles.ts";
import { isCoffrelFile } from "../coffrel-files.ts";
import { type Classification, classify, type KnownMpqs, problemOf } from "./archive-checklist.ts";
import { extractInnerPatch, type FileInfo, inspect } from "./byo-detect.ts";
import type { PickedFiles, ReportStep } from "./picked-files.ts";
import { discardCopies } from "./private-folder.ts";
import { readRemembered, remember } from "./remembered.ts";
import { knownMpqs, patchShim } from "./served-patch.ts";

interface Incoming {
  readonly file: File;
  readonly handle?: FileSystemFileHandle;
}

export interface CollectionEntry extends Incoming {
  /** The key of the file that the player gave. */
  readonly key: string;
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
    isForeign: false,
    patch: { level: "missing" },
    busy: 0,
  };
  const entries: CollectionEntry[] = [];
  const coffrel = new Map<string, File>();
  const coffrelHandles = new Map<string, FileSystemFileHandle>();
  /** The last upload that brought each file, by the file's key. */
  const uploads = new Map<string, number>();
  let uploadCount = 0;
  /** Handles that were taken in; those that turn out not to be worth keeping are discarded. */
  const takenHandles = new Set<FileSystemFileHandle>();
  let known: KnownMpqs = { patch_q9: [] };

  async function take({ file, handle }: Incoming, key: string): Promise<void> {
    if (isCoffrelFile(file.name)) {
      coffrel.set(file.name.toLowerCase(), file);
      if (handle) coffrelHandles.set(file.name.toLowerCase(), handle);
      return;
    }
    const info = await inspect(file);
    const patch = isInstaller(info) ? await extractInnerPatch(file, info).catch(() => null) : null;
    entries.push({ key, file, info, ...(handle && { handle }) });
    if (patch) entries.push({ key, file: patch, info: patch.info, from: patch.from });
  }

  async function takeOnce(incoming: Incoming, upload: number): Promise<void> {
    const key = keyOf(incoming.file);
    const isKnown = uploads.has(key);
    uploads.set(key, upload);
    if (isKnown) return;
    try {
      await take(incoming, key);
    } catch (error) {
      // The player is asked to choose it again.
      uploads.delete(key);
      throw error;
    }
    if (incoming.handle) takenHandles.add(incoming.handle);
  }

  /** The entry that fills a role. */
  function winner(role: Role): CollectionEntry | undefined {
    const info = state.slots.find((slot) => slot.role === role)?.file;
    return entries.find((entry) => entry.info === info);
  }

  /** Of the good copies of an archive the first here is used: a patch that the host knows, else the one given last. */
  function bestFirst(): CollectionEntry[] {
    const uploadOf = ({ key }: CollectionEntry) => uploads.get(key) ?? 0;
    const isVerified = ({ info }: CollectionEntry) =>
      info.kind === "mpq" && known.patch_q9.some((row) => row.compat === "verified" && row.sha256 === info.sha256);
    return entries.toSorted((a, b) => Number(isVerified(b)) - Number(isVerified(a)) || uploadOf(b) - uploadOf(a));
  }

  async function fold(): Promise<void> {
    known = await knownMpqs();
    const infos = bestFirst().map((entry) => entry.info);
    Object.assign(state, classify(infos, known));

    const shim = winner("patch_q9") && (await patchShim());
    const files = new Map(ORDER.flatMap((role) => (winner(role) ? [[role, winner(role)!.file] as const] : [])));
    state.files = shim ? files.set("patch_q9", shim) : files;
  }

  /** What fills a role on the next visit: the best good copy that can be remembered. */
  const lastingFile = (role: Role): CollectionEntry | undefined =>
    bestFirst().find(
      ({ key, info }) =>
        info.kind === "mpq" &&
        info.role === role &&
        !problemOf(info) &&
        // The patch out of an installer comes back with it.
        entries.some((entry) => entry.key === key && entry.handle),
    );

  /** Of several copies of one archive only the lasting one is kept, so that they don't pile up. */
  function handlesToKeep(): FileSystemFileHandle[] {
    const worthKeeping = bestFirst().filter(({ key, info }) => {
      const role = isInstaller(info) ? "patch_q9" : info.kind === "mpq" && info.role;
      return role && (lastingFile(role)?.key ?? key) === key;
    });
    return [...worthKeeping.flatMap((entry) => entry.handle ?? []), ...coffrelHandles.values()];
  }

  /**
   * Of the remembered handles some wait for the player's permission or for their disk, and others are another tab's.
   * Each stays until the next visit has another file for its role or, where that isn't known, for every role.
   */
  async function isStillNeeded(handle: FileSystemFileHandle): Promise<boolean> {
    if (isCoffrelFile(handle.name)) return !coffrelHandles.has(handle.name.toLowerCase());
    const role = roleNamed(handle.name);
    if ((role ? [role] : ORDER).every(lastingFile)) return false;
    const file = await handle.getFile().catch(() => null);
    return !file || !entries.some((entry) => entry.key === keyOf(file) && entry.handle);
  }

  async function rememberHandles(): Promise<void> {
    const others: FileSystemFileHandle[] = [];
    for (const handle of await readRemembered()) if (await isStillNeeded(handle)) others.push(handle);
    const kept = handlesToKeep();
    const unused = [...takenHandles].filter((handle) => !kept.includes(handle));
    if (!(await remember([...kept, ...others]))) return;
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

    async add({ handles, files }: PickedFiles, step?: ReportStep): Promise<Readonly<CollectionState>> {
      state.busy++;
      const wasReady = state.ready;
      const upload = ++uploadCount;
      const given = [...handles, ...files];
      const unreadable: string[] = [];
      try {
        for (const [i, item] of given.entries()) {
          step?.({ kind: "process", name: item.name, n: i + 1, m: given.length });
          // It may have moved or changed since it was given, perhaps on an earlier visit.
          await open(item)
            .then((incoming) => takeOnce(incoming, upload))
            .catch(() => unreadable.push(item.name));
        }
        await fold();
        // An upload that completes the archives needs none of these.
        if (unreadable.length > 0 && (wasReady || !state.ready))
          step?.({ kind: "error", text: unreadableText(unreadable) });
        rememberHandles().catch(() => {});
        return state;
      } finally {
        state.busy--;
      }
    },

    mounts: (): ArchiveMount[] =>
      [...(state.files ?? [])].map(([role, blob]) => ({ f: roleFile(role), size: blob.size, blob })),
  };
}

const keyOf = ({ name, size, lastModified }: File) => [name, size, lastModified].join(":");
const isInstaller = (info: FileInfo) => info.kind === "mpq" && info.installer === true;

const open = async (given: FileSystemFileHandle | File): Promise<Incoming> =>
  "getFile" in given ? { file: await given.getFile(), handle: given } : { file: given };

const unreadableText = ([name, ...others]: readonly string[]) =>
  others.length === 0
    ? `${name} could not be read. Choose it again.`
    : `${name} and ${others.length} more could not be read. Choose them again.`;
