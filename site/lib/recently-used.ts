/** A `Map` as a cache that drops what was used longest ago: it iterates in the order of insertion. */

/** Returns the entry's value and makes the entry the most recently used. */
export function useEntry<Key, Value>(entries: Map<Key, Value>, key: Key): Value | undefined {
  const value = entries.get(key);
  if (value === undefined) return undefined;
  entries.delete(key);
  entries.set(key, value);
  return value;
}

/** Adds an entry, and drops the least recently used one if there are more than `limit` now. */
export function addEntry<Key, Value>(entries: Map<Key, Value>, key: Key, value: Value, limit: number): void {
  entries.set(key, value);
  if (entries.size > limit) entries.delete(entries.keys().next().value!);
}
