/**
 * Shared memory through which the worker reads one archive file at a time from the page. The worker blocks while it
 * waits, because the renderers read their files in the middle of a draw.
 */
import type { FromWorker } from "./messages.ts";

const CONTROL_BYTES = 16;
const DATA_BYTES = 32 * 1024 * 1024;
const TIMEOUT_MS = 20_000;

/** The control words: the number of the last request that was answered, and the length of its file. */
const ANSWERED = 0;
const LENGTH = 1;
const MISSING = -1;
const TOO_LARGE = -2;

const controlWords = (memory: SharedArrayBuffer) => new Int32Array(memory, 0, CONTROL_BYTES / 4);

/** Undefined where the page may not share memory. */
export const createFileChannel = (): SharedArrayBuffer | undefined =>
  globalThis.crossOriginIsolated ? new SharedArrayBuffer(CONTROL_BYTES + DATA_BYTES) : undefined;

/** The page's side. */
export function answerRequest(memory: SharedArrayBuffer, request: number, file: Uint8Array | null): void {
  const control = controlWords(memory);
  const data = new Uint8Array(memory, CONTROL_BYTES);
  if (!file) control[LENGTH] = MISSING;
  else if (file.length > data.length) control[LENGTH] = TOO_LARGE;
  else {
    data.set(file);
    control[LENGTH] = file.length;
  }
  Atomics.store(control, ANSWERED, request);
  Atomics.notify(control, ANSWERED);
}

/** Returns a file, null when the archives lack it, or undefined when it has to come by message instead. */
export type FetchSync = (path: string) => Uint8Array | null | undefined;

/** The worker's side. Requests are numbered, so a late answer is never taken for that of the next request. */
export function makeFetchSync(
  memory: SharedArrayBuffer,
  post: (message: FromWorker) => void,
  timeoutMs = TIMEOUT_MS,
): FetchSync {
  const control = controlWords(memory);
  let request = 0;
  return (path) => {
    post({ type: "need", sync: ++request, paths: [path] });
    const deadline = performance.now() + timeoutMs;
    for (let last = Atomics.load(control, ANSWERED); last !== request; last = Atomics.load(control, ANSWERED)) {
      if (Atomics.wait(control, ANSWERED, last, deadline - performance.now()) === "timed-out") return undefined;
    }
    const length = control[LENGTH]!;
    if (length === TOO_LARGE) return undefined;
    return length === MISSING ? null : new Uint8Array(memory, CONTROL_BYTES, length).slice();
  };
}
