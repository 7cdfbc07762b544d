/** Reads a file of the game's archives, or throws. The page's reader is made in `site/files/mpq-assets.ts`. */
export type ReadAsset = (path: string) => Uint8Array;
