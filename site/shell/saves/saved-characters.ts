/** What character selection does with a stored character: play, convert, delete and import. */
import { MAX_CHARACTERS } from "../../engine/values.ts";
import { type CharacterCard, ROSTER_FULL } from "../../front-end/characters/character-card.ts";
import { errorMessage } from "../../lib/errors.ts";
import { type DeleteResult, deleteAndRefreshCharacter } from "../../saves/character-delete-store.ts";
import { importCharacterFiles } from "../../saves/character-import.ts";
import { MAX_SAVE_BYTES } from "../../saves/save-header.ts";
import { SCREEN } from "../state/screens.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { startGame } from "./start-game.ts";

const listed = ({ saves }: Shell, name: string) => saves.savedCharacters.find((card) => card.name === name);
/** Asks the store anew, since another tab may have made a hero. */
export const rosterIsFull = async ({ saves }: Shell): Promise<boolean> =>
  (await saves.saveStore.list().catch(() => [])).length >= MAX_CHARACTERS;

const inOtherTab = (name: string) => `${name} is being played in another tab`;

/** Shows a new listing of the store, unless the player has gone on to the realm's list meanwhile. */
function showCharacters({ saves, frontEnd }: Shell, characters: readonly CharacterCard[]): void {
  if (saves.realmSelect) return;
  saves.savedCharacters = characters;
  frontEnd.charSelect.object?.setCharacters(characters);
}

/**
 * Runs `work` while no other tab can play the character, and shows the error text that it resolves or rejects with.
 * The lock is kept when a game has started meanwhile.
 */
async function withCharacter(shell: Shell, name: string, work: () => Promise<string | undefined>): Promise<void> {
  const { lock } = shell.saves;
  const error = (await lock.claim(name)) ? await work().catch(String) : inOtherTab(name);
  if (error) shell.frontEnd.charSelectError = error;
  if (shell.screen !== SCREEN.GAME) await lock.release();
}

export function playSavedCharacter(shell: Shell, name: string): Promise<void> {
  const { game, saves, frontEnd } = shell;
  const asked = frontEnd.charSelect.object;
  return withCharacter(shell, name, async () => {
    const bytes = await saves.saveStore.get(name);
    if (shell.screen !== SCREEN.SELECT || frontEnd.charSelect.object !== asked) return;
    if (!bytes) return `no saved character named ${name}`;
    const card = listed(shell, name);
    game.chosenName = name;
    game.heroBorn = undefined;
    game.chosenClass = card?.playerClass ?? 0;
    game.loadDifficulty = card?.difficulty ?? 0;
    game.pendingLoad = bytes;
    game.lastLoad = { attempted: false, pending: true, rc: null, bytes: bytes.length };
    startGame(shell);
  });
}

/** Has the engine rewrite a classic character's file as an expansion character's. */
export function convertSavedCharacter(shell: Shell, name: string): Promise<void> {
  const { saveStore } = shell.saves;
  return withCharacter(shell, name, async () => {
    const bytes = await saveStore.get(name);
    const card = listed(shell, name);
    if (!bytes || !card) throw new Error(`no saved character named ${name}`);
    const converted = convertFile(shell, bytes, card);
    if (typeof converted === "number") return `convert failed (${converted})`;
    await saveStore.put(converted);
    showCharacters(shell, await saveStore.list());
  });
}

/** Returns the new file, or the engine's code for a refusal. */
function convertFile(shell: Shell, bytes: Uint8Array, { name, difficulty = 0 }: CharacterCard): Uint8Array | number {
  const engine = engineOf(shell);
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
  const result: DeleteResult = (await saves.lock.claim(name))
    ? await deleteAndRefreshCharacter(saves.saveStore, name)
    : { status: "delete-failed", error: inOtherTab(name) };
  await saves.lock.release();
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
  if (shell.screen !== SCREEN.SELECT) return;
  shell.frontEnd.charSelectError = await importFiles(shell, [...fileList]).catch(errorMessage);
}

/** Resolves with the error text, empty on success. */
async function importFiles(shell: Shell, files: readonly File[]): Promise<string> {
  const { saveStore: store, realmSelect } = shell.saves;
  if (realmSelect) return "character files can only be imported in single player";
  if (await rosterIsFull(shell)) return ROSTER_FULL;
  const result = await importCharacterFiles(files, { store, confirmOverwrite: () => false });
  if (result.status === "error") return result.error;
  if (result.status === "cancelled") return `a character named ${result.name} already exists`;
  showCharacters(shell, await store.list());
  return "";
}
