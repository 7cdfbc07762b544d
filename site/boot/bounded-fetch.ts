/** A fetch with a timeout, for the boot: a host may accept a request and never respond. */

/** The timeout covers only the wait for the response headers. */
export async function fetchBounded(
  url: string,
  init: RequestInit,
  what: string,
  deadlineMs: number,
): Promise<Response> {
  const stop = new AbortController();
  const timer = setTimeout(() => stop.abort(), deadlineMs);
  try {
    return await fetch(url, { ...init, signal: stop.signal });
  } catch (error) {
    // Browsers name neither the file nor the reason.
    if (!stop.signal.aborted) throw new Error(`${what} could not be loaded`, { cause: error });
    throw new Error(`${what} did not answer within ${deadlineMs}ms -- the host accepted the request and then stalled`);
  } finally {
    clearTimeout(timer);
  }
}
