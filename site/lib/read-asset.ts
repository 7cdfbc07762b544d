/** Reads a file of the game's archives, or throws. The page's reader is made in `site/files/mpq-assets.ts`. */
export type ReadAsset = (path: string) => Uint8Array;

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
