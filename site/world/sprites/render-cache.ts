/** A cache of decoded animations or rasters, bounded by the number of its entries and by their bytes. */

import { useEntry } from "../../lib/recently-used.ts";

export interface RenderCache<Value> {
  /** Returns the value and makes it the most recently used. */
  get(key: string): Value | undefined;
  /** Returns the value and leaves its place: a cache that is only read this way is first in, first out. */
  peek(key: string): Value | undefined;
  /** Returns the value. One that is larger than the whole cache is not stored. */
  set(key: string, value: Value): Value;
  readonly size: number;
  readonly retainedBytes: number;
}

export const MIB = 1024 * 1024;

const isByteCount = (bytes: number) => Number.isSafeInteger(bytes) && bytes >= 0;

export function createRenderCache<Value>({
  limit = 128,
  maxBytes = 64 * MIB,
  byteSize = () => 0,
}: {
  readonly limit?: number;
  readonly maxBytes?: number;
  readonly byteSize?: (value: Value) => number;
} = {}): RenderCache<Value> {
  if (!Number.isInteger(limit) || limit < 1) throw new RangeError("render cache limit must be a positive integer");
  if (!isByteCount(maxBytes)) throw new RangeError("invalid render cache byte limit");

  /** The least recently used comes first. */
  const entries = new Map<string, { readonly value: Value; readonly bytes: number }>();
  let retainedBytes = 0;

  function remove(key: string): void {
    retainedBytes -= entries.get(key)?.bytes ?? 0;
    entries.delete(key);
  }

  return {
    get: (key) => useEntry(entries, key)?.value,
    peek: (key) => entries.get(key)?.value,
    set(key, value) {
      remove(key);
      const bytes = byteSize(value);
      if (!isByteCount(bytes)) throw new RangeError("invalid cached render value size");
      if (bytes > maxBytes) return value;
      entries.set(key, { value, bytes });
      retainedBytes += bytes;
      for (const oldest of entries.keys()) {
        if (entries.size <= limit && retainedBytes <= maxBytes) break;
        remove(oldest);
      }
      return value;
    },
    get size() {
      return entries.size;
    },
    get retainedBytes() {
      return retainedBytes;
    },
  };
}
