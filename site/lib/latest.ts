/**
 * The one way to know, after a wait, whether what it was for is still wanted: a standard AbortSignal.
 *
 * What a player can leave at any moment (a game that loads, a screen, a connection) has a `Latest`. Its work takes the
 * signal that `begin` returns, calls `signal.throwIfAborted()` after each wait, and ends quietly once it is aborted.
 */
export function createLatest() {
  let current: AbortController | null = null;
  const end = () => {
    current?.abort();
    current = null;
  };
  return {
    /** Begins the next one, which ends the one before. */
    begin(): AbortSignal {
      end();
      current = new AbortController();
      return current.signal;
    },
    /** Ends the current one, if there is one: the player has left it. */
    end,
    /** The current one's. While there is none, it is aborted. */
    get signal(): AbortSignal {
      return current?.signal ?? AbortSignal.abort();
    },
  };
}

export type Latest = ReturnType<typeof createLatest>;

/** Settles like the wait, but rejects as soon as the signal is aborted. What the wait was for may go on behind it. */
export function unlessAborted<T>(signal: AbortSignal, wait: T | Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const abort = () => reject(signal.reason);
    if (signal.aborted) abort();
    signal.addEventListener("abort", abort, { once: true });
    Promise.resolve(wait)
      .then(resolve, reject)
      .finally(() => signal.removeEventListener("abort", abort));
  });
}
