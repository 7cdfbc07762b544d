/**
 * The page thread's side of the stream file system: which chunks of which archives are in memory,
 * which are wanted, and the read that waits for one. It alone decides what the worker fetches and
 * which memory is used again, so nothing but a chunk's state is shared.
 */
import type { StreamFs, StreamFsSource, StreamFsStats } from "../../site/engine/stream-fs.ts";
import {
  CHUNK_BYTES,
  CHUNK_STATE,
  chunkBytes,
  chunkFailure,
  chunkHead,
  chunkState,
  type FromWorker,
  newChunkMemory,
  setChunkState,
  type ToWorker,
} from "./protocol.ts";

/** 128 MB at the most. */
const MAX_CHUNKS = 64;
/** Below the six connections that a browser opens to one host, so that a waiting read finds one free. */
const MAX_BACKGROUND = 4;
const READ_TIMEOUT_MS = 30_000;
const RECENT_MISSES = 20;
const MAX_RECORDED = 32;

interface Source {
  readonly record: StreamFsSource;
  /** What texts call it: the address on the host, or the path of a player's file. */
  readonly name: string;
  readonly from: string | Blob;
  readonly size: number;
  mounted: boolean;
}

interface Chunk {
  readonly id: number;
  readonly source: Source;
  readonly start: number;
  readonly end: number;
  /** None while it waits for its turn. */
  memory: SharedArrayBuffer | undefined;
  readonly arrived: Promise<void>;
  readonly settle: (failure: number | undefined) => void;
}

/** A chunk's path and start: all that is kept of a visit's reads. */
export type RecordedRead = readonly [path: string, start: number];

export interface ChunkCacheOptions {
  readonly post: (message: ToWorker) => void;
  /** The full address of a URL that is relative to the page. */
  readonly resolveUrl: (url: string) => string;
  readonly now: () => number;
  readonly previousReads: readonly RecordedRead[];
  /** Told each time this visit has read from a chunk for the first time. */
  readonly onFirstRead: (reads: readonly RecordedRead[]) => void;
}

/** What the engine asks for besides what the page does. */
export interface EngineStreamFs extends StreamFs {
  /** The size of a mounted file; undefined when nothing is mounted there. */
  mountedSize(path: string): number | undefined;
}

export type ChunkCache = Omit<EngineStreamFs, "init" | "ready"> & { receive(message: FromWorker): void };

const failureText = (source: Source, status: number) =>
  `streamfs: read failed ${source.name} (${status === 0 ? "no answer" : `HTTP ${status}`})`;

export function createChunkCache({ post, resolveUrl, now, previousReads, onFirstRead }: ChunkCacheOptions): ChunkCache {
  const sources = new Map<string, Source>();
  /** Every chunk that is held, on its way or waiting for its turn; the one used last comes last. */
  const chunks = new Map<string, Chunk>();
  const onTheWay = new Map<number, Chunk>();
  const idleMemory: SharedArrayBuffer[] = [];
  const askedFor: Chunk[] = [];
  const background: Chunk[] = [];
  const visitReads: RecordedRead[] = [];
  const visited = new Set<string>();
  const stats = { misses: 0, warmed: 0, stallMs: 0, lastReadUrl: "", recent: [] as [number, number, string][] };
  let blocks = 0;
  let lastId = 0;

  const keyOf = (source: Source, start: number) => `${source.record.src.id}:${start}`;

  function register(path: string, from: string | Blob, size: number): Source {
    const known = sources.get(path);
    if (known && known.from === from && known.size === size) return known;
    const source: Source = {
      record: Object.freeze({ abs: path, src: Object.freeze({ id: ++lastId }) }),
      name: typeof from === "string" ? from : path,
      from,
      size,
      mounted: false,
    };
    sources.set(path, source);
    post({ kind: "source", id: lastId, from: typeof from === "string" ? resolveUrl(from) : from });
    return source;
  }

  function mount(path: string, from: string | Blob, size: number): void {
    register(path, from, size).mounted = true;
  }

  function sourceAt(path: string): Source {
    const source = sources.get(path);
    if (!source) throw new Error(`streamfs: no file ${path}`);
    return source;
  }

  function chunkAt(source: Source, start: number): Chunk {
    const key = keyOf(source, start);
    const known = chunks.get(key);
    if (known) {
      chunks.delete(key);
      chunks.set(key, known);
      return known;
    }
    const { promise, resolve, reject } = newPromise();
    // Nobody has to wait for a chunk: a read that needs it reports the failure itself.
    promise.catch(() => {});
    const chunk: Chunk = {
      id: ++lastId,
      source,
      start,
      end: Math.min(start + CHUNK_BYTES, source.size),
      memory: undefined,
      arrived: promise,
      settle: (failure) => (failure === undefined ? resolve() : reject(new Error(failureText(source, failure)))),
    };
    chunks.set(key, chunk);
    return chunk;
  }

  function* chunksOf(source: Source, pos: number, len: number): Generator<Chunk> {
    const end = Math.min(pos + len, source.size);
    for (let start = pos - (pos % CHUNK_BYTES); start < end; start += CHUNK_BYTES) yield chunkAt(source, start);
  }

  function freeMemory(): SharedArrayBuffer {
    const idle = idleMemory.pop();
    if (idle) return idle;
    if (blocks >= MAX_CHUNKS) {
      for (const [key, { id, memory }] of chunks) {
        if (!memory || onTheWay.has(id)) continue;
        chunks.delete(key);
        return memory;
      }
    }
    blocks++;
    return newChunkMemory();
  }

  function load(chunk: Chunk): SharedArrayBuffer {
    const memory = freeMemory();
    setChunkState(chunkHead(memory), CHUNK_STATE.loading);
    chunk.memory = memory;
    onTheWay.set(chunk.id, chunk);
    const { id, source, start, end } = chunk;
    post({ kind: "chunk", id, source: source.record.src.id, start, end, memory });
    return memory;
  }

  function loadNext(): void {
    while (onTheWay.size < MAX_BACKGROUND) {
      const next = askedFor.shift() ?? background.shift();
      if (!next) return;
      if (next.memory) continue;
      load(next);
      stats.warmed++;
    }
  }

  /** Takes a chunk off the road, whether the worker's message or a waiting read learns of it first. */
  function arrive(chunk: Chunk, failure: number | undefined): void {
    if (!onTheWay.delete(chunk.id)) return;
    if (failure !== undefined) {
      chunks.delete(keyOf(chunk.source, chunk.start));
      idleMemory.push(chunk.memory as SharedArrayBuffer);
    }
    chunk.settle(failure);
  }

  function want(path: string, pos: number, len: number, queue: Chunk[]): Chunk[] {
    const wanted = [...chunksOf(sourceAt(path), pos, len)];
    queue.push(...wanted.filter((chunk) => !chunk.memory));
    loadNext();
    return wanted;
  }

  function record(chunk: Chunk): void {
    const key = keyOf(chunk.source, chunk.start);
    if (visited.has(key) || visitReads.length >= MAX_RECORDED) return;
    visited.add(key);
    visitReads.push([chunk.source.record.abs, chunk.start]);
    onFirstRead(visitReads);
  }

  /** Waits until the chunk is there. A page's thread may not sleep, so it looks again and again. */
  function waitFor(chunk: Chunk): SharedArrayBuffer {
    const memory = chunk.memory ?? load(chunk);
    if (!onTheWay.has(chunk.id)) return memory;
    const { source } = chunk;
    const head = chunkHead(memory);
    const limit = now() + READ_TIMEOUT_MS;
    while (chunkState(head) === CHUNK_STATE.loading) {
      if (now() > limit) throw new Error(`streamfs: read timeout ${source.name}`);
    }
    const failure = chunkState(head) === CHUNK_STATE.failed ? chunkFailure(head) : undefined;
    arrive(chunk, failure);
    if (failure !== undefined) throw new Error(failureText(source, failure));
    return memory;
  }

  function noteMiss(source: Source, began: number): void {
    const waited = now() - began;
    stats.misses++;
    stats.stallMs += waited;
    stats.recent.push([began, waited, source.name]);
    if (stats.recent.length > RECENT_MISSES) stats.recent.shift();
  }

  function readAt(path: string, pos: number, len: number): Uint8Array {
    const source = sourceAt(path);
    const bytes = new Uint8Array(Math.max(0, Math.min(len, source.size - pos)));
    stats.lastReadUrl = source.name;
    const began = now();
    let missed = false;
    try {
      for (const chunk of chunksOf(source, pos, len)) {
        missed ||= !chunk.memory || chunkState(chunkHead(chunk.memory)) === CHUNK_STATE.loading;
        const held = chunkBytes(waitFor(chunk));
        const from = Math.max(pos, chunk.start);
        const to = Math.min(pos + bytes.length, chunk.end);
        bytes.set(held.subarray(from - chunk.start, to - chunk.start), from - pos);
        record(chunk);
      }
    } finally {
      if (missed) noteMiss(source, began);
    }
    return bytes;
  }

  return {
    register: (path, url, size) => void register(path, url, size),
    registerBlob: (path, blob, size) => register(path, blob, size).record,
    mount,
    mountBlob: mount,
    mountedSize(path) {
      const source = sources.get(path);
      return source?.mounted ? source.size : undefined;
    },
    async fetched(path, pos, len) {
      await Promise.all(want(path, pos, len, askedFor).map((chunk) => chunk.arrived));
    },
    readAt,
    warm(path, pos, len) {
      if (sources.has(path)) want(path, pos, len, background);
    },
    warmRecorded() {
      for (const [path, start] of previousReads) if (sources.has(path)) want(path, start, 1, background);
    },
    stats: (): StreamFsStats => ({ ...stats, recent: [...stats.recent] }),
    receive(message) {
      const chunk = message.kind === "chunk" && onTheWay.get(message.id);
      if (chunk) arrive(chunk, message.failure);
      loadNext();
    },
  };
}

/** `Promise.withResolvers`, which not every browser that runs the game has. */
function newPromise() {
  let resolve = () => {};
  let reject = (_: Error) => {};
  const promise = new Promise<void>((yes, no) => {
    resolve = yes;
    reject = no;
  });
  return { promise, resolve, reject };
}
