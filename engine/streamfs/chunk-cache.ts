/**
 * The page thread's side of the stream file system: a cache of archive chunks, the queue of wanted ones, and the
 * blocking read. It alone decides what the worker fetches and which memory is reused, so only a chunk's state is
 * shared between the threads.
 */
import type { StreamFs, StreamFsSource, StreamFsStats } from "../../site/engine/stream-fs.ts";
import { unlessAborted } from "../../site/lib/latest.ts";
import {
  BLOCK_STATE,
  blockBytes,
  blockFailure,
  blockHead,
  blockProgress,
  blockState,
  CHANGED,
  type FromWorker,
  newBlock,
  setBlockState,
  type ToWorker,
} from "./protocol.ts";
import { PATIENCE_MS, passing } from "./read-range.ts";

export const CHUNK_BYTES = 2 * 1024 * 1024;
/**
 * If a read needs up to half of a chunk that is longer than this, that part is fetched first: the whole takes seconds
 * on a slow connection.
 */
const SHORT_BYTES = 64 * 1024;

/** The memory of one kind of archive. */
interface Pool {
  readonly chunkBytes: number;
  readonly maxChunks: number;
  /** Each file is read once and in order, so what was read is forgotten before what wasn't. */
  readonly isReadOnce: boolean;
  readonly idle: SharedArrayBuffer[];
  chunks: number;
}

/** 128 MB at the most. */
const gamePool = (): Pool => ({ chunkBytes: CHUNK_BYTES, maxChunks: 64, isReadOnce: false, idle: [], chunks: 0 });
/** 16 MB. A film must not push the game out of the cache, nor wait for the end of a long chunk. */
const filmPool = (): Pool => ({ chunkBytes: SHORT_BYTES, maxChunks: 256, isReadOnce: true, idle: [], chunks: 0 });

/**
 * Below the six connections that a browser opens to one host, so that a waiting read finds one free, and so does the
 * question whether a silent host is back.
 */
const MAX_ON_THE_WAY = 4;
/** Fewer for background fetches, which leaves most of a slow connection to the reads that are waiting. */
const MAX_BACKGROUND = 1;
const RECENT_MISSES = 20;
const MAX_RECORDED = 32;

interface Source {
  readonly record: StreamFsSource;
  /** The name used in messages: the URL, or the path of a player's file. */
  readonly name: string;
  readonly from: string | Blob;
  readonly size: number;
  readonly pool: Pool;
}

/** One request: a whole chunk, or a part of one that is needed sooner. */
interface Load {
  readonly id: number;
  readonly source: Source;
  readonly start: number;
  readonly end: number;
  /** Undefined while the request is queued. */
  memory: SharedArrayBuffer | undefined;
  readonly arrived: Promise<void>;
  readonly settle: (failure: number | undefined) => void;
  /** How many calls of `fetched` wait for it. */
  waiting: number;
}

interface Chunk extends Load {
  readonly parts: Set<Load>;
  wasRead: boolean;
  /** Whether the whole chunk was asked for, and not only a small part. */
  isWanted: boolean;
}

interface Piece {
  readonly chunk: Chunk;
  readonly from: number;
  readonly to: number;
}

/** A chunk's path and start: all that is kept of a visit's reads. */
export type RecordedRead = readonly [path: string, start: number];

export interface ChunkCacheOptions {
  readonly post: (message: ToWorker) => void;
  /** The full address of a URL that is relative to the page. */
  readonly resolveUrl: (url: string) => string;
  readonly now: () => number;
  /** Runs a piece of work in a task of its own. */
  readonly later: (work: () => void) => void;
  readonly previousReads: readonly RecordedRead[];
  /** The archives that hold nothing but films. */
  readonly filmArchives: readonly string[];
  /** Whether to fetch what nobody has asked for yet. */
  readonly readsAhead: () => boolean;
  /** Whether background fetches may begin. Until then they wait. */
  readonly isLineFree: () => boolean;
  /** Called whenever this visit reads from a chunk for the first time. */
  readonly onFirstRead: (reads: readonly RecordedRead[]) => void;
}

export type ChunkCache = Omit<StreamFs, "init" | "ready" | "mount" | "mountBlob"> & {
  receive(message: FromWorker): void;
};

const isHeld = ({ memory }: Load): boolean =>
  memory !== undefined && blockState(blockHead(memory)) === BLOCK_STATE.loaded;

/** Whether the file comes over the network. A player's own files are read from his disk. */
const isServed = ({ source }: Load): boolean => typeof source.from === "string";

/** The browser refuses a file that has changed since the player gave it, until the page opens it anew. */
const isLost = ({ from }: Source, failure: number | undefined): boolean =>
  failure === CHANGED || (failure !== undefined && typeof from !== "string");

const NO_ANSWER = "no answer";

function failureReason(source: Source, status: number): string {
  if (isLost(source, status)) return "the file has moved or changed; reload the page";
  return status === 0 ? NO_ANSWER : `HTTP ${status}`;
}

const failureText = (source: Source, status: number) =>
  `streamfs: read failed ${source.name} (${failureReason(source, status)})`;

const unansweredError = ({ source }: Load) => new Error(failureText(source, 0));

export function createChunkCache({
  post,
  resolveUrl,
  now,
  later,
  previousReads,
  filmArchives,
  readsAhead,
  isLineFree,
  onFirstRead,
}: ChunkCacheOptions): ChunkCache {
  const sources = new Map<string, Source>();
  /** Every chunk that is cached, in flight or queued, least recently used first. */
  const chunks = new Map<string, Chunk>();
  const onTheWay = new Map<number, Load>();
  /** The ids of those requests that nobody waits for any more. They go on only while there are no others. */
  const resting = new Set<number>();
  const pools = { game: gamePool(), film: filmPool() };
  const askedFor: Load[] = [];
  /** Fetched before the chunks in `background`, and also one at a time. */
  const due: Chunk[] = [];
  const background: Chunk[] = [];
  const visitReads: RecordedRead[] = [];
  const visited = new Set<string>();
  const stats = {
    misses: 0,
    failures: 0,
    warmed: 0,
    received: 0,
    stallMs: 0,
    lastReadUrl: "",
    lostFile: "",
    trouble: "",
    recent: [] as [number, number, string][],
  };
  let lastId = 0;
  /**
   * The last request, if the host didn't answer it. Until it answers another one, reads of what isn't cached fail at
   * once, and the chunk is fetched meanwhile: each blocking read would freeze the page for as long again.
   */
  let unanswered: Load | undefined;

  /** Since when the host has been sending nothing, if anything is on its way. */
  let quietSince = 0;
  const isSilent = () => onTheWay.size > 0 && now() - quietSince > PATIENCE_MS;

  const keyOf = (source: Source, start: number) => `${source.record.src.id}:${start}`;

  function register(path: string, from: string | Blob, size: number): Source {
    const known = sources.get(path);
    if (known && known.from === from && known.size === size) return known;
    const source: Source = {
      record: Object.freeze({ abs: path, src: Object.freeze({ id: ++lastId }) }),
      name: typeof from === "string" ? from : path,
      from,
      size,
      pool: filmArchives.includes(path) ? pools.film : pools.game,
    };
    sources.set(path, source);
    post({ kind: "source", id: lastId, from: typeof from === "string" ? resolveUrl(from) : from, size });
    return source;
  }

  function sourceAt(path: string): Source {
    const source = sources.get(path);
    if (!source) throw new Error(`streamfs: no file ${path}`);
    return source;
  }

  function newLoad(source: Source, start: number, end: number, onEnd: (isFailed: boolean) => void): Load {
    const { promise, resolve, reject } = newPromise();
    // Avoids an unhandled rejection: a read that needs the chunk reports the failure itself.
    promise.catch(() => {});
    return {
      id: ++lastId,
      source,
      start,
      end,
      memory: undefined,
      waiting: 0,
      arrived: promise,
      settle(failure) {
        onEnd(failure !== undefined);
        if (failure === undefined) resolve();
        else reject(new Error(failureText(source, failure)));
      },
    };
  }

  function newChunk(source: Source, start: number, parts = new Set<Load>()): Chunk {
    const { chunkBytes, idle } = source.pool;
    const load = newLoad(source, start, Math.min(start + chunkBytes, source.size), (isFailed) => {
      if (!isFailed) return parts.clear();
      idle.push(load.memory as SharedArrayBuffer);
      // `fetched` has promised the parts' bytes, so they pass to the chunk's next attempt.
      if (parts.size > 0) chunks.set(keyOf(source, start), newChunk(source, start, parts));
      else forget(load);
    });
    return Object.assign(load, { parts, wasRead: false, isWanted: false });
  }

  const forget = ({ source, start }: Load) => chunks.delete(keyOf(source, start));

  function chunkAt(source: Source, start: number): Chunk {
    const key = keyOf(source, start);
    const chunk = chunks.get(key) ?? newChunk(source, start);
    chunks.delete(key);
    chunks.set(key, chunk);
    return chunk;
  }

  const chunkAround = ({ source, start }: Load) => chunkAt(source, start - (start % source.pool.chunkBytes));

  /** Splits a range at chunk boundaries. */
  function* piecesOf(source: Source, pos: number, len: number): Generator<Piece> {
    const end = Math.min(pos + len, source.size);
    for (let from = pos; from < end; ) {
      const chunk = chunkAt(source, from - (from % source.pool.chunkBytes));
      const to = Math.min(end, chunk.end);
      yield { chunk, from, to };
      from = to;
    }
  }

  /** The request that delivers these bytes soonest. */
  function loadOf({ chunk, from, to }: Piece): Load {
    const { source, parts, start, end } = chunk;
    const isSmallPart = 2 * (to - from) <= end - start && end - start > SHORT_BYTES;
    chunk.isWanted ||= !isSmallPart;
    if (isHeld(chunk) || !isSmallPart || typeof source.from !== "string") return chunk;
    for (const part of parts) if (part.start <= from && to <= part.end) return part;
    // The whole chunk is fetched anyway, and a request for a long part would only delay it.
    if (chunk.isWanted && to - from > SHORT_BYTES) return chunk;
    const part = newLoad(source, from, to, (isFailed) => isFailed && parts.delete(part));
    parts.add(part);
    // The rest of the chunk is often read next.
    if (readsAhead()) background.unshift(chunk);
    return part;
  }

  /** The chunk whose memory is needed least; none while all are on their way. */
  function leastNeeded(pool: Pool): Chunk | undefined {
    let oldest: Chunk | undefined;
    for (const chunk of chunks.values()) {
      if (chunk.source.pool !== pool || !chunk.memory || onTheWay.has(chunk.id)) continue;
      if (chunk.wasRead || !pool.isReadOnce) return chunk;
      oldest ??= chunk;
    }
    return oldest;
  }

  function freeMemory(pool: Pool): SharedArrayBuffer {
    const idle = pool.idle.pop();
    if (idle) return idle;
    const chunk = pool.chunks >= pool.maxChunks ? leastNeeded(pool) : undefined;
    if (chunk?.memory) {
      forget(chunk);
      return chunk.memory;
    }
    pool.chunks++;
    return newBlock(pool.chunkBytes);
  }

  function request(load: Load, isBackground = false): SharedArrayBuffer {
    const { id, source, start, end } = load;
    const memory = "parts" in load ? freeMemory(source.pool) : newBlock(end - start);
    setBlockState(blockHead(memory), BLOCK_STATE.loading);
    load.memory = memory;
    if (onTheWay.size === 0) quietSince = now();
    onTheWay.set(id, load);
    post({ kind: "range", id, source: source.record.src.id, start, end, memory, isBackground });
    return memory;
  }

  /** During a long task the worker's messages aren't delivered, but its writes to shared memory are visible. */
  function noticeArrivals(): void {
    for (const load of onTheWay.values()) if (isHeld(load)) arrive(load, undefined);
  }

  function requestNext(): void {
    noticeArrivals();
    for (;;) {
      const isAskedFor = askedFor.length > 0;
      if (!isAskedFor && !isLineFree()) break;
      if (isAskedFor ? onTheWay.size - resting.size >= MAX_ON_THE_WAY : onTheWay.size >= MAX_BACKGROUND) return;
      const next = isAskedFor ? askedFor.shift() : (due.shift() ?? background.shift());
      if (!next) break;
      if (next.memory) {
        if (isAskedFor && onTheWay.has(next.id)) hurry(next);
        continue;
      }
      request(next, !isAskedFor);
      if ("parts" in next) stats.warmed++;
    }
    // Finds out when the host is back, as there may be no other request until then.
    if (unanswered && onTheWay.size === 0) request(chunkAround(unanswered));
  }

  /** Finishes a request, whether the worker's message or a blocked read notices its end first. */
  function arrive(load: Load, failure: number | undefined): void {
    if (!onTheWay.delete(load.id)) return;
    resting.delete(load.id);
    load.settle(failure);
    const { name } = load.source;
    stats.trouble = failure === undefined ? "" : failureReason(load.source, failure);
    if (isServed(load)) unanswered = failure !== undefined && passing(failure) ? load : undefined;
    if (isLost(load.source, failure)) stats.lostFile = name;
    else if (failure === undefined && stats.lostFile === name) stats.lostFile = "";
  }

  function hurry({ id }: Load): void {
    resting.delete(id);
    post({ kind: "hurry", id });
  }

  /** Pauses a request that nobody else waits for. What has arrived is kept, as the rest is often asked for later. */
  function leave(load: Load): void {
    const queued = askedFor.indexOf(load);
    if (queued >= 0) askedFor.splice(queued, 1);
    if (load.waiting > 0 || !onTheWay.has(load.id)) return;
    resting.add(load.id);
    post({ kind: "rest", id: load.id });
  }

  async function warm(path: string, pos: number, len: number, isDue = false): Promise<void> {
    const source = sources.get(path);
    if (!source || !readsAhead()) return;
    const wanted = Array.from(piecesOf(source, pos, len), ({ chunk }) => chunk);
    (isDue ? due : background).push(...wanted);
    requestNext();
    await Promise.allSettled(wanted.map(({ arrived }) => arrived));
  }

  function record(chunk: Chunk): void {
    chunk.wasRead = true;
    const key = keyOf(chunk.source, chunk.start);
    if (chunk.source.pool.isReadOnce || visited.has(key) || visitReads.length >= MAX_RECORDED) return;
    visited.add(key);
    visitReads.push([chunk.source.record.abs, chunk.start]);
    onFirstRead(visitReads);
  }

  const progress = () =>
    Array.from(onTheWay.values(), ({ memory }) => blockProgress(blockHead(memory!))).reduce((a, b) => a + b, 0);

  function timeoutError(load: Load): Error {
    if (isServed(load)) unanswered = load;
    return new Error(`streamfs: read timeout ${load.source.name}`);
  }

  /**
   * Waits until the worker has set the block's state and returns its failure. The page thread may not sleep, so it
   * polls.
   */
  function waitFor(load: Load): number | undefined {
    const memory = load.memory ?? request(load);
    if (!onTheWay.has(load.id)) return undefined;
    hurry(load);
    const head = blockHead(memory);
    let arrived = progress();
    let limit = now() + PATIENCE_MS;
    while (blockState(head) === BLOCK_STATE.loading) {
      if (now() <= limit) continue;
      // A slow line may be busy with what was asked for before.
      if (progress() === arrived) throw timeoutError(load);
      arrived = progress();
      limit = now() + PATIENCE_MS;
    }
    const failure = blockState(head) === BLOCK_STATE.failed ? blockFailure(head) : undefined;
    arrive(load, failure);
    return failure;
  }

  function isOutOfReach(load: Load): boolean {
    if (unanswered) noticeArrivals();
    return unanswered !== undefined && isServed(load) && !isHeld(load);
  }

  /** Blocks until the piece is cached. If an earlier request for it fails, the read makes one of its own. */
  function hold(piece: Piece, load = loadOf(piece)): Load {
    if (isOutOfReach(load)) {
      if (!askedFor.includes(load)) askedFor.push(load);
      throw unansweredError(load);
    }
    const isOwn = load.memory === undefined;
    const failure = waitFor(load);
    if (failure === undefined) return load;
    const { source, start } = piece.chunk;
    if (isOwn) throw new Error(failureText(source, failure));
    return hold({ ...piece, chunk: chunkAt(source, start) });
  }

  const isCached = ({ chunk, from, to }: Piece): boolean =>
    isHeld(chunk) || [...chunk.parts].some((part) => part.start <= from && to <= part.end && isHeld(part));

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
      for (const piece of piecesOf(source, pos, len)) {
        const load = loadOf(piece);
        missed ||= !isHeld(load);
        const { memory, start } = hold(piece, load);
        const held = blockBytes(memory as SharedArrayBuffer);
        bytes.set(held.subarray(piece.from - start, piece.to - start), piece.from - pos);
        record(piece.chunk);
      }
    } catch (error) {
      stats.failures++;
      throw error;
    } finally {
      if (missed) {
        noteMiss(source, began);
        requestNext();
      }
    }
    return bytes;
  }

  return {
    register: (path, url, size) => void register(path, url, size),
    registerBlob: (path, blob, size) => register(path, blob, size).record,
    async fetched(path, pos, len, signal) {
      signal?.throwIfAborted();
      const loads = Array.from(piecesOf(sourceAt(path), pos, len), loadOf);
      askedFor.push(...loads);
      requestNext();
      for (const load of loads) if (isOutOfReach(load)) throw unansweredError(load);
      for (const load of loads) load.waiting++;
      const arrival = Promise.all(loads.map((load) => load.arrived));
      try {
        await (signal ? unlessAborted(signal, arrival) : arrival);
      } finally {
        for (const load of loads) load.waiting--;
        if (signal?.aborted) loads.forEach(leave);
      }
    },
    holds: (path, pos, len) => Array.from(piecesOf(sourceAt(path), pos, len)).every(isCached),
    readAt,
    warm,
    warmRecorded() {
      for (const [path, start] of previousReads) void warm(path, start, 1);
    },
    stats: (): StreamFsStats => ({
      ...stats,
      trouble: isSilent() ? NO_ANSWER : stats.trouble,
      recent: [...stats.recent],
    }),
    receive(message) {
      quietSince = now();
      if (message.kind === "progress") stats.received += message.bytes;
      const load = message.kind === "range" && onTheWay.get(message.id);
      if (load) arrive(load, message.failure);
      // The code that has waited for this chunk often asks for more, so background fetches begin only after it has run.
      if (askedFor.length > 0) requestNext();
      else later(requestNext);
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
