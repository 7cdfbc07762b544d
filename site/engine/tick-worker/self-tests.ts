/** Checks that the engine's thread runs, and that it shares memory and files with the page. */
import type { Engine } from "../engine.ts";
import type { WorkerCounters } from "./counters.ts";

interface Thread {
  readonly engine: Engine;
  readonly handle: number;
  readonly counters: WorkerCounters;
  park(): void;
}

const READY_POLL_MS = 5;
const READY_TIMEOUT_MS = 10_000;
const TEST_FILE = "/tmp/wsel";
const PATTERN = Uint8Array.from({ length: 16 }, (_, i) => i * 37 + 11);

const passes = (engine: Engine, handle: number, kind: number, text = "v") =>
  engine.call("q9_web_worker_selftest", handle, kind, text) === 1;

/** Makes the page's views cover memory that the thread has grown. Returns whether they were out of date. */
export function refreshStaleViews(engine: Engine, handle: number): boolean {
  const stale = engine.module.HEAPU8.length !== engine.call("q9_web_worker_heap_bytes");
  // The engine's runtime renews the views in any call that passes a text.
  if (stale) passes(engine, handle, 0);
  return stale;
}

/** The thread grows the memory and writes a pattern just past the old end. */
function seesGrownMemory({ engine, handle, counters }: Thread): boolean {
  const oldEnd = engine.call("q9_web_worker_heap_bytes");
  if (!passes(engine, handle, 1)) return false;
  if (refreshStaleViews(engine, handle)) counters.staleView++;
  const written = engine.module.HEAPU8.subarray(oldEnd, oldEnd + PATTERN.length);
  const wrong = PATTERN.filter((byte, i) => written[i] !== byte).length;
  counters.readMismatch += wrong;
  written.fill(0);
  return wrong === 0;
}

function readsFile({ engine, handle }: Thread): boolean {
  engine.module.FS?.writeFile(TEST_FILE, Uint8Array.of(1, 2, 3, 4));
  return passes(engine, handle, 2, TEST_FILE);
}

/** By kind. The engine alone knows what 0 and 3 check. */
const SELF_TESTS: readonly ((thread: Thread) => boolean)[] = [
  ({ engine, handle }) => passes(engine, handle, 0),
  seesGrownMemory,
  readsFile,
  ({ engine, handle }) => passes(engine, handle, 3),
];

export async function runSelfTest(thread: Thread, kind: number): Promise<boolean> {
  const deadline = Date.now() + READY_TIMEOUT_MS;
  while (thread.engine.call("q9_web_worker_ready", thread.handle) === 0) {
    if (Date.now() >= deadline) throw new Error("worker not ready");
    await new Promise((resolve) => setTimeout(resolve, READY_POLL_MS));
  }
  thread.park();
  return SELF_TESTS[kind]?.(thread) ?? false;
}
