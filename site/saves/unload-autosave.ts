/** Saves the character in play when the page goes away, and then tears the page down. */
import type { SaveStore, SideFiles } from "./save-store.ts";

export interface UnloadAutosaveOptions {
  readonly page: Pick<EventTarget, "addEventListener">;
  isHidden(): boolean;
  shouldSave(): boolean;
  /** Composes the file synchronously; null when the engine can't. */
  saveBytes(): Uint8Array | null;
  /** Asked right after `saveBytes`. */
  sideFiles(): SideFiles;
  /** Of the character that `saveBytes` has composed. */
  born(): number;
  readonly store: Pick<SaveStore, "put" | "putDuringUnload">;
  onStored(): void;
  onError(error: unknown): void;
  /** Runs after the save, which needs the live engine session. */
  teardown(): void;
}

/**
 * A page can live on after `beforeunload` (a link that turns out to be a download), and phones often never raise it.
 * A hidden page may be ended without any event, to free its memory. So all three save, and only `pagehide` tears down.
 */
export function installUnloadAutosave(options: UnloadAutosaveOptions): void {
  const { page, isHidden, shouldSave, saveBytes, sideFiles, born, store, onStored, onError, teardown } = options;
  let justSaved = false;

  function save(): void {
    let bytes: Uint8Array | null = null;
    let side: SideFiles = {};
    try {
      bytes = shouldSave() ? saveBytes() : null;
      if (!bytes) return;
      side = sideFiles();
      store.putDuringUnload(bytes, born(), side);
    } catch (error) {
      onError(error);
    }
    // Started even when the journal was refused. If the page is gone before it ends, the journal carries the file.
    if (bytes) store.put(bytes, born(), side).then(onStored, onError);
  }

  page.addEventListener("visibilitychange", () => {
    if (isHidden()) save();
  });
  page.addEventListener("beforeunload", () => {
    save();
    justSaved = true;
    // Once a timer has fired, the game may have moved on.
    setTimeout(() => {
      justSaved = false;
    });
  });
  page.addEventListener("pagehide", () => {
    if (!justSaved) save();
    teardown();
  });
}
