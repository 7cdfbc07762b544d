import { getOrCreate } from "./memo.ts";

/** Reads a file of the game's archives, or throws. The page's reader is made in `site/files/mpq-assets.ts`. */
export type ReadAsset = (path: string) => Uint8Array;

/** Keeps what was built from the files of a reader: the next game has the same ones. */
export function oncePerReader<T>(build: (read: ReadAsset) => T): (read: ReadAsset) => T {
  const built = new WeakMap<ReadAsset, T>();
  return (read) => getOrCreate(built, read, () => build(read));
}

/** Thrown in a frame in place of a wait for the network. */
export class FileOnItsWay extends Error {}

/** The result of the call, or undefined while a file that it needs is on its way. */
export function onceHere<T>(call: () => T): T | undefined {
  try {
    return call();
  } catch (error) {
    if (error instanceof FileOnItsWay) return undefined;
    throw error;
  }
}
