import assert from "node:assert/strict";
import { test } from "node:test";
import { CHUNK_BYTES, createChunkCache, type RecordedRead } from "./chunk-cache.ts";
import {
  BLOCK_STATE,
  blockBytes,
  blockHead,
  failBlock,
  noteProgress,
  type RangeRequest,
  setBlockState,
} from "./protocol.ts";

/** A cache whose worker answers when the test says so, or at once while the page's thread waits. */
function cacheWithWorker({
  previousReads = [] as RecordedRead[],
  waitingFails = 0,
  later = (work: () => void) => work(),
  isLineFree = (): boolean => true,
  now = (): number => 0,
  onRange = (_: RangeRequest): unknown => undefined,
} = {}) {
  const requests: RangeRequest[] = [];
  const blocks = new Set<SharedArrayBuffer>();
  /** The requests that nobody waits for. */
  const background = new Set<number>();
  let blocked = false;
  const fill = ({ memory, start }: RangeRequest) => {
    blockBytes(memory).fill(Math.floor(start / CHUNK_BYTES) + 1);
    setBlockState(blockHead(memory), BLOCK_STATE.loaded);
  };
  const cache = createChunkCache({
    post(message) {
      if (message.kind === "rest") background.add(requests.findIndex(({ id }) => id === message.id));
      if (message.kind === "hurry") background.delete(requests.findIndex(({ id }) => id === message.id));
      if (message.kind !== "range") return;
      if (message.isBackground) background.add(requests.length);
      requests.push(message);
      onRange(message);
      blocks.add(message.memory);
      if (!blocked) return;
      if (waitingFails) failBlock(blockHead(message.memory), waitingFails);
      else fill(message);
    },
    resolveUrl: (url) => url,
    now,
    later,
    previousReads,
    filmArchives: ["/film"],
    readsAhead: () => true,
    isLineFree,
    onFirstRead: () => {},
  });
  return {
    cache,
    blocks,
    background,
    starts: () => requests.map(({ start }) => start / CHUNK_BYTES),
    /** Includes the requests that a response triggers. */
    answerAll() {
      for (const request of requests) {
        fill(request);
        cache.receive({ kind: "range", id: request.id, failure: undefined });
      }
    },
    /** Sets only the shared state: messages don't reach a page that is blocked in a read. */
    failAll() {
      for (const { memory } of requests) failBlock(blockHead(memory), 404);
    },
    /** Answers one request, with a failure or with its bytes. */
    answer(index: number, failure?: number) {
      const request = requests[index]!;
      if (failure === undefined) fill(request);
      else failBlock(blockHead(request.memory), failure);
      cache.receive({ kind: "range", id: request.id, failure });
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

test("what is asked for comes first, a small part of a served file ahead of its chunk", async () => {
  const previousReads = Array.from({ length: 4 }, (_, i) => ["/a", i * CHUNK_BYTES] as const);
  const { cache, answerAll, read, starts } = cacheWithWorker({ previousReads: [...previousReads, ["/gone", 0]] });
  cache.register("/a", "a.mpq", CHUNK_BYTES * 20);
  cache.warmRecorded();
  const table = cache.fetched("/a", CHUNK_BYTES * 12.5, 100);
  void cache.fetched("/a", CHUNK_BYTES * 7, CHUNK_BYTES);
  answerAll();
  await table;
  assert.deepEqual(starts(), [0, 12.5, 7, 12, 1, 2, 3]);
  assert.deepEqual(read("/a", CHUNK_BYTES * 12.5 + 10, 1), [13]);
  assert.equal(cache.stats().misses, 0);
});

test("the rest of a chunk waits until nobody asks for more, and the line is free", async () => {
  const tasks: (() => void)[] = [];
  const runTasks = () => tasks.splice(0).forEach((task) => task());
  let isLineFree = false;
  const { cache, answer, starts } = cacheWithWorker({
    later: (task) => void tasks.push(task),
    isLineFree: () => isLineFree,
  });
  // The last chunk is a short one.
  cache.register("/a", "a.mpq", CHUNK_BYTES * 2.25);
  const table = cache.fetched("/a", CHUNK_BYTES * 2.125, 100);
  answer(0);
  await table;
  void cache.fetched("/a", 0, CHUNK_BYTES);
  runTasks();
  assert.deepEqual(starts(), [2.125, 0]);
  answer(1);
  runTasks();
  assert.deepEqual(starts(), [2.125, 0]);
  isLineFree = true;
  void cache.fetched("/a", 0, 1);
  assert.deepEqual(starts(), [2.125, 0, 2]);
});

test("a long part comes with its chunk if that is on its way to somebody, and a short one sooner", () => {
  const { cache, starts } = cacheWithWorker();
  cache.register("/a", "a.mpq", CHUNK_BYTES * 2);
  void cache.fetched("/a", 0, CHUNK_BYTES * 0.75);
  void cache.fetched("/a", CHUNK_BYTES * 0.75, CHUNK_BYTES * 0.25);
  assert.deepEqual(starts(), [0]);
  void cache.fetched("/a", CHUNK_BYTES * 0.75, 100);
  assert.deepEqual(starts(), [0, 0.75]);
});

test("a chunk comes in the background only until somebody waits for it", () => {
  const { cache, answer, background, read } = cacheWithWorker();
  cache.register("/a", "a.mpq", CHUNK_BYTES * 2);
  void cache.warm("/a", 0, CHUNK_BYTES * 2);
  assert.deepEqual([...background], [0]);
  void cache.fetched("/a", 0, CHUNK_BYTES);
  assert.deepEqual([...background], []);
  answer(0);
  assert.deepEqual([...background], [1]);
  assert.deepEqual(read("/a", CHUNK_BYTES * 1.5, 1), [2]);
  assert.deepEqual([...background], [1], "a small part comes by itself");
});

test("what is due comes before what else comes in the background", () => {
  const { cache, answerAll, starts } = cacheWithWorker();
  cache.register("/a", "a.mpq", CHUNK_BYTES * 5);
  void cache.warm("/a", 0, CHUNK_BYTES * 2);
  void cache.warm("/a", CHUNK_BYTES * 3, CHUNK_BYTES * 2, true);
  void cache.fetched("/a", CHUNK_BYTES * 2.5, 1);
  answerAll();
  assert.deepEqual(starts(), [0, 2.5, 3, 4, 2, 1]);
});

test("a blocked read waits for its own bytes, and the chunk around them follows by itself", () => {
  const { cache, answerAll, read, starts } = cacheWithWorker();
  cache.register("/a", "a.mpq", CHUNK_BYTES * 20);
  assert.deepEqual(read("/a", CHUNK_BYTES * 3.5, 2), [4, 4]);
  assert.deepEqual(starts(), [3.5, 3]);
  answerAll();
  assert.deepEqual(read("/a", CHUNK_BYTES * 3, 1), [4]);
  assert.deepEqual([cache.stats().misses, starts().length], [1, 2]);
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

test("a read that meets a failing request makes its own", async () => {
  const { cache, failAll, read } = cacheWithWorker();
  cache.register("/a", "a.mpq", CHUNK_BYTES);
  const fetched = cache.fetched("/a", 10, 20);
  failAll();
  assert.deepEqual(read("/a", 10, 2), [1, 1]);
  await assert.rejects(fetched, /HTTP 404/);
});

test("while the host gives no answer, reads fail at once; the background finds out when it is back", () => {
  const { cache, answer, read, starts } = cacheWithWorker({ waitingFails: 503 });
  cache.register("/a", "a.mpq", CHUNK_BYTES * 9);
  cache.registerBlob("/own", new Blob([]), 10);
  assert.throws(() => read("/a", 0, CHUNK_BYTES), /HTTP 503/);
  assert.deepEqual(starts(), [0, 0], "the chunk is asked for again");
  for (let frame = 0; frame < 3; frame++)
    assert.throws(() => cache.readAt("/a", CHUNK_BYTES, CHUNK_BYTES), /no answer/);
  assert.deepEqual(starts(), [0, 0, 1], "this one too, once");
  assert.throws(() => read("/own", 0, 1), /has moved or changed/, "a player's own file is read all the same");
  assert.equal(cache.stats().lostFile, "/own");

  answer(1, 503);
  answer(2, 503);
  answer(4);
  assert.deepEqual(starts(), [0, 0, 1, 0, 1], "one request goes on, until it is answered");
  assert.deepEqual(cache.readAt("/a", CHUNK_BYTES, 1), Uint8Array.of(2));
  assert.throws(() => read("/a", CHUNK_BYTES * 2, CHUNK_BYTES), /HTTP 503/, "a read waits again");
});

test("a blocked read gives up a host that is silent for some seconds, and waits for one that is slow", () => {
  const SLOW_MS = 60_000;
  for (const isSilent of [true, false]) {
    let time = 0;
    const arriving: RangeRequest[] = [];
    const now = () => {
      time += 100;
      for (const { memory } of isSilent ? [] : arriving) {
        noteProgress(blockHead(memory), 1);
        if (time > SLOW_MS) setBlockState(blockHead(memory), BLOCK_STATE.loaded);
      }
      return time;
    };
    const { cache } = cacheWithWorker({ now, onRange: (request) => arriving.push(request) });
    cache.register("/a", "a.mpq", CHUNK_BYTES * 2);
    const read = () => cache.readAt("/a", 0, CHUNK_BYTES).length;
    if (!isSilent) {
      assert.deepEqual([read(), time > SLOW_MS, cache.stats().trouble], [CHUNK_BYTES, true, ""]);
      continue;
    }
    assert.throws(read, /^Error: streamfs: read timeout a\.mpq$/);
    assert.equal(cache.stats().trouble, "no answer");
    assert.ok(time < 10_000, `${time} ms`);
    const before = time;
    assert.throws(read, /no answer/);
    assert.ok(time - before < 1000, "the next read fails at once");
  }
});

test("the cache knows what it holds: a part, its chunk, and nothing that newer chunks have taken the place of", async () => {
  const { cache, answer, read } = cacheWithWorker();
  cache.register("/a", "a.mpq", CHUNK_BYTES * 200);
  const holds = () => [
    cache.holds!("/a", CHUNK_BYTES * 1.5, 20),
    cache.holds!("/a", CHUNK_BYTES * 1.5, 21),
    cache.holds!("/a", CHUNK_BYTES * 2 - 1, 2),
  ];
  void cache.fetched("/a", CHUNK_BYTES * 1.5, 20);
  assert.deepEqual(holds(), [false, false, false]);
  answer(0);
  assert.deepEqual(holds(), [true, false, false]);
  answer(1);
  assert.deepEqual(holds(), [true, true, false]);
  read("/a", CHUNK_BYTES * 2, CHUNK_BYTES);
  assert.deepEqual(holds(), [true, true, true]);
  cache.registerBlob("/b", new Blob([]), CHUNK_BYTES * 100);
  for (let chunk = 0; chunk < 100; chunk++) {
    read("/b", chunk * CHUNK_BYTES, 1);
    cache.holds!("/a", CHUNK_BYTES, 1);
  }
  assert.deepEqual(holds(), [true, true, false], "what was asked about stays longest");
});

test("fetched bytes stay readable when the chunk around them fails afterwards", async () => {
  const { cache, answer, read, starts } = cacheWithWorker({ waitingFails: 503 });
  cache.register("/a", "a.mpq", CHUNK_BYTES * 2);
  const fetched = cache.fetched("/a", CHUNK_BYTES * 1.5, 20);
  answer(0);
  await fetched;
  answer(1, 503);
  assert.deepEqual(read("/a", CHUNK_BYTES * 1.5, 2), [2, 2]);
  assert.deepEqual([cache.stats().misses, starts()], [0, [1.5, 1, 1]], "the chunk is asked for again");
});

test("memory stays bounded, and what was used last stays cached", () => {
  const { cache, read, blocks } = cacheWithWorker();
  cache.registerBlob("/a", new Blob([]), CHUNK_BYTES * 200);
  for (let chunk = 0; chunk < 200; chunk++) {
    read("/a", chunk * CHUNK_BYTES, 1);
    read("/a", 0, 1);
  }
  assert.equal(cache.stats().misses, 200);
  assert.equal(blocks.size, 64);
});

test("a film has a memory of its own, and what was read of it goes before what wasn't", () => {
  const { cache, read, blocks } = cacheWithWorker();
  const part = 64 * 1024;
  cache.registerBlob("/game", new Blob([]), CHUNK_BYTES * 2);
  cache.registerBlob("/film", new Blob([]), part * 9999);
  read("/game", 0, 1);
  read("/film", part * 9998, 1);
  for (let at = 0; at < 2000; at++) read("/film", at * part, 1);
  const misses = cache.stats().misses;
  read("/game", 0, 1);
  assert.equal(cache.stats().misses, misses);
  const bytes = [...blocks].reduce((sum, { byteLength }) => sum + byteLength, 0);
  assert.ok(bytes < CHUNK_BYTES + 300 * part, `${bytes} bytes`);
});

test("fetching rests when nobody wants it any more, and goes on for the next who does", async () => {
  const { cache, answerAll, background, starts, read } = cacheWithWorker();
  const part = 64 * 1024;
  cache.register("/film", "film.mpq", part * 100);
  const leaving = new AbortController();
  const film = cache.fetched("/film", 0, part * 9, leaving.signal);
  assert.equal(starts().length, 4);
  leaving.abort();
  await assert.rejects(film, { name: "AbortError" });
  assert.deepEqual([...background], [0, 1, 2, 3]);

  const others = [0, 20, 21, 22].map((at) => cache.fetched("/film", part * at, part));
  assert.deepEqual([starts().length, [...background]], [7, [1, 2, 3]]);
  answerAll();
  await Promise.all(others);
  assert.deepEqual([starts().length, read("/film", 0, 1), cache.stats().misses], [7, [1], 0]);
});

test("a small file that came earlier stays when the loading of the chunk around it is left", async () => {
  const { cache, answer } = cacheWithWorker();
  cache.register("/a", "a.mpq", CHUNK_BYTES);
  const table = cache.fetched("/a", 100, 20);
  answer(0);
  await table;
  const leaving = new AbortController();
  const town = cache.fetched("/a", 0, CHUNK_BYTES, leaving.signal);
  leaving.abort();
  await assert.rejects(town);
  assert.ok(cache.holds?.("/a", 100, 20));

  const next = cache.fetched("/a", 0, CHUNK_BYTES);
  answer(1);
  await next;
  assert.ok(cache.holds?.("/a", 0, CHUNK_BYTES));
});

test("a request rests once the last of those who wait for it has left", async () => {
  const { cache, background } = cacheWithWorker();
  cache.register("/a", "a.mpq", CHUNK_BYTES);
  const leaving = [new AbortController(), new AbortController()] as const;
  const [first, second] = leaving.map(({ signal }) => cache.fetched("/a", 100, 20, signal));
  leaving[0].abort();
  await assert.rejects(first!);
  assert.deepEqual([...background], []);
  leaving[1].abort();
  await assert.rejects(second!);
  assert.deepEqual([...background], [0]);
});
