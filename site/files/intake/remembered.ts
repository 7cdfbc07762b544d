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

/** Browsers without the query only have handles of private copies, which are always readable. */
const permissionOf = async (handle: FileSystemFileHandle): Promise<PermissionState> =>
  (await handle.queryPermission?.(READ)) ?? "granted";

/** Returns how many handles are remembered, and the readable ones. `ask` lets the browser prompt, which needs a click. */
export async function restore(ask: boolean): Promise<{ readonly count: number; readonly handles: Handles }> {
  const all = await remembered();
  const handles: FileSystemFileHandle[] = [];
  let mayAsk = ask;
  for (const handle of all) {
    let state = await permissionOf(handle).catch(() => "denied");
    if (state === "prompt" && mayAsk) {
      state = (await handle.requestPermission?.(READ).catch(() => "denied")) ?? "denied";
      // Who refuses one file isn't asked for each of the others.
      mayAsk = state === "granted";
    }
    if (state === "granted") handles.push(handle);
  }
  return { count: all.length, handles };
}
