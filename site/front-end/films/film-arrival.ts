/** Waits for a film's bytes, for as long as any arrive. */

const TIMEOUT_MS = 10_000;
const CHECK_MS = 1000;

/** Of all archives: a film that waits in line behind other downloads has not stalled. */
const bytesReceived = () => globalThis.__streamfsStats?.received ?? 0;

/** Rejects when the download is still pending and nothing has arrived for `TIMEOUT_MS`. */
export async function untilArrived(download: Promise<void> | undefined): Promise<void> {
  let timer: ReturnType<typeof setInterval> | undefined;
  const timeout = new Promise<never>((_, reject) => {
    let last = bytesReceived();
    // Counted in checks and not by the clock: while the page's thread is blocked, no progress can be reported.
    let idleMs = 0;
    timer = setInterval(() => {
      const received = bytesReceived();
      idleMs = received === last ? idleMs + CHECK_MS : 0;
      last = received;
      if (idleMs >= TIMEOUT_MS) reject(new Error(`the film's archive made no progress for ${TIMEOUT_MS} ms`));
    }, CHECK_MS);
  });
  try {
    await Promise.race([download, timeout]);
  } finally {
    clearInterval(timer);
  }
}
