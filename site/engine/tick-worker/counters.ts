/** What the tick worker counts for scripts. */

export interface WorkerCounters {
  /** Engine calls that had to wait for a pending tick. */
  callWhileOwned: number;
  /** Ticks that ran on the page's thread because the worker wasn't ready. */
  mainTick: number;
  /** Times that the memory self-test found the page's views out of date. */
  staleView: number;
  /** Bytes that the same test read back wrong. */
  readMismatch: number;
}

export const createWorkerCounters = (): WorkerCounters => ({
  callWhileOwned: 0,
  mainTick: 0,
  staleView: 0,
  readMismatch: 0,
});
