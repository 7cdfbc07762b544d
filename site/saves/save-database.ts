/** The IndexedDB database of the saves: one object store, opened on first use. */

export const DATABASE = "ashloom-saves";
const VERSION = 1;
export const STORE = "characters";

/** Runs `work` in one transaction and resolves with its request's result once the transaction is committed. */
export type Transact = <T>(
  mode: IDBTransactionMode,
  work: (store: IDBObjectStore) => { readonly result: T },
) => Promise<T>;

export function createSaveDatabase(factory: IDBFactory | null | undefined): Transact {
  let connection: Promise<IDBDatabase> | null = null;
  /** After a failed open or a lost connection, the next operation opens again. */
  const forget = () => {
    connection = null;
  };

  const attempt: Transact = async (mode, work) => {
    try {
      connection ??= open(factory, forget);
      return await run((await connection).transaction(STORE, mode), work);
    } catch (error) {
      // Some browsers drop a connection without an event, so any failure gives it up.
      connection?.then((database) => database.close()).catch(() => {});
      forget();
      throw error;
    }
  };

  return async (mode, work) => {
    const isReused = connection !== null;
    try {
      return await attempt(mode, work);
    } catch (error) {
      if (!isReused) throw error;
      // Chromium closes the connection when the disk is full, and says why only to whoever opens a new one.
      return attempt(mode, work);
    }
  };
}

function open(factory: IDBFactory | null | undefined, onClosed: () => void): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    if (!factory) throw new Error("IndexedDB unavailable");
    const request = factory.open(DATABASE, VERSION);
    request.onupgradeneeded = () => {
      if (!request.result.objectStoreNames.contains(STORE))
        request.result.createObjectStore(STORE, { keyPath: "name" });
    };
    request.onerror = () => reject(request.error ?? new Error("IndexedDB open failed"));
    request.onsuccess = () => {
      const database = request.result;
      database.onclose = onClosed;
      database.onversionchange = () => {
        database.close();
        onClosed();
      };
      resolve(database);
    };
  });
}

function run<T>(transaction: IDBTransaction, work: (store: IDBObjectStore) => { readonly result: T }): Promise<T> {
  return new Promise((resolve, reject) => {
    let request: { readonly result: T };
    try {
      request = work(transaction.objectStore(STORE));
    } catch (error) {
      // Otherwise the requests made before the error would be committed.
      reject(error);
      transaction.abort();
      return;
    }
    transaction.oncomplete = () => resolve(request.result);
    // A request's error reaches this handler before the transaction has taken it over.
    transaction.onerror = ({ target }) =>
      reject(transaction.error ?? (target as IDBRequest).error ?? new Error("IndexedDB transaction failed"));
    transaction.onabort = () => reject(transaction.error ?? new Error("IndexedDB transaction aborted"));
  });
}
