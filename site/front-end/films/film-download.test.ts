import assert from "node:assert/strict";
import { test } from "node:test";
import type { FileFetcher } from "../../files/file-fetcher.ts";
import { viewOf } from "../../lib/record.ts";
import { settled } from "../../lib/testing/until.ts";
import { openFilmFile } from "./film-download.ts";

const PART = 64 * 1024;
const PARTS = 100;
/** Ten seconds ahead are 20 parts, and two in reserve are 4. */
const SECONDS = PARTS / 2;

function film(): Uint8Array {
  const bytes = new Uint8Array(PARTS * PART - 9);
  bytes.set(new TextEncoder().encode("BIKi"));
  const view = viewOf(bytes);
  view.setUint32(8, SECONDS * 25, true);
  view.setUint32(28, 25, true);
  view.setUint32(32, 1, true);
  bytes.forEach((_, i) => {
    if (i % PART === 60) bytes[i] = i / PART;
  });
  return bytes;
}

/** A film in an archive on the network, whose bytes come when the test says so. */
function distantFilm({ readsInParts = true } = {}) {
  const bytes = film();
  const asked: { readonly from: number; readonly signal: AbortSignal; arrive(): void; fail(): void }[] = [];
  const there = new Set<number>();
  let opened = 0;
  const fetcher = Object.assign(async () => true, {
    isIndexed: () => true,
    holds: () => true,
    namesIn: async () => [],
    warm: async () => {},
    byRange: async () => (from: number, _to: number, signal: AbortSignal) =>
      new Promise<void>((resolve, reject) => {
        const arrive = () => {
          there.add(from / PART);
          resolve();
        };
        asked.push({ from: from / PART, signal, arrive, fail: () => reject(new Error("no answer")) });
      }),
  }) satisfies FileFetcher;

  function open() {
    opened++;
    let at = 0;
    return {
      size: bytes.length,
      read(count: number) {
        assert.ok(there.has(Math.floor(at / PART)), `part ${at / PART} would hold up the page`);
        at += count;
        return bytes.slice(at - count, at);
      },
      close: () => void opened--,
    };
  }
  const read = Object.assign(() => bytes, { open: readsInParts ? open : () => null });
  const arriveAll = () => {
    for (const part of asked.splice(0)) part.arrive();
  };
  return { source: { read, fetcher }, asked, arriveAll, opened: () => opened, bytes };
}

async function opened(distant: ReturnType<typeof distantFilm>, signal: AbortSignal) {
  const opening = openFilmFile(distant.source, "film.bik", signal);
  await settled();
  distant.arriveAll();
  return opening;
}

test("a film is read while it arrives, and fetched a few seconds ahead and no more", async () => {
  const distant = distantFilm();
  const leaving = new AbortController();
  const parts = (await opened(distant, leaving.signal)).parts(leaving.signal);
  const first = parts.next();
  distant.arriveAll();
  assert.equal((await first)[60], 0);
  assert.equal(parts.hasReserve, false);

  let arrived = 0;
  for (; distant.asked.length > 0; await settled()) {
    arrived += distant.asked.length;
    distant.arriveAll();
  }
  assert.deepEqual([arrived, parts.hasReserve], [17, true], "with the four before, and one taken");
  assert.equal((await parts.next())[60], 1);
  assert.deepEqual(
    distant.asked.map(({ from }) => from),
    [21],
  );

  leaving.abort();
  assert.deepEqual([distant.asked[0]?.signal.aborted, distant.opened()], [true, 0]);
  await assert.rejects(parts.next(), { name: "AbortError" });
});

test("a film comes whole and in order, its last part too", async () => {
  const distant = distantFilm();
  const { signal } = new AbortController();
  const parts = (await opened(distant, signal)).parts(signal);
  let size = 0;
  for (let i = 0; i < PARTS; i++) {
    const next = parts.next();
    distant.arriveAll();
    const part = await next;
    assert.equal(part[60], i);
    size += part.length;
  }
  assert.deepEqual([size, parts.hasReserve], [distant.bytes.length, true]);
});

test("an engine that reads files whole gives the film in the same way", async () => {
  const distant = distantFilm({ readsInParts: false });
  const { signal } = new AbortController();
  const parts = (await opened(distant, signal)).parts(signal);
  assert.deepEqual([(await parts.next()).length, (await parts.next())[60], parts.hasReserve], [PART, 1, true]);
});

test("a film may arrive as slowly as it likes, and is given up after twenty seconds without a byte", async (t) => {
  const distant = distantFilm();
  const leaving = new AbortController();
  const { signal } = leaving;
  const file = await opened(distant, signal);
  t.mock.timers.enable({ apis: ["setInterval", "setTimeout"] });
  const stats = { received: 0 };
  t.after(() => Reflect.deleteProperty(globalThis, "__streamfsStats"));
  Object.assign(globalThis, { __streamfsStats: stats });

  const parts = file.parts(signal);
  const slow = parts.next();
  for (let piece = 0; piece < 20; piece++) {
    t.mock.timers.tick(19_000);
    stats.received++;
  }
  // A request that fails is repeated.
  distant.asked.shift()!.fail();
  await settled();
  t.mock.timers.tick(3000);
  await settled();
  distant.arriveAll();
  assert.equal((await slow)[60], 0);

  assert.equal((await parts.next())[60], 1);
  assert.deepEqual([parts.hasReserve, parts.isLost], [false, false]);
  t.mock.timers.tick(10_000);
  distant.asked.shift()!.arrive();
  await settled();
  t.mock.timers.tick(10_000);
  await settled();
  assert.equal(parts.isLost, true, "also while three parts are there, on which the film doesn't go on");
  for (let i = 2; i < 5; i++) assert.equal((await parts.next())[60], i);
  await assert.rejects(parts.next(), /the film's archive made no progress/);
  leaving.abort();
  await settled();
  assert.equal(parts.isLost, true, "also once the part that was asked for last is given up");
});
