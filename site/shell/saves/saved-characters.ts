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

/** Says below the cards why it failed, or takes an earlier error away; nothing if the player has left meanwhile. */
async function showOutcome({ frontEnd, screenVisit }: Shell, work: Promise<unknown>): Promise<void> {
  const error = await work.then(() => "", errorMessage);
  if (!screenVisit.aborted) frontEnd.charSelectError = error;
}

export function playSavedCharacter(shell: Shell, name: string): Promise<void> {
  const { game, saves, screenVisit } = shell;
  const work = withCharacter(shell, name, async () => {
    const stored = await saves.saveStore.getCharacter(name);
    if (screenVisit.aborted) return;
    if (!stored) throw noSavedCharacter(name);
    const { playerClass = 0, difficulty = 0 } = readSaveHeader(stored.bytes) ?? {};
    game.lastLoad = { attempted: false, pending: true, rc: null, bytes: stored.bytes.length };
    startGame(shell, { name, playerClass, difficulty, stored });
  });
  return showOutcome(shell, work);
}

const noSavedCharacter = (name: string) => new Error(`no saved character named ${name}`);

/** Has the engine rewrite a classic character's file as an expansion character's. Doing so twice is no failure. */
export function convertSavedCharacter(shell: Shell, name: string): Promise<void> {
  const { saveStore } = shell.saves;
  const work = withCharacter(shell, name, async () => {
    const stored = await saveStore.getCharacter(name);
    if (!stored) throw noSavedCharacter(name);
    const isDone = readSaveHeader(stored.bytes)?.expansion;
    if (!isDone) await saveStore.put(convertFile(shell, name, stored.bytes), stored.born);
    showCharacters(shell, await saveStore.list());
  });
  return showOutcome(shell, work);
}

function convertFile(shell: Shell, name: string, bytes: Uint8Array): Uint8Array {
  const engine = engineOf(shell);
  const { difficulty = 0 } = readSaveHeader(bytes) ?? {};
  engine.call("q9_session_set_character_name", name);
  return engine.withBytes(bytes, (input) =>
    engine.withScratch(MAX_SAVE_BYTES, (output) => {
      const [from, to] = [BigInt(input), BigInt(output)];
      const length = engine.call("q9_session_convert_expansion", from, bytes.length, difficulty, to, MAX_SAVE_BYTES);
      if (length <= 0) throw new Error(`convert failed (${length})`);
      return engine.copy(output, length);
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
  if (result.status === "delete-failed") {
    const characters = await saves.saveStore.list().catch(() => saves.savedCharacters);
    showCharacters(shell, characters);
  }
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
  if (shell.screen === SCREEN.SELECT) await showOutcome(shell, importFiles(shell, [...fileList]));
}

async function importFiles(shell: Shell, files: readonly File[]): Promise<void> {
  const { saveStore: store, realmSelect } = shell.saves;
  if (realmSelect) throw new Error("character files can only be imported in single player");
  // Another tab may play a new hero of this name whom it hasn't stored yet.
  const put: SaveStore["put"] = (bytes, born, side) =>
    withCharacter(shell, readSaveHeader(bytes)!.name, async () => {
      if (await rosterIsFull(shell)) throw new Error(ROSTER_FULL);
      return store.put(bytes, born, side);
    });
  const refusals = await importCharacterFiles(files, { ...store, put });
  showCharacters(shell, await store.list());
  if (refusals) throw new Error(refusals);
}
