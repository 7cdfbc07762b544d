/** Things that are built on first use. A failed build keeps its text and is not tried again until cleared. */
import { errorMessage } from "../../lib/errors.ts";

export interface Lazy<T> {
  object: T | null;
  error: string;
}

export const lazy = <T>(): Lazy<T> => ({ object: null, error: "" });

/** The object, built now when it is missing and was not refused before. */
export function ensure<T>(slot: Lazy<T>, build: () => T): T | null {
  if (slot.object !== null || slot.error !== "") return slot.object;
  try {
    slot.object = build();
  } catch (error) {
    slot.error = errorMessage(error);
  }
  return slot.object;
}

/** Drops the object and its error: the next use builds again. */
export function clear(slot: Lazy<unknown>): void {
  slot.object = null;
  slot.error = "";
}
