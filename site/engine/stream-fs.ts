/**
 * Types of the stream file system, a global from a separate script. It serves the engine's blocking archive reads from
 * a cache that a worker fills with range requests.
 */

/** What `registerBlob` returns: the same record for the same path and file. */
export interface StreamFsSource {
  readonly abs: string;
  readonly src: { readonly id: number };
}

export interface StreamFsStats {
  readonly misses: number;
  /** Blocking reads that failed. */
  readonly failures: number;
  /** Chunks fetched before anyone had to wait for them. */
  readonly warmed: number;
  /** Bytes that have come from the network or the player's disk, unfinished chunks included. */
  readonly received: number;
  /** Time that readers were blocked, in milliseconds. */
  readonly stallMs: number;
  readonly lastReadUrl: string;
  /** The file that was last found moved or changed, until it can be read; "" while there is none. */
  readonly lostFile?: string;
  /** Why nothing comes just now: how the last request has failed, or that there is no answer. "" while all goes well. */
  readonly trouble?: string;
  /** The latest misses: when, for how many milliseconds, what was read. */
  readonly recent: readonly (readonly [start: number, blockedMs: number, what: string])[];
}

export interface StreamFs {
  init(): void;
  /** Resolves once the worker runs; a blocking read before that would wait for ever. */
  ready(): Promise<void>;
  register(path: string, url: string, size: number): void;
  registerBlob(path: string, blob: Blob, size: number): StreamFsSource;
  /** In the engine's pre-run step: the path exists in the engine's file system from here on. */
  mount(path: string, url: string, size: number): void;
  mountBlob(path: string, blob: Blob, size: number): void;
  /** Resolves once these bytes are cached. With an aborted signal the download gives way to all others. */
  fetched(path: string, pos: number, len: number, signal?: AbortSignal): Promise<void>;
  /** Whether these bytes are cached. Who asks is about to read them, so they stay longest. */
  holds?(path: string, pos: number, len: number): boolean;
  /** The bytes at once; blocks on a miss. */
  readAt(path: string, pos: number, len: number): Uint8Array;
  /**
   * Fetches in the background, and resolves when that is over; an unknown path is ignored. What is `due` comes before
   * what else is fetched there.
   */
  warm(path: string, pos: number, len: number, isDue?: boolean): Promise<void>;
  /** Queues what the previous visit read. */
  warmRecorded(): void;
  stats(): StreamFsStats;
}

declare global {
  var StreamFS: StreamFs;
  var __streamfsStats: StreamFsStats | undefined;
}
