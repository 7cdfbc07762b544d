/** Writes the character of a single-player game, with its side files, into the save store. */

import type { Engine } from "../../engine/engine.ts";
import { errorMessage } from "../../lib/errors.ts";
import { nextTask } from "../../lib/next-task.ts";
import { saveBeforeExit } from "../../saves/save-exit.ts";
import { MAX_SAVE_BYTES, type SaveHeader } from "../../saves/save-header.ts";
import type { SideFiles } from "../../saves/save-store.ts";
import { pageFiles, withPersonalPage } from "../../saves/stash-pages.ts";
import { engineOf, type Shell } from "../state/shell.ts";
import { persistAutomap } from "./automap-file.ts";

/** The game's character is one that is written: an online game's is held by its server, an unnamed one by nobody. */
export const hasCharacterToSave = ({ game }: Shell): boolean => game.session !== null && game.hero.name !== "";

/** Resolves with the stored file's header, or with null and the reason in `lastSaveError`. Never rejects. */
export async function persistCurrentCharacter(shell: Shell): Promise<SaveHeader | null> {
  const { signal } = shell.game.latestGame;
  try {
    const bytes = saveCurrentCharacterBytes(shell);
    if (!bytes) return null;
    const header = await shell.saves.saveStore.put(bytes, shell.game.heroBorn, currentSideFiles(shell));
    // Cleared before the automap is written, so that a failure there stays on record.
    shell.saves.lastSaveError = "";
    shell.saves.heroError = "";
    // The automap is composed in a task of its own, not inside the store's completion.
    await nextTask();
    if (!signal.aborted) await persistAutomap(shell, header.name);
    shell.saves.savesWritten++;
    return header;
  } catch (error) {
    // The next game's hero has nothing to do with it.
    if (!signal.aborted) noteSaveError(shell, error);
    return null;
  }
}

/** Runs `exit` once the character is stored, or at once when there is none. Resolves false when the write failed. */
export function saveBeforeLeaving(shell: Shell, exit: () => unknown): Promise<boolean> {
  const { signal } = shell.game.latestGame;
  // An old message goes, so that the player sees a new failure come.
  shell.saves.heroError = "";
  return saveBeforeExit(
    async () => !hasCharacterToSave(shell) || persistCurrentCharacter(shell),
    // Asked for twice, the second exit would end the next game.
    () => signal.aborted || exit(),
  );
}

/**
 * Saves the character of a game that can't go on. If the store refuses him, the journal keeps him for the store's next
 * read. Resolves with the reason when both have failed.
 */
export async function keepHero(shell: Shell): Promise<string> {
  const { saves, game } = shell;
  if (!hasCharacterToSave(shell) || (await persistCurrentCharacter(shell))) return "";
  try {
    const bytes = saveCurrentCharacterBytes(shell);
    if (!bytes) return saves.heroError;
    saves.saveStore.putDuringUnload(bytes, game.heroBorn, currentSideFiles(shell));
    return "";
  } catch (error) {
    noteSaveError(shell, error);
    return saves.heroError;
  }
}

/** The live character's file. Synchronous, so that a closing tab can take it before the session is destroyed. */
export function saveCurrentCharacterBytes(shell: Shell): Uint8Array | null {
  if (!shell.game.session) return null;
  const { pages } = shell.stashPages;
  if (!pages) return saveCharacterBytesRaw(shell);
  try {
    const bytes = withPersonalPage(pages, () => saveCharacterBytesRaw(shell));
    if (pages.broken) shell.stashPages.error = "shared page not restored after save";
    return bytes;
  } catch (error) {
    shell.stashPages.error = `${errorMessage(error)}; save skipped`;
    noteSaveError(shell, error);
    return null;
  }
}

/** The files that are stored in one write with the bytes that `saveCurrentCharacterBytes` has just returned. */
export const currentSideFiles = ({ stashPages, game }: Shell): SideFiles =>
  stashPages.pages ? pageFiles(stashPages.pages, game.hero.name) : {};

/** The file as the engine writes it; null, with the reason in `lastSaveError`, when it can't. */
function saveCharacterBytesRaw(shell: Shell): Uint8Array | null {
  const file = composeSave(engineOf(shell));
  if ("bytes" in file) return file.bytes;
  shell.saves.lastSaveError = `save failed (${file.error})`;
  shell.saves.heroError = shell.saves.lastSaveError;
  return null;
}

export const composeSave = (engine: Engine): { bytes: Uint8Array; length: number } | { error: number } =>
  engine.withScratch(MAX_SAVE_BYTES, (buffer) => {
    const length = engine.call("q9_session_save_q9s", BigInt(buffer), MAX_SAVE_BYTES);
    return length > 0
      ? { bytes: engine.copy(buffer, length), length }
      : { error: engine.call("q9_session_save_q9s_error") };
  });

export function countSave({ saves }: Shell): void {
  saves.savesWritten++;
  saves.lastSaveError = "";
  saves.heroError = "";
}

export function noteSaveError({ saves }: Shell, error: unknown): void {
  saves.lastSaveError = String(error);
  saves.heroError = errorMessage(error) || String(error);
}
