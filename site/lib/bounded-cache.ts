/**
 * Caches that drop what was used longest ago. Those of pictures and sounds, which count their bytes, together keep no
 * more than one limit of them, whichever fills first.
 */

export interface BoundedCache<Value, Key> {
  /** Returns the value and makes it the most recently used. */
  get(key: Key): Value | undefined;
  /** Returns the value and leaves its place: a cache that is only read this way is first in, first out. */
  peek(key: Key): Value | undefined;
  /** Returns the value. One that is larger than the whole cache is not stored. */
  set(key: Key, value: Value): Value;
  delete(key: Key): void;
  readonly size: number;
  readonly retainedBytes: number;
}

const MIB = 1024 * 1024;
/** For all caches of the page that count bytes together. */
export const MAX_CACHED_BYTES = 128 * MIB;

interface Entry<Value> {
  readonly value: Value;
  readonly bytes: number;
  /** The count of uses when it was last used. */
  usedAt: number;
}

interface Share {
  readonly retainedBytes: number;
  readonly oldest: { readonly usedAt: number } | undefined;
  dropOldest(): void;
}

/** Held weakly, so that a renderer that is given up takes its pictures with it. */
const shares = new Set<WeakRef<Share>>();
let uses = 0;

function keepWithinLimit(): void {
  const caches: Share[] = [];
  for (const share of shares) {
    const cache = share.deref();
    if (cache) caches.push(cache);
    else shares.delete(share);
  }
  const age = ({ oldest }: Share) => oldest?.usedAt ?? Number.POSITIVE_INFINITY;
  while (caches.reduce((sum, { retainedBytes }) => sum + retainedBytes, 0) > MAX_CACHED_BYTES) {
    caches.reduce((a, b) => (age(b) < age(a) ? b : a)).dropOldest();
  }
}

const isByteCount = (bytes: number) => Number.isSafeInteger(bytes) && bytes >= 0;

/** For a cache that shall keep even less than the others leave it: the number of its entries, and their bytes. */
export interface CacheLimits {
  readonly limit?: number | undefined;
  readonly maxBytes?: number | undefined;
}

export function createBoundedCache<Value, Key = string>({
  limit = Number.MAX_SAFE_INTEGER,
  maxBytes = MAX_CACHED_BYTES,
  byteSize,
}: CacheLimits & { readonly byteSize?: (value: Value) => number } = {}): BoundedCache<Value, Key> {
  if (!Number.isInteger(limit) || limit < 1) throw new RangeError("render cache limit must be a positive integer");
  if (!isByteCount(maxBytes)) throw new RangeError("invalid render cache byte limit");

  /** The least recently used comes first. */
  const entries = new Map<Key, Entry<Value>>();
  let retainedBytes = 0;

  function remove(key: Key): void {
    retainedBytes -= entries.get(key)?.bytes ?? 0;
    entries.delete(key);
  }

  function noteUse(entry: Entry<Value> | undefined): Value | undefined {
    if (entry) entry.usedAt = ++uses;
    return entry?.value;
  }

  const cache: BoundedCache<Value, Key> & Share = {
    get(key) {
      const entry = entries.get(key);
      if (entry) {
        entries.delete(key);
        entries.set(key, entry);
      }
      return noteUse(entry);
    },
    peek: (key) => noteUse(entries.get(key)),
    set(key, value) {
      remove(key);
      const bytes = byteSize?.(value) ?? 0;
      if (!isByteCount(bytes)) throw new RangeError("invalid cached render value size");
      if (bytes > maxBytes) return value;
      entries.set(key, { value, bytes, usedAt: ++uses });
      retainedBytes += bytes;
      while (entries.size > limit || retainedBytes > maxBytes) cache.dropOldest();
      if (bytes > 0) keepWithinLimit();
      return value;
    },
    delete: remove,
    get size() {
      return entries.size;
    },
    get retainedBytes() {
      return retainedBytes;
    },
    get oldest() {
      return entries.values().next().value;
    },
    dropOldest: () => remove(entries.keys().next().value!),
  };
  if (byteSize) shares.add(new WeakRef(cache));
  return cache;
}
