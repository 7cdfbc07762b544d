/** The handles of the player's files, kept in IndexedDB for the next visit. Without it the player picks again. */

const DATABASE = "q9-byo";
const STORE = "handles";
const KEY = "set";
const READ = { mode: "read" } as const;

type Handles = readonly FileSystemFileHandle[];

/** Resolves once the transaction has been committed. */
async function transact<T>(mode: IDBTransactionMode, operation: (store: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const database = await new Promise<IDBDatabase>((resolve, reject) => {
    const opening = indexedDB.open(DATABASE, 1);
    opening.onupgradeneeded = () => opening.result.createObjectStore(STORE);
    opening.onsuccess = () => resolve(opening.result);
    opening.onerror = () => reject(opening.error);
  });
  return new Promise<T>((resolve, reject) => {
    const transaction = database.transaction(STORE, mode);
    const request = operation(transaction.objectStore(STORE));
    transaction.oncomplete = () => resolve(request.result);
    transaction.onabort = () => reject(transaction.error);
  }).finally(() => database.close());
}

/** Rejects when the browser can't say what is remembered. */
export const readRemembered = async (): Promise<Handles> =>
  (await transact<Handles | undefined>("readonly", (store) => store.get(KEY))) ?? [];

export const remembered = (): Promise<Handles> => readRemembered().catch(() => []);

/** Replaces the set, and returns whether that worked. */
export const remember = (handles: Handles): Promise<boolean> =>
  transact("readwrite", (store) => store.put(handles, KEY)).then(
    () => true,
    () => false,
  );

export const forget = (): Promise<void> => transact("readwrite", (store) => store.delete(KEY)).catch(() => {});

async function readPermission(handle: FileSystemFileHandle, ask: boolean): Promise<PermissionState | undefined> {
  try {
    // Browsers without the query only have handles of private copies, which are always readable.
    const state = (await handle.queryPermission?.(READ)) ?? "granted";
    return state !== "granted" && ask ? await handle.requestPermission?.(READ) : state;
  } catch {
    return "denied";
  }
}

async function withPermission(handles: Handles, state: PermissionState, ask = false): Promise<Handles> {
  const matching: FileSystemFileHandle[] = [];
  for (const handle of handles) if ((await readPermission(handle, ask)) === state) matching.push(handle);
  return matching;
}

/** Returns how many handles are remembered, and the readable ones. `ask` lets the browser prompt, which needs a click. */
export async function restore(ask: boolean): Promise<{ readonly count: number; readonly handles: Handles }> {
  const all = await remembered();
  return { count: all.length, handles: await withPermission(all, "granted", ask) };
}

/** The remembered handles that the player has not been asked about on this visit. */
export const awaitingPermission = async (): Promise<Handles> => withPermission(await remembered(), "prompt");
