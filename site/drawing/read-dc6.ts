/** Reads a sprite sheet out of the archives. */
import { type Dc6Sprite, decodeDc6 } from "../formats/dc6.ts";
import { errorMessage } from "../lib/errors.ts";
import type { ReadAsset } from "../lib/read-asset.ts";

/** Throws for a damaged file, and names it. */
export function readDc6(read: ReadAsset, path: string): Dc6Sprite {
  const bytes = read(path);
  try {
    return decodeDc6(bytes);
  } catch (cause) {
    throw new Error(`${path}: ${errorMessage(cause)}`, { cause });
  }
}
