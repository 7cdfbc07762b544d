/**
 * The page global `StreamFS`: archives read by byte range from the host or from the player's own
 * files. Its script runs before the page's modules and belongs to the engine, as its worker does.
 */

/** What a mount works on; the same path and source always give the same record. */
export interface StreamMount {
  readonly abs: string;
  readonly src: { readonly id: number };
}

export interface StreamStats {
  /** Reads that had to wait for their bytes. */
  readonly misses: number;
  /** Chunks that were fetched ahead of any read. */
  readonly warmed: number;
  /** Milliseconds spent waiting. */
  readonly stallMs: number;
  readonly lastReadUrl: string;
  /** The latest misses: start on the page's clock, milliseconds waited, what was read. */
  readonly recent: readonly (readonly [start: number, waited: number, name: string])[];
}

export interface StreamFs {
  init(): void;
  ready(): Promise<void>;
  /** Makes a source known, so that it can be warmed before it is mounted. */
  register(path: string, url: string, size: number): StreamMount;
  registerBlob(path: string, blob: Blob, size: number): StreamMount;
  /** Puts the source into the engine's file system, under its path. */
  mount(path: string, url: string, size: number): StreamMount;
  mountBlob(path: string, blob: Blob, size: number): StreamMount;
  /** The size of a mounted file; undefined when nothing is mounted there. */
  mountedSize(path: string): number | undefined;
  /** Settles once these bytes are cached. */
  fetched(path: string, pos: number, len: number): Promise<void>;
  /** The bytes at once; the calling thread waits for those that aren't cached. */
  readAt(path: string, pos: number, len: number): Uint8Array;
  warm(path: string, pos: number, len: number): void;
  /** Fetches what the previous visit read, behind everything that `fetched` asks for. */
  warmRecorded(): void;
  stats(): StreamStats;
}
