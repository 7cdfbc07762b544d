/**
 * Engine reads whose keys a draw learns only while it draws: a text of a panel, the cost of a skill under
 * the pointer. What one frame asks for is read ahead for the next, with everything else that it needs.
 */

const LOOKUPS = ["langStr", "langIdx", "missileCel", "skillDesc", "skillMana", "skillStrings"] as const;
export type Lookup = (typeof LOOKUPS)[number];

/** An id or a name; for a skill at a level both, as "id:level". */
export type LookupKey = string | number;

export type SeenKeys = Readonly<Record<Lookup, ReadonlySet<LookupKey>>>;
/** What was read ahead. A lookup that this frame can't read ahead is left out. */
export type ReadAhead = Readonly<Partial<Record<Lookup, ReadonlyMap<LookupKey, unknown> | undefined>>>;

export const readAhead = (keys: ReadonlySet<LookupKey>, read: (key: LookupKey) => unknown) =>
  keys.size === 0 ? undefined : new Map(Array.from(keys, (key) => [key, read(key)]));

const noKeys = () =>
  Object.fromEntries(LOOKUPS.map((lookup) => [lookup, new Set<LookupKey>()])) as Record<Lookup, Set<LookupKey>>;

export function createFrameLookups() {
  let seen = noKeys();
  return {
    /** Begins a frame; returns the keys that the last one has asked for. */
    nextFrame(): SeenKeys {
      const last = seen;
      seen = noKeys();
      return last;
    },
    find<T>(lookup: Lookup, key: LookupKey, ahead: ReadAhead | null, live: () => T): T {
      seen[lookup].add(key);
      const known = ahead?.[lookup];
      return known?.has(key) ? (known.get(key) as T) : live();
    },
  };
}
