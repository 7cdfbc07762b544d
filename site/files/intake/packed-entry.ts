/** What the readers of zip and 7z files have in common. */

/** Returns a fresh stream of an entry's bytes at each call. */
export type OpenEntry = () => ReadableStream<Uint8Array> | Promise<ReadableStream<Uint8Array>>;

export interface PackedEntry {
  readonly path: string;
  readonly size: number;
  readonly open: OpenEntry;
}

/** The archive is at fault, as opposed to the storage that an entry is copied to. */
export class CorruptArchiveError extends Error {
  readonly corrupt = true;

  constructor(fault: string) {
    super(`archive: ${fault}`);
  }
}
