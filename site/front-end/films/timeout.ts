/** The timeout of a film's downloads and of its decoder: it limits the time without progress, never the total time. */

const TIMEOUT_MS = 10_000;
const CHECK_MS = 1000;

/**
 * Rejects when `work` is still pending and `progress`, a count such as the bytes received, has not changed
 * for `TIMEOUT_MS`. The error names `subject`. The work itself goes on, so a later film may still use it.
 */
export async function withTimeout<T>(work: Promise<T>, subject: string, progress = () => 0): Promise<T> {
  let timer: ReturnType<typeof setInterval> | undefined;
  const timeout = new Promise<never>((_, reject) => {
    let last = progress();
    // Counted in checks and not by the clock: while the page's thread is blocked, no progress can be reported.
    let idleMs = 0;
    timer = setInterval(() => {
      const current = progress();
      idleMs = current === last ? idleMs + CHECK_MS : 0;
      last = current;
      if (idleMs >= TIMEOUT_MS) reject(new Error(`${subject} made no progress for ${TIMEOUT_MS} ms`));
    }, CHECK_MS);
  });
  try {
    return await Promise.race([work, timeout]);
  } finally {
    clearInterval(timer);
  }
}
