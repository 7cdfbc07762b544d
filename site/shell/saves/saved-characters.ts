/** What character selection does with a stored character: play, convert, delete and import. */
import { MAX_CHARACTERS } from "../../engine/values.ts";
import { type CharacterCard, ROSTER_FULL } from "../../front-end/characters/character-card.ts";
import { errorMessage } from "../../lib/errors.ts";
import { type DeleteResult, deleteAndRefreshCharacter } from "../../saves/character-delete-store.ts";
import { importCharacterFiles } from "../../saves/character-import.ts";
import { MAX_SAVE_BYTES, readSaveHeader } from "../../saves/save-header.ts";
import type { SaveStore } from "../../saves/save-store.ts";
import { hasGame } from "../game/session-lifecycle.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { startGame } from "./start-game.ts";

/** Asks the store anew, since another tab may have made a hero. */
export const rosterIsFull = async ({ saves }: Shell): Promise<boolean> =>
  (await saves.saveStore.list().catch(() => [])).length >= MAX_CHARACTERS;

/** Shows a new listing of the store, unless the player has gone on to the realm's list meanwhile. */
function showCharacters({ saves, frontEnd }: Shell, characters: readonly CharacterCard[]): void {
  if (saves.realmSelect) return;
  saves.savedCharacters = characters;
  frontEnd.charSelect.object?.setCharacters(characters);
}

/**
 * Runs `work` while no other tab can play the character, and after what was begun before: whoever converts a character
 * and plays him at once starts from the new file. A game that `work` starts keeps the lock.
 */
export function withCharacter<T>(shell: Shell, name: string, work: () => Promise<T>): Promise<T> {
  const { saves, game } = shell;
  const result = saves.characterWork.then(async () => {
    if (hasGame(shell)) throw new Error(`${game.hero.name} is being played`);
    if (!(await saves.lock.claim(name))) throw new Error(`${name} is being played in another tab`);
    try {
      return await work();
    } finally {
      if (!hasGame(shell)) await saves.lock.release();
    }
  });
  saves.characterWork = result.catch(() => {});
  return result;
}

/** Returns a handler that shows why something failed, if the player is still there. */
function showError({ frontEnd, screenVisit }: Shell): (error: unknown) => void {
  return (error) => {
    if (!screenVisit.aborted) frontEnd.charSelectError = errorMessage(error);
  };
}

export function playSavedCharacter(shell: Shell, name: string): Promise<void> {
  const { game, saves, screenVisit } = shell;
  return withCharacter(shell, name, async () => {
    const stored = await saves.saveStore.getCharacter(name);
    if (screenVisit.aborted) return;
    if (!stored) throw noSavedCharacter(name);
    const { playerClass = 0, difficulty = 0 } = readSaveHeader(stored.bytes) ?? {};
    game.lastLoad = { attempted: false, pending: true, rc: null, bytes: stored.bytes.length };
    startGame(shell, { name, playerClass, difficulty, stored });
  }).catch(showError(shell));
}

const noSavedCharacter = (name: string) => new Error(`no saved character named ${name}`);

/** Has the engine rewrite a classic character's file as an expansion character's. */
export function convertSavedCharacter(shell: Shell, name: string): Promise<void> {
  const { saveStore } = shell.saves;
  return withCharacter(shell, name, async () => {
    const stored = await saveStore.getCharacter(name);
    if (!stored) throw noSavedCharacter(name);
    const converted = convertFile(shell, name, stored.bytes);
    if (typeof converted === "number") throw new Error(`convert failed (${converted})`);
    await saveStore.put(converted, stored.born);
    showCharacters(shell, await saveStore.list());
  }).catch(showError(shell));
}

/** Returns the new file, or the engine's code for a refusal. */
function convertFile(shell: Shell, name: string, bytes: Uint8Array): Uint8Array | number {
  const engine = engineOf(shell);
  const { difficulty = 0 } = readSaveHeader(bytes) ?? {};
  engine.call("q9_session_set_character_name", name);
  return engine.withBytes(bytes, (input) =>
    engine.withScratch(MAX_SAVE_BYTES, (output) => {
      const [from, to] = [BigInt(input), BigInt(output)];
      const length = engine.call("q9_session_convert_expansion", from, bytes.length, difficulty, to, MAX_SAVE_BYTES);
      return length > 0 ? engine.copy(output, length) : length;
    }),
  );
}

/** A character that another tab plays is not deleted: that tab's next autosave would bring it back. */
export async function deleteSavedCharacter(shell: Shell, name: string): Promise<DeleteResult> {
  const { saves, frontEnd } = shell;
  const result = await withCharacter(shell, name, () => deleteAndRefreshCharacter(saves.saveStore, name)).catch(
    (error): DeleteResult => ({ status: "delete-failed", error: errorMessage(error) }),
  );
  frontEnd.charSelectError = result.status === "deleted" ? "" : result.error;
  if (result.status === "deleted") showCharacters(shell, result.characters);
  if (result.status === "refresh-failed") {
    showCharacters(
      shell,
      saves.savedCharacters.filter((card) => card.name !== name),
    );
  }
  return result;
}

/** Imports dropped or picked files. A stored character is never replaced. */
export async function importDroppedFiles(shell: Shell, fileList: Iterable<File>): Promise<void> {
  const { screen, screenVisit, frontEnd } = shell;
  if (screen !== SCREEN.SELECT) return;
  const error = await importFiles(shell, [...fileList]).catch(errorMessage);
  if (!screenVisit.aborted) frontEnd.charSelectError = error;
}

/** Resolves with the error text, empty on success. */
async function importFiles(shell: Shell, files: readonly File[]): Promise<string> {
  const { saveStore: store, realmSelect } = shell.saves;
  if (realmSelect) return "character files can only be imported in single player";
  if (await rosterIsFull(shell)) return ROSTER_FULL;
  // Another tab may play a new hero of this name whom it hasn't stored yet.
  const put: SaveStore["put"] = (bytes, born) =>
    withCharacter(shell, readSaveHeader(bytes)!.name, () => store.put(bytes, born));
  const result = await importCharacterFiles(files, { store: { ...store, put }, confirmOverwrite: () => false });
  if (result.status === "error") return result.error;
  if (result.status === "cancelled") return `a character named ${result.name} already exists`;
  showCharacters(shell, await store.list());
  return "";
}
