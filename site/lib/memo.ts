/** Values that are computed on first use and then kept. */

interface Store<Key, Value> {
  get(key: Key): Value | undefined;
  set(key: Key, value: Value): unknown;
}

/** Returns what a map or cache holds under the key; on a miss the value is created and stored. */
export function getOrCreate<Key, Value>(store: Store<Key, Value>, key: Key, create: () => NoInfer<Value>): Value {
  const known = store.get(key);
  if (known !== undefined) return known;
  const value = create();
  store.set(key, value);
  return value;
}

/** Keeps the result of `make` for each list of arguments, which are compared as text. */
export function memoize<Args extends readonly unknown[], T>(make: (...args: Args) => T): (...args: Args) => T {
  const results = new Map<string, T>();
  return (...args) => getOrCreate(results, args.join("|"), () => make(...args));
}

/** Builds on the first call and keeps the result, even an undefined one. A build that throws is tried again. */
export function onFirstUse<T>(build: () => T): () => T {
  let built: { readonly value: T } | undefined;
  return () => {
    built ??= { value: build() };
    return built.value;
  };
}
