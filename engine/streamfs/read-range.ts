/** Reads a byte range of a URL or a blob, with retries, and copes with hosts that handle ranges badly. */
import { CHANGED, RANGE_ADDRESSES } from "./protocol.ts";

export interface RangeSource {
  readonly from: string | Blob;
  /** The file's size when the page found it. */
  readonly size: number;
  /** The whole file, if the host ignores ranges and sent everything. */
  whole?: Promise<Blob>;
  /** The host's tag for the file as it was first read. */
  tag?: string;
  /** Who handles an address that names a range. Not known before the first answer. */
  addresses?: "host" | "nobody" | "cache" | undefined;
}

/** A range that could not be read; `status` is the HTTP status, 0 when there was no response, or `CHANGED`. */
export interface RangeFailure {
  readonly status: number;
}

/**
 * Attempts without progress before a range fails: six seconds, enough for a phone to change cells. More would freeze
 * the page for long on each read once the host is gone.
 */
const MAX_TRIES = 9;
const FIRST_PAUSE_MS = 200;
/** The longest pause between two attempts: short, so that a host that is back is soon found. */
const MAX_PAUSE_MS = 1000;
const pauseAfter = (vain: number) => Math.min(MAX_PAUSE_MS, FIRST_PAUSE_MS * 2 ** (vain - 1));
/** How long all attempts take together at a host that refuses each at once. */
export const PATIENCE_MS = Array.from({ length: MAX_TRIES - 1 }, (_, i) => pauseAfter(i + 1)).reduce((a, b) => a + b);
/** Timeout of one request. A slow request that hits it is resumed where it stopped. */
const REQUEST_MS = 15_000;
/**
 * The most that is requested at once after a request without any response. Some proxies pass a response on only when they
 * have all of it, which on a slow line takes longer than the timeout.
 */
const RETRY_BYTES = 128 * 1024;

/** After so long without a byte, the host is asked whether it is there. It has the same time to answer. */
export const SILENCE_MS = 1000;

/** A request whose answer hasn't come in full. */
interface UnderWay {
  readonly file: string;
  readonly from: number;
  /** When the request was sent, or last received something. */
  heard: number;
  readonly abort: () => void;
}

const underWay = new Set<UnderWay>();
/** Whether the host has left the last question unanswered. */
let isAway = false;

/** How often a paused request checks whether it may go on. */
const REST_MS = 20;
/**
 * How long a response may go on after its request is paused. Many are complete by then, and browsers cache only
 * complete ones. The requests that it makes room for take a round trip anyway.
 */
const SOON_MS = 100;

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Whether a status is transient, so that a retry may succeed. */
export const passing = (status: number) => status === 0 || status === 408 || status === 429 || status >= 500;

/**
 * Reads on to the end of the stream, which comes after the last byte. A browser caches nothing of a response that is
 * cancelled before it.
 */
async function awaitEnd(reader: ReadableStreamDefaultReader<Uint8Array>): Promise<void> {
  const { done } = await reader.read();
  if (!done) await reader.cancel();
}

/** Copies a body as it arrives; returns how far it got, even if the connection broke. */
async function readBody(
  body: ReadableStream<Uint8Array> | null,
  into: Uint8Array,
  onProgress: (bytes: number) => void = () => {},
  mustRest = () => false,
): Promise<number> {
  const reader = body?.getReader();
  let filled = 0;
  let leaving: ReturnType<typeof setTimeout> | undefined;
  try {
    while (reader && filled < into.length) {
      const { done, value } = await reader.read();
      if (done) break;
      const part = value.subarray(0, into.length - filled);
      into.set(part, filled);
      filled += part.length;
      onProgress(part.length);
      if (mustRest()) leaving ??= setTimeout(() => reader.cancel(), SOON_MS);
    }
    if (reader && filled === into.length) void awaitEnd(reader).catch(() => {});
    else await reader?.cancel();
  } catch {
    // Keep what has arrived; the rest is requested again.
  } finally {
    clearTimeout(leaving);
  }
  return filled;
}

/** As a stream: while the page's thread waits for these bytes, Firefox never finishes the blob's `arrayBuffer()`. */
async function readBlob(
  blob: Blob,
  start: number,
  into: Uint8Array,
  onProgress?: (bytes: number) => void,
): Promise<RangeFailure | undefined> {
  const filled = await readBody(blob.slice(start, start + into.length).stream(), into, onProgress);
  return filled === into.length ? undefined : { status: 0 };
}

/**
 * Returns the whole body as a blob, whose parts the browser can keep on disk. Reads it as a stream, for the same reason
 * as `readBlob`. Rejects a body of another size than the file's, such as a notice that the host is away.
 */
async function readWhole({ body }: Response, size: number, onProgress: (bytes: number) => void): Promise<Blob> {
  const parts: Blob[] = [];
  const reader = body?.getReader();
  for (let piece = await reader?.read(); piece?.value; piece = await reader?.read()) {
    parts.push(new Blob([piece.value]));
    onProgress(piece.value.length);
  }
  const whole = new Blob(parts);
  if (whole.size !== size) throw new Error(`${whole.size} bytes came in place of ${size}`);
  return whole;
}

/** Who handles addresses that name a range. A cache on the way would keep the whole file under each. */
function whoHandlesAddresses({ headers }: Response): RangeSource["addresses"] {
  if (headers.has(RANGE_ADDRESSES)) return "host";
  return headers.has("via") || headers.has("age") ? "cache" : "nobody";
}

/**
 * Under one address, a browser caches little of a large file, and nothing that arrives while another piece is on its
 * way. So each range gets an address of its own, which most hosts ignore. A host that understands it gets no `Range`
 * header: Firefox doesn't cache the response to one, and a cache on the way would cut the range out of the piece.
 *
 * `no-cache` has the browser ask the host each time whether the cached piece is still current. Few hosts tell it to.
 */
function request({ addresses }: RangeSource, file: string, [start, from, end]: readonly number[], signal: AbortSignal) {
  const options = { signal, cache: "no-cache" } as const;
  const headers = { Range: `bytes=${from}-${end}` };
  if (!addresses || addresses === "cache") return fetch(file, { ...options, headers });
  const address = new URL(file);
  address.searchParams.set("range", `${addresses === "host" ? from : start}-${end}`);
  return fetch(address, addresses === "host" ? options : { ...options, headers });
}

/**
 * Whether a login page, or a notice that the host is away, has come in the file's place. Some hosts send it with the status
 * of a success, or look for the range in it and find none (416).
 */
function isNotice({ size }: RangeSource, { ok, status, headers }: Response): boolean {
  if (status === 416) return headers.get("content-range")?.endsWith(`/${size}`) === false;
  return ok && headers.get("content-type")?.startsWith("text/html") === true;
}

/** Whether the host has another file by now, whose pieces don't fit those of the old one. Not every host sends a tag. */
function hasChanged(source: RangeSource, { headers }: Response): boolean {
  const range = headers.get("content-range") ?? headers.get(RANGE_ADDRESSES) ?? "";
  const size = /\/(\d+)$/.exec(range)?.[1] ?? source.size;
  if (Number(size) !== source.size) return true;
  // A proxy on the way may mark the tag as a weak one.
  const tag = headers.get("etag")?.replace(/^W\//, "") ?? source.tag;
  if (tag) source.tag ??= tag;
  return tag !== source.tag;
}

/**
 * A host that is back after a silence often answers only new requests. So while nothing arrives, it is asked for a
 * single byte. If it answers this but not the question before, all requests that are still silent are sent again. A
 * host that is only slow answers each question.
 */
export async function renewUnanswered(): Promise<void> {
  const now = performance.now();
  const [first, ...others] = underWay;
  if (!first || [first, ...others].some(({ heard }) => now - heard < SILENCE_MS)) return;
  const { file, from } = first;
  const headers = { Range: `bytes=${from}-${from}` };
  const signal = AbortSignal.timeout(SILENCE_MS);
  const answer = await fetch(file, { headers, signal, cache: "no-store" }).catch(() => undefined);
  if (isAway && answer) for (const { heard, abort } of underWay) if (heard < now) abort();
  isAway = !answer;
  await answer?.body?.cancel();
}

/** What has come: the range, the whole file from a host that ignores ranges, a notice in its place, or none of it. */
function kindOf(source: RangeSource, response: Response): "range" | "whole" | "notice" | "failure" {
  const { status, headers } = response;
  if (isNotice(source, response)) return "notice";
  if (status === 206 || (status === 200 && headers.get(RANGE_ADDRESSES)?.includes("/"))) return "range";
  return status === 200 ? "whole" : "failure";
}

/** One download of the whole file serves all its ranges; the browser keeps a large blob on disk. */
async function keepWhole(source: RangeSource, response: Response, onProgress: (bytes: number) => void): Promise<Blob> {
  if (source.whole) await response.body?.cancel();
  source.whole ??= readWhole(response, source.size, onProgress).catch((error) => {
    delete source.whole;
    throw error;
  });
  return source.whole;
}

/**
 * Fills `into` with the source's bytes from `start` on, and reports each piece as it arrives. Pauses while `mustRest`
 * returns true, to make room for other requests, and then goes on where it stopped.
 */
export async function readRange(
  source: RangeSource,
  start: number,
  into: Uint8Array,
  onProgress: (bytes: number) => void = () => {},
  mustRest = () => false,
): Promise<RangeFailure | undefined> {
  const { from } = source;
  if (typeof from !== "string") return readBlob(from, start, into, onProgress);

  let filled = 0;
  let status = 0;
  let vain = 0;
  let ignoresRange = false;
  let longest = into.length;
  while (vain < MAX_TRIES) {
    if (vain > 0) await pause(pauseAfter(vain));
    vain++;
    while (mustRest()) await pause(REST_MS);
    const timeout = new AbortController();
    const abort = () => timeout.abort();
    const timer = setTimeout(abort, REQUEST_MS);
    const asked: UnderWay = { file: from, from: start + filled, heard: performance.now(), abort };
    status = 0;
    try {
      if (source.whole) return await readBlob(await source.whole, start, into);
      const end = Math.min(into.length, filled + longest);
      underWay.add(asked);
      const response = await request(source, from, [start, start + filled, start + end - 1], timeout.signal);
      const kind = kindOf(source, response);
      if (kind === "notice") {
        await response.body?.cancel();
        continue;
      }
      if (kind === "whole" && !ignoresRange) {
        // A proxy may have cut the address, or the browser asked for a piece of an older file and has dropped that now.
        if (source.addresses === "host") source.addresses = "nobody";
        ignoresRange = true;
        vain = 0;
        await response.body?.cancel();
        continue;
      }
      if (response.ok && hasChanged(source, response)) {
        await response.body?.cancel();
        return { status: CHANGED };
      }
      source.addresses ??= whoHandlesAddresses(response);
      if (kind === "whole") {
        clearTimeout(timer);
        underWay.delete(asked);
        return await readBlob(await keepWhole(source, response, onProgress), start, into);
      }
      if (kind === "failure") {
        status = response.status;
        if (passing(status)) continue;
        return { status };
      }
      const note = (bytes: number) => {
        asked.heard = performance.now();
        onProgress(bytes);
      };
      const came = await readBody(response.body, into.subarray(filled, end), note, mustRest);
      filled += came;
      if (filled === into.length) return undefined;
      if (came > 0) vain = 0;
    } catch {
      longest = RETRY_BYTES;
    } finally {
      clearTimeout(timer);
      underWay.delete(asked);
    }
  }
  return { status };
}
