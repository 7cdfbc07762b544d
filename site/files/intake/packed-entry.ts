/** What the readers of zip and 7z files have in common. */

/** Returns a fresh stream of an entry's bytes at each call. */
export type OpenEntry = () => ReadableStream<Uint8Array> | Promise<ReadableStream<Uint8Array>>;

export interface PackedEntry {
  readonly path: string;
  readonly size: number;
  readonly open: OpenEntry;
}

/** Why an archive, or one of its files, can't be unpacked. Each ends a sentence that the player reads. */
export const UNPACK_FAULTS = {
  damaged: "it is incomplete or damaged",
  encrypted: "it has a password",
  split: "it is one part of several",
  method: "it is packed in an unknown way",
  large: "it is too large for this page",
  unreadable: "it could not be read or stored",
} as const;

export type UnpackFault = keyof typeof UNPACK_FAULTS;

/** The archive is at fault, as opposed to the storage that an entry is copied to. */
export class ArchiveError extends Error {
  readonly corrupt = true;
  readonly fault: UnpackFault;

  constructor(message: string, fault: UnpackFault = "damaged") {
    super(`archive: ${message}`);
    this.fault = fault;
  }
}
