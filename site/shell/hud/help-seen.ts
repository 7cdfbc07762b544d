/** Remembers, for this browser, that the Help screen has been opened. Storage that refuses counts as "not yet". */
import type { Shell } from "../state/shell.ts";

const STORAGE_KEY = "q9.helpMenu";
const SEEN = "1";

function withStorage<T>({ page }: Shell, use: (storage: Storage) => T): T | null {
  try {
    return page.storage && use(page.storage);
  } catch {
    return null;
  }
}

export const helpMenuSeen = (shell: Shell): boolean =>
  withStorage(shell, (storage) => storage.getItem(STORAGE_KEY)) === SEEN;

export const markHelpMenuSeen = (shell: Shell): void =>
  void withStorage(shell, (storage) => storage.setItem(STORAGE_KEY, SEEN));

export const resetHelpMenu = (shell: Shell): void =>
  void withStorage(shell, (storage) => storage.removeItem(STORAGE_KEY));
