/*
 * Checks the eviction order of one cache, its byte bookkeeping, and the limit that all
 * byte-counting caches of the module share. Small numbers stand in for pictures, so the sizes can
 * be added up by hand.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createBoundedCache, MAX_CACHED_BYTES } from "./bounded-cache.ts";

test("a cache drops the least recently used entry, and a peek is no use", () => {
  for (const [lookUp, kept] of [
    ["get", [1, undefined, 3]],
    ["peek", [undefined, 2, 3]],
  ] as const) {
    const cache = createBoundedCache<number>({ limit: 2 });
    cache.set("a", 1);
    cache.set("b", 2);
    // Both calls note a use, but only get moves "a" behind "b" in the map, and the entry limit
    // drops whatever stands first.
    cache[lookUp]("a");
    cache.set("c", 3);
    assert.deepEqual(["a", "b", "c"].map(cache.peek), kept);
  }
});

test("a cache stays within its bytes, and an oversized value only removes the old one", () => {
  const cache = createBoundedCache<number>({ maxBytes: 100, byteSize: (bytes) => bytes });
  for (const [key, bytes] of Object.entries({ a: 40, b: 40, c: 50 })) cache.set(key, bytes);
  assert.deepEqual([cache.size, cache.retainedBytes], [2, 90]);
  // The old "b" goes before the size is compared, so only the 50 bytes of "c" remain.
  assert.equal(cache.set("b", 101), 101);
  assert.deepEqual([cache.get("b"), cache.retainedBytes], [undefined, 50]);
  assert.throws(() => cache.set("d", 0.5), /invalid cached render value size/);
});

test("all caches share one limit, and what was used longest ago goes first, whichever cache has it", () => {
  const newCache = () => createBoundedCache<number>({ byteSize: (share) => share * MAX_CACHED_BYTES });
  const [songs, pictures] = [newCache(), newCache()];
  songs.set("first", 0.25);
  pictures.set("second", 0.25);
  songs.set("third", 0.25);
  pictures.set("fourth", 0.25);
  songs.get("first");
  // The total would be 1.5 limits: "second" goes, then "third", while the later read has saved
  // "first".
  pictures.set("fifth", 0.5);
  assert.deepEqual([songs.peek("first"), songs.peek("third")], [0.25, undefined]);
  assert.deepEqual(["second", "fourth", "fifth"].map(pictures.peek), [undefined, 0.25, 0.5]);
});
