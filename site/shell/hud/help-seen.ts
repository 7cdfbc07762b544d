/** Remembers, for this browser, that the Help screen has been opened. Storage that refuses counts as "not yet". */
import type { Shell } from "../state/shell.ts";
import { withStorage } from "../state/storage.ts";

const STORAGE_KEY = "q9.helpMenu";
const SEEN = "1";

export const helpMenuSeen = (shell: Shell): boolean =>
  withStorage(shell, (storage) => storage.getItem(STORAGE_KEY)) === SEEN;

export const markHelpMenuSeen = (shell: Shell): void =>
  void withStorage(shell, (storage) => storage.setItem(STORAGE_KEY, SEEN));

export const resetHelpMenu = (shell: Shell): void =>
  void withStorage(shell, (storage) => storage.removeItem(STORAGE_KEY));
