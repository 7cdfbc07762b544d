/** Starts the engine's tick worker when the switches `worker` and `play` ask for it, and publishes `__q9Worker`. */
import { createWorkerCounters, type WorkerCounters } from "../../engine/tick-worker/counters.ts";
import { createTickWorker, type WorkerMode, workerMode } from "../../engine/tick-worker/tick-worker.ts";
import { installWorkerGuard } from "../../engine/tick-worker/worker-guard.ts";
import { engineIsReady, engineOf, type Shell } from "../state/shell.ts";

const BOOT_POLL_MS = 50;

export function setUpTickWorker(shell: Shell): void {
  const counters = createWorkerCounters();
  window.__q9Worker = workerProbes(shell, counters);
  const mode = workerMode(shell.page.entry.search);
  if (mode === "0" || !shell.playMode) return;
  const poll = setInterval(() => {
    if (!engineIsReady(shell)) return;
    clearInterval(poll);
    if (browserCanRunWorker()) startWorker(shell, mode, counters);
  }, BOOT_POLL_MS);
}

const browserCanRunWorker = () =>
  crossOriginIsolated && navigator.userAgent.includes("Chrome/") && !navigator.userAgent.includes("Firefox/");

function startWorker(shell: Shell, mode: WorkerMode, counters: WorkerCounters): void {
  const { automation } = shell;
  const engine = engineOf(shell);
  const onStopped = () => {
    automation.tickWorker = null;
  };
  const worker = createTickWorker({ engine, mode, counters, onStopped });
  if (!worker) return;
  automation.tickWorker = worker;
  window.addEventListener("pagehide", worker.stop);
  if (mode !== "t") installWorkerGuard(engine.module, worker, counters, window);
}

const workerProbes = ({ automation }: Shell, counters: WorkerCounters) =>
  Object.freeze({
    get counters() {
      return { ...counters };
    },
    get callWhileOwned() {
      return counters.callWhileOwned;
    },
    get mainTick() {
      return counters.mainTick;
    },
    get staleView() {
      return counters.staleView;
    },
    get readMismatch() {
      return counters.readMismatch;
    },
    get active() {
      return automation.tickWorker !== null;
    },
    park: () => automation.tickWorker?.park() ?? 0,
    tick: (ticks: number) => automation.tickWorker?.tick(ticks) ?? 0,
    selftest: async (kind: number) => automation.tickWorker?.selftest(kind) ?? false,
  });

declare global {
  interface Window {
    __q9Worker?: ReturnType<typeof workerProbes>;
  }
}
