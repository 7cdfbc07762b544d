/**
 * Values that are computed on first use and then kept. A failure is kept for a few seconds, so that no frame repeats the
 * work, and is then forgotten: a file may only have been out of reach. The same holds for a value that was built without
 * such a file, like a monster without one of its layers.
 */

export interface Store<Key, Value> {
  get(key: Key): Value | undefined;
  set(key: Key, value: Value): unknown;
}

/** How long a failure is kept. */
export const FAILURE_MS = 3000;

let lastArrival = Number.NEGATIVE_INFINITY;

/** To be called when a file has come that something went without. */
export function noteArrival(): void {
  lastArrival = retryTime();
}

/** When something that fails now may be tried again, on the browser's clock, unless a file comes sooner. */
export const retryTime = (): number => performance.now() + FAILURE_MS;
export const isTimeFor = (time: number): boolean => performance.now() >= time || time <= lastArrival;

/** An error, or a value that lacks a file. It stays out of the caller's store. */
interface Makeshift {
  readonly result: { readonly value: unknown } | { readonly error: unknown };
  readonly lacksFile: boolean;
  readonly retryAt: number;
}

const makeshifts = new WeakMap<object, Map<unknown, Makeshift>>();
/** Grows when a file is out of reach, and when something that lacks one is used again. */
let lackedFiles = 0;

/** To be called when the bytes of a file can't be fetched. One that no archive holds is not meant. */
export function noteUnreachableFile(): void {
  lackedFiles++;
}

/** Whether the work had to do without a file that may still come. */
export function lacksFile(work: () => void): boolean {
  const before = lackedFiles;
  work();
  return lackedFiles !== before;
}

function keepMakeshift(store: object, key: unknown, result: Makeshift["result"], lacksFile: boolean): void {
  const kept = makeshifts.get(store) ?? new Map<unknown, Makeshift>();
  makeshifts.set(store, kept);
  for (const [old, { retryAt }] of kept) if (isTimeFor(retryAt)) kept.delete(old);
  kept.set(key, { result, lacksFile, retryAt: retryTime() });
}

/** Returns what a map or cache holds under the key; on a miss the value is created and stored. */
export function getOrCreate<Key, Value>(store: Store<Key, Value>, key: Key, create: () => NoInfer<Value>): Value {
  const known = store.get(key);
  if (known !== undefined) return known;

  const makeshift = makeshifts.get(store)?.get(key);
  if (makeshift && !isTimeFor(makeshift.retryAt)) {
    if (makeshift.lacksFile) noteUnreachableFile();
    if ("error" in makeshift.result) throw makeshift.result.error;
    return makeshift.result.value as Value;
  }

  const before = lackedFiles;
  try {
    const value = create();
    if (lackedFiles === before) store.set(key, value);
    else keepMakeshift(store, key, { value }, true);
    return value;
  } catch (error) {
    keepMakeshift(store, key, { error }, lackedFiles !== before);
    throw error;
  }
}

/** A store of what somebody else still holds: it keeps nothing from being collected. */
export function weakStore<Key, Value extends object>(): Store<Key, Value> {
  const values = new Map<Key, WeakRef<Value>>();
  return {
    get: (key) => values.get(key)?.deref(),
    set: (key, value) => values.set(key, new WeakRef(value)),
  };
}

const serials = new WeakMap<object, number>();
let lastSerial = 0;
const nextSerial = () => ++lastSerial;

/** The number of an object, by which a text can name it in the key of a cache. */
export const serialOf = (object: object): number => getOrCreate(serials, object, nextSerial);

/** Keeps the result of `make` for each list of arguments, which are compared as text. */
export function memoize<Args extends readonly unknown[], T>(make: (...args: Args) => T): (...args: Args) => T {
  const results = new Map<string, T>();
  return (...args) => getOrCreate(results, args.join("|"), () => make(...args));
}

/** Builds on the first call and keeps the result, even an undefined one. */
export function onFirstUse<T>(build: () => T): () => T {
  const built = new Map<"value", { readonly value: T }>();
  return () => getOrCreate(built, "value", () => ({ value: build() })).value;
}

/** Keeps the answer to a request that has succeeded. One that fails is made again at the next use. */
export function onceAnswered<T>(request: () => Promise<T>): () => Promise<T> {
  let answer: Promise<T> | undefined;
  return () => {
    answer ??= request().catch((error) => {
      answer = undefined;
      throw error;
    });
    return answer;
  };
}

/** Repeats a request every few seconds until it succeeds. */
export async function untilAnswered<T>(request: () => Promise<T>): Promise<T> {
  for (;;) {
    try {
      return await request();
    } catch {
      await new Promise((resolve) => setTimeout(resolve, FAILURE_MS));
    }
  }
}
