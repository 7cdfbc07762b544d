/** Brings a player's own character files, with their stash page files, into the save store. */
import { saveChecksum } from "../engine/records/engine-files.ts";
import { errorMessage } from "../lib/errors.ts";
import { getOrCreate } from "../lib/memo.ts";
import { MAX_SAVE_BYTES, MIN_SAVE_BYTES, readSaveHeader } from "./save-header.ts";
import type { SaveStore } from "./save-store.ts";
import { isSideKey, SHARED_STASH_KEY, stashPagesKey } from "./side-keys.ts";

export const q9sChecksum = saveChecksum;

/** Returns what is wrong with a character file, or "". */
function flawOf(bytes: Uint8Array): string {
  if (bytes.length < MIN_SAVE_BYTES) return "not a .q9s file (too small)";
  const header = readSaveHeader(bytes);
  if (!header) return "not a .q9s file (bad signature)";
  if (header.size !== bytes.length) return `bad .q9s size (header says ${header.size}, file is ${bytes.length})`;
  if (header.checksum !== q9sChecksum(bytes)) return "bad .q9s checksum";
  if (!header.name) return "the .q9s has no character name";
  return isSideKey(header.name) ? "the .q9s has a reserved character name" : "";
}

export type OfferedFile = Pick<File, "name" | "size" | "arrayBuffer">;

const bytesOf = async (file: OfferedFile) => new Uint8Array(await file.arrayBuffer());
const hasExtension = ({ name }: OfferedFile, extension: string) => name.toLowerCase().endsWith(extension);

async function readCharacter(file: OfferedFile): Promise<Uint8Array> {
  if (file.size > MAX_SAVE_BYTES) throw new Error(`not a .q9s file (larger than ${MAX_SAVE_BYTES} bytes)`);
  const bytes = await bytesOf(file);
  const flaw = flawOf(bytes);
  if (flaw) throw new Error(flaw);
  return bytes;
}

/**
 * Imports all character files of those offered, and replaces nothing that is stored. Returns what was refused and why,
 * or "".
 */
export async function importCharacterFiles(
  files: readonly OfferedFile[],
  store: Pick<SaveStore, "getCharacter" | "put" | "getAux" | "putAux">,
): Promise<string> {
  const characters = files.filter((file) => hasExtension(file, ".q9s"));
  if (characters.length === 0) return "no .q9s file was provided";
  const isAlone = characters.length === 1;

  /** Beside several characters, a stash page file must have the name of its own. */
  function pagesOf(name: string, character: OfferedFile): OfferedFile | undefined {
    const names = [character.name.replace(/q9s$/i, "q9x"), stashPagesKey(name)].map((key) => key.toLowerCase());
    return files.find((file) => (isAlone ? hasExtension(file, ".q9x") : names.includes(file.name.toLowerCase())));
  }

  async function importCharacter(character: OfferedFile): Promise<void> {
    const bytes = await readCharacter(character);
    const { name } = readSaveHeader(bytes)!;
    if (await store.getCharacter(name)) {
      throw new Error(`a character ${isAlone ? `named ${name}` : "of that name"} already exists`);
    }
    const pages = pagesOf(name, character);
    await store.put(bytes, Date.now(), pages && { [stashPagesKey(name)]: await bytesOf(pages) });
  }

  let imported = 0;
  const refused = new Map<string, string[]>();
  for (const character of characters) {
    try {
      await importCharacter(character);
      imported++;
    } catch (error) {
      getOrCreate(refused, errorMessage(error), () => []).push(character.name);
    }
  }
  const shared = files.find((file) => hasExtension(file, ".sss"));
  if (shared && imported > 0 && !(await store.getAux(SHARED_STASH_KEY))) {
    await store.putAux(SHARED_STASH_KEY, await bytesOf(shared));
  }
  return [...refused].map(([reason, names]) => (isAlone ? reason : `${reason} (${names.join(", ")})`)).join("; ");
}
