/**
 * What happens when the page goes away: the browser asks first if a game's keys may have closed it. Then the character is
 * saved, the game is left, and the sound stops.
 */

import { flushUnloadLeave } from "../../online/skar-game-life.ts";
import { installUnloadAutosave } from "../../saves/unload-autosave.ts";
import { closeGameSounds } from "../audio/game-sounds.ts";
import { destroyNativeSession } from "../game/session-lifecycle.ts";
import { SCREEN } from "../state/screens.ts";
import type { Shell } from "../state/shell.ts";
import {
  countSave,
  currentSideFiles,
  hasCharacterToSave,
  noteSaveError,
  saveCurrentCharacterBytes,
} from "./write-character.ts";

export function listenToUnload(shell: Shell): void {
  const { game, saves } = shell;
  installUnloadAutosave({
    page: window,
    isHidden: () => document.hidden,
    shouldSave: () => hasCharacterToSave(shell),
    saveBytes: () => saveCurrentCharacterBytes(shell),
    sideFiles: () => currentSideFiles(shell),
    born: () => game.heroBorn,
    store: saves.saveStore,
    onStored: () => countSave(shell),
    onError: (error) => noteSaveError(shell, error),
    teardown: () => teardown(shell),
  });
  // The browser's Back button can bring back a page that has been torn down.
  window.addEventListener("pageshow", ({ persisted }) => persisted && window.location.reload());
}

/**
 * Ctrl is held to run and W swaps weapons, but together they close the tab. Alt, which shows the items, closes the window
 * with F4, a skill. Only the browser's question can stop it.
 */
export function askBeforeClosing(shell: Shell): void {
  let isHolding = false;
  const note = ({ ctrlKey, altKey }: KeyboardEvent | PointerEvent) => {
    isHolding = ctrlKey || altKey;
  };
  // A press tells of a key whose release the browser has kept to itself.
  for (const type of ["keydown", "keyup", "pointerdown"] as const) window.addEventListener(type, note);
  window.addEventListener("blur", () => {
    isHolding = false;
  });
  window.addEventListener("beforeunload", (event) => {
    const reloadsItself = shell.connection.engineDeadSeen;
    if (isHolding && shell.screen === SCREEN.GAME && !reloadsItself) event.preventDefault();
  });
}

function teardown(shell: Shell): void {
  const { audio, connection } = shell;
  flushUnloadLeave(connection.realmFlow?.q9gsLife, connection.realmFlow?.q9gs);
  destroyNativeSession(shell);
  audio.music.object?.close();
  closeGameSounds(shell);
  audio.ambient?.close();
  audio.film?.close();
  audio.classSounds.object?.close();
  audio.click.object?.close();
}
