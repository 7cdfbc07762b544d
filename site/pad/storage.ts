/** Browser storage for the pad's settings and skills. Where it is denied or full, they last until the page closes. */
import { orNull } from "../lib/errors.ts";

export type PadStorage = Pick<Storage, "getItem" | "setItem">;

export function readStored(storage: PadStorage | null, key: string): string | null {
  return orNull(() => storage?.getItem(key) ?? null);
}

export function writeStored(storage: PadStorage | null, key: string, text: string): void {
  try {
    storage?.setItem(key, text);
  } catch {
    // The caller still has the value in memory.
  }
}

/** Looks `localStorage` up on each use, because the look-up itself throws where storage is denied. */
export const PAGE_STORAGE: PadStorage = {
  getItem: (key) => localStorage.getItem(key),
  setItem: (key, text) => localStorage.setItem(key, text),
};
