/** Brings a player's own character file, with its stash page files, into the save store. */
import { saveChecksum } from "../engine/records/engine-files.ts";
import { MAX_SAVE_BYTES, MIN_SAVE_BYTES, readSaveHeader, type SaveHeader } from "./save-header.ts";
import type { SaveStore } from "./save-store.ts";
import { isSideKey, SHARED_STASH_KEY, stashPagesKey } from "./side-keys.ts";

export const q9sChecksum = saveChecksum;

export type Validation =
  { readonly ok: true; readonly header: SaveHeader } | { readonly ok: false; readonly error: string };

function validateQ9s(bytes: Uint8Array): Validation {
  const refuse = (error: string): Validation => ({ ok: false, error });
  if (bytes.length < MIN_SAVE_BYTES) return refuse("not a .q9s file (too small)");
  const header = readSaveHeader(bytes);
  if (!header) return refuse("not a .q9s file (bad signature)");
  if (header.size !== bytes.length)
    return refuse(`bad .q9s size (header says ${header.size}, file is ${bytes.length})`);
  if (header.checksum !== q9sChecksum(bytes)) return refuse("bad .q9s checksum");
  if (!header.name) return refuse("the .q9s has no character name");
  if (isSideKey(header.name)) return refuse("the .q9s has a reserved character name");
  return { ok: true, header };
}

export type OfferedFile = Pick<File, "name" | "size" | "arrayBuffer">;

export interface ImportOptions {
  readonly store: Pick<SaveStore, "getCharacter" | "put" | "getAux" | "putAux">;
  /** Asked before a stored character is replaced, with its name, and before the shared stash is, with its key. */
  confirmOverwrite?(name: string): boolean | Promise<boolean>;
}

export type ImportResult =
  | { readonly status: "imported"; readonly name: string; readonly header: SaveHeader }
  | { readonly status: "cancelled"; readonly name: string }
  | { readonly status: "error"; readonly error: string };

const bytesOf = async (file: OfferedFile) => new Uint8Array(await file.arrayBuffer());
const hasExtension = ({ name }: OfferedFile, extension: string) => name.toLowerCase().endsWith(extension);

/** Imports the first character file of those offered. Rejects when the store fails. */
export async function importCharacterFiles(
  files: readonly OfferedFile[],
  { store, confirmOverwrite = () => true }: ImportOptions,
): Promise<ImportResult> {
  const character = files.find((file) => hasExtension(file, ".q9s"));
  if (!character) return { status: "error", error: "no .q9s file was provided" };
  if (character.size > MAX_SAVE_BYTES) {
    return { status: "error", error: `not a .q9s file (larger than ${MAX_SAVE_BYTES} bytes)` };
  }
  const bytes = await bytesOf(character);
  const validation = validateQ9s(bytes);
  if (!validation.ok) return { status: "error", error: validation.error };

  const { header } = validation;
  const { name } = header;
  const stored = await store.getCharacter(name);
  if (stored && !(await confirmOverwrite(name))) return { status: "cancelled", name };
  await store.put(bytes, stored?.born ?? Date.now());
  for (const file of files) {
    if (hasExtension(file, ".q9x")) await store.putAux(stashPagesKey(name), await bytesOf(file));
    if (!hasExtension(file, ".sss")) continue;
    const mayWrite = !(await store.getAux(SHARED_STASH_KEY)) || (await confirmOverwrite(SHARED_STASH_KEY));
    if (mayWrite) await store.putAux(SHARED_STASH_KEY, await bytesOf(file));
  }
  return { status: "imported", name, header };
}
