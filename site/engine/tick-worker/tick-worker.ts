/**
 * Runs the engine's ticks on one of the engine's own threads. While a tick is pending the engine belongs to that
 * thread, so the page must `park` (wait for the tick) before it calls the engine or reads its memory.
 */
import { parseQuery } from "../../lib/query.ts";
import type { Engine } from "../engine.ts";
import type { WorkerCounters } from "./counters.ts";
import { refreshStaleViews, runSelfTest } from "./self-tests.ts";

/** "0": off. "1": each tick is waited for at once. "2": only when the engine is next needed. "t": self-tests only. */
export type WorkerMode = "0" | "1" | "2" | "t";

export function workerMode(search: string): WorkerMode {
  const mode = parseQuery(search).text("worker");
  return mode === "1" || mode === "2" || mode === "t" ? mode : "0";
}

export interface TickWorkerOptions {
  readonly engine: Engine;
  readonly mode: WorkerMode;
  readonly counters: WorkerCounters;
  /** Called once, when the thread was stopped or has failed. */
  onStopped(): void;
}

/** The engine defines what this number means. */
const START_ARGUMENT = 1024;

function startThread(engine: Engine): number {
  try {
    return engine.has("q9_web_worker_start") ? engine.call("q9_web_worker_start", START_ARGUMENT) : 0;
  } catch {
    return 0;
  }
}

/** Returns null when the engine has no thread to give. */
export function createTickWorker({ engine, mode, counters, onStopped }: TickWorkerOptions) {
  const handle = startThread(engine);
  if (handle === 0) return null;
  let pending = false;
  let parking = false;
  let stopped = false;
  let last = 0;

  function shutDown(): void {
    if (stopped) return;
    stopped = true;
    onStopped();
    try {
      engine.call("q9_web_worker_park", handle);
    } catch {
      // The thread is given up either way.
    }
  }

  function fail(error: unknown): void {
    shutDown();
    console.warn("worker path off:", error);
  }

  function park(): number {
    if (parking || !pending) return last;
    pending = false;
    parking = true;
    try {
      last = engine.call("q9_web_worker_wait", handle);
      refreshStaleViews(engine, handle);
    } catch (error) {
      fail(error);
    } finally {
      parking = false;
    }
    return last;
  }

  /** Returns whether the thread took the ticks. */
  function post(ticks: number): boolean {
    if (stopped || mode === "t") return false;
    try {
      if (engine.call("q9_web_worker_ready", handle) === 0) counters.mainTick++;
      else {
        engine.call("q9_web_worker_post", handle, ticks);
        pending = true;
      }
    } catch (error) {
      fail(error);
    }
    return pending;
  }

  return {
    /** The engine's number for the thread. */
    handle,
    /** Whether a tick was handed over and not yet waited for. */
    pending: () => pending,
    /** Whether a wait is in progress. */
    parking: () => parking,
    /** Returns the result of these ticks, or in mode "2" that of the previous ones. */
    tick(ticks: number): number {
      park();
      if (!post(ticks)) return engine.call("q9_session_tick", ticks);
      return mode === "1" ? park() : last;
    },
    /** Waits for the pending tick, if any. Returns the last tick's result. */
    park,
    selftest: (kind: number): Promise<boolean> => runSelfTest({ engine, handle, counters, park }, kind),
    /** Finishes the pending tick and stops the thread for good. */
    stop(): void {
      park();
      shutDown();
    },
  };
}

export type TickWorker = NonNullable<ReturnType<typeof createTickWorker>>;
