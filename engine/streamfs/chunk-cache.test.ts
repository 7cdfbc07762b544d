import assert from "node:assert/strict";
import { test } from "node:test";
import { createChunkCache, type RecordedRead } from "./chunk-cache.ts";
import {
  CHUNK_BYTES,
  CHUNK_STATE,
  type ChunkRequest,
  chunkBytes,
  chunkHead,
  failChunk,
  setChunkState,
} from "./protocol.ts";

/** A cache whose worker answers when the test says so, or at once while the page's thread waits. */
function cacheWithWorker({ previousReads = [] as RecordedRead[], waitingFails = 0 } = {}) {
  const requests: ChunkRequest[] = [];
  const blocks = new Set<SharedArrayBuffer>();
  let blocked = false;
  const fill = ({ memory, start }: ChunkRequest) => {
    chunkBytes(memory).fill(start / CHUNK_BYTES + 1);
    setChunkState(chunkHead(memory), CHUNK_STATE.loaded);
  };
  const cache = createChunkCache({
    post(message) {
      if (message.kind !== "chunk") return;
      requests.push(message);
      blocks.add(message.memory);
      if (!blocked) return;
      if (waitingFails) failChunk(chunkHead(message.memory), waitingFails);
      else fill(message);
    },
    resolveUrl: (url) => url,
    now: () => 0,
    previousReads,
    onFirstRead: () => {},
  });
  return {
    cache,
    blocks,
    starts: () => requests.map(({ start }) => start / CHUNK_BYTES),
    /** Those too that are sent on an answer. */
    answerAll() {
      for (const request of requests) {
        fill(request);
        cache.receive({ kind: "chunk", id: request.id, failure: undefined });
      }
    },
    read(path: string, pos: number, len: number) {
      blocked = true;
      try {
        return [...cache.readAt(path, pos, len)];
      } finally {
        blocked = false;
      }
    },
  };
}

test("bytes that were fetched are read without a miss, others with one", async () => {
  const { cache, answerAll, read, starts } = cacheWithWorker();
  cache.registerBlob("/a", new Blob([]), CHUNK_BYTES * 3 - 5);
  const fetched = cache.fetched("/a", 10, 20);
  answerAll();
  await fetched;
  assert.deepEqual(read("/a", 10, 2), [1, 1]);
  assert.deepEqual([cache.stats().misses, cache.stats().warmed], [0, 1]);
  assert.deepEqual(read("/a", CHUNK_BYTES * 2 - 2, 4), [2, 2, 3, 3]);
  assert.equal(cache.stats().misses, 1);
  assert.deepEqual(starts(), [0, 1, 2]);
  assert.deepEqual(read("/a", CHUNK_BYTES * 3 - 7, 100), [3, 3]);
});

test("what is asked for comes before what the last visit read", () => {
  const previousReads = Array.from({ length: 8 }, (_, i) => ["/a", i * CHUNK_BYTES] as const);
  const { cache, answerAll, starts } = cacheWithWorker({ previousReads: [...previousReads, ["/gone", 0]] });
  cache.register("/a", "a.mpq", CHUNK_BYTES * 20);
  cache.warmRecorded();
  void cache.fetched("/a", CHUNK_BYTES * 12, 1);
  void cache.fetched("/a", CHUNK_BYTES * 7, 1);
  answerAll();
  assert.deepEqual(starts(), [0, 1, 2, 3, 12, 7, 4, 5, 6]);
});

test("a failed read names its source and is tried again by the next one", () => {
  const { cache, read, starts } = cacheWithWorker({ waitingFails: 404 });
  cache.register("/a", "retail/a.mpq", 100);
  assert.throws(() => read("/a", 0, 1), /^Error: streamfs: read failed retail\/a\.mpq \(HTTP 404\)$/);
  assert.throws(() => read("/a", 0, 1), /read failed/);
  assert.equal(starts().length, 2);
  assert.throws(() => cache.readAt("/b", 0, 1), /no file \/b/);
  cache.warm("/b", 0, 1);
  assert.equal(starts().length, 2);
});

test("memory stays bounded, and what was used last stays cached", () => {
  const { cache, read, blocks } = cacheWithWorker();
  cache.register("/a", "a.mpq", CHUNK_BYTES * 200);
  for (let chunk = 0; chunk < 200; chunk++) {
    read("/a", chunk * CHUNK_BYTES, 1);
    read("/a", 0, 1);
  }
  assert.equal(cache.stats().misses, 200);
  assert.equal(blocks.size, 64);
});
