/** Reads a byte range of a served file or of a blob, and puts up with hosts that do it badly. */

export interface RangeSource {
  readonly from: string | Blob;
  /** The whole file, of a host that answers a range with all of it. */
  whole?: Promise<Blob>;
}

/** A range that can't be had; `status` is the host's answer, 0 when there was none. */
export interface RangeFailure {
  readonly status: number;
}

/**
 * Tries without a single new byte before a range is given up: six seconds, for a phone that changes its cell.
 * More would freeze the page for long at each read once the host is gone for good.
 */
const MAX_TRIES = 6;
const FIRST_PAUSE_MS = 200;
/** A request that hangs must not hold its connection for ever; a slow one goes on where it was cut off. */
const REQUEST_MS = 15_000;

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Whether the host may answer the same request otherwise a moment later. */
const passing = (status: number) => status === 0 || status === 408 || status === 429 || status >= 500;

async function readBlob(blob: Blob, start: number, into: Uint8Array): Promise<RangeFailure | undefined> {
  try {
    const bytes = new Uint8Array(await blob.slice(start, start + into.length).arrayBuffer());
    into.set(bytes);
    return bytes.length === into.length ? undefined : { status: 0 };
  } catch {
    return { status: 0 };
  }
}

/** Copies a response's body as it comes; answers how far it got, also when the line broke. */
async function readBody(response: Response, into: Uint8Array): Promise<number> {
  const reader = response.body?.getReader();
  let filled = 0;
  try {
    while (reader && filled < into.length) {
      const { done, value } = await reader.read();
      if (done) break;
      const part = value.subarray(0, into.length - filled);
      into.set(part, filled);
      filled += part.length;
    }
    await reader?.cancel();
  } catch {
    // What has arrived counts; the rest is asked for again.
  }
  return filled;
}

/** Fills `into` with the source's bytes from `start` on. */
export async function readRange(
  source: RangeSource,
  start: number,
  into: Uint8Array,
): Promise<RangeFailure | undefined> {
  const { from } = source;
  if (typeof from !== "string") return readBlob(from, start, into);

  let filled = 0;
  let status = 0;
  let vain = 0;
  while (vain < MAX_TRIES) {
    if (vain > 0) await pause(FIRST_PAUSE_MS * 2 ** (vain - 1));
    vain++;
    const timeout = new AbortController();
    const timer = setTimeout(() => timeout.abort(), REQUEST_MS);
    try {
      if (source.whole) return await readBlob(await source.whole, start, into);
      const range = `bytes=${start + filled}-${start + into.length - 1}`;
      const response = await fetch(from, { headers: { Range: range }, signal: timeout.signal });
      status = response.status;
      if (status === 200) {
        clearTimeout(timer);
        // One download of the whole file serves all its ranges; the browser keeps a large blob on disk.
        if (source.whole) await response.body?.cancel();
        else source.whole = response.blob();
        return await readBlob(await source.whole, start, into);
      }
      if (status === 206) {
        const came = await readBody(response, into.subarray(filled));
        filled += came;
        if (filled === into.length) return undefined;
        if (came > 0) vain = 0;
        status = 0;
      } else if (!passing(status)) {
        return { status };
      }
    } catch {
      delete source.whole;
      status = 0;
    } finally {
      clearTimeout(timer);
    }
  }
  return { status };
}
