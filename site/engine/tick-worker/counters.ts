/** What the tick worker counts for scripts. */

export const createWorkerCounters = () => ({
  /** Engine calls that had to wait for a pending tick. */
  callWhileOwned: 0,
  /** Ticks that ran on the page's thread because the worker wasn't ready. */
  mainTick: 0,
  /** Times that the memory self-test found the page's views out of date. */
  staleView: 0,
  /** Bytes that the same test read back wrong. */
  readMismatch: 0,
});

export type WorkerCounters = ReturnType<typeof createWorkerCounters>;
