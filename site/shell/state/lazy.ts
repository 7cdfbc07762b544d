/** Things that are built on first use. A failed build keeps its text, and is tried again after a few seconds. */
import { errorMessage } from "../../lib/errors.ts";
import { isTimeFor, lacksFile, noteUnreachableFile, retryTime } from "../../lib/memo.ts";
import { FileOnItsWay } from "../../lib/read-asset.ts";

export interface Lazy<T> {
  object: T | null;
  error: string;
  /** The last build, if it failed. It may have lacked a file that is on its way. */
  failed: { build(): T; readonly retryAt: number; readonly lacksFile: boolean } | null;
}

/** A slot that holds nothing at first. */
export const none = <T>(): T | null => null;

export const lazy = <T>(): Lazy<T> => ({ object: null, error: "", failed: null });

/** The object, built now when it is missing and its last build didn't fail just before. */
export function ensure<T>(slot: Lazy<T>, build: () => T): T | null {
  if (slot.object !== null) return slot.object;
  if (slot.failed && !isTimeFor(slot.failed.retryAt)) {
    if (slot.failed.lacksFile) noteUnreachableFile();
    return null;
  }
  slot.error = "";
  const lacks = lacksFile(() => {
    try {
      slot.object = build();
    } catch (error) {
      slot.error = error instanceof FileOnItsWay ? "" : errorMessage(error);
    }
  });
  slot.failed = slot.object === null ? { build, retryAt: retryTime(), lacksFile: lacks } : null;
  return slot.object;
}

/** The object. One whose build has failed is built as it was meant to be, when its time has come. */
export const ensureAgain = <T>(slot: Lazy<T>): T | null =>
  slot.failed ? ensure(slot, slot.failed.build) : slot.object;

/** Drops the object and its error: the next use builds again. */
export function clear(slot: Lazy<unknown>): void {
  slot.object = null;
  slot.error = "";
  slot.failed = null;
}
