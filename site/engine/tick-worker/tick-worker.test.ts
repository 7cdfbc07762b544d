import assert from "node:assert/strict";
import { test } from "node:test";
import type { EngineExports } from "../exports/exports.ts";
import { fakeEngine } from "../testing/fake-engine.ts";
import { createWorkerCounters } from "./counters.ts";
import { createTickWorker, type WorkerMode, workerMode } from "./tick-worker.ts";
import { installWorkerGuard } from "./worker-guard.ts";

const ON_PAGE = -1;
const broken = () => {
  throw new Error("the thread broke");
};

/** The worker's ticks have the results 1, 2, 3 and so on. */
function started(mode: WorkerMode, overrides: Partial<EngineExports> = {}) {
  let waits = 0;
  const fake = fakeEngine({
    q9_web_worker_start: () => 5,
    q9_web_worker_ready: () => 1,
    q9_web_worker_post() {},
    q9_web_worker_wait: () => ++waits,
    q9_web_worker_park() {},
    q9_web_worker_heap_bytes: (): number => fake.module.HEAPU8.length,
    q9_web_worker_selftest: () => 1,
    q9_session_tick: () => ON_PAGE,
    q9_session_creates: () => waits,
    ...overrides,
  });
  const counters = createWorkerCounters();
  const onStopped = test.mock.fn();
  const worker = createTickWorker({ engine: fake.engine, mode, counters, onStopped })!;
  const count = (name: string) => fake.calls.filter(([called]) => called === name).length;
  return { ...fake, worker, counters, onStopped, count };
}

test("only three values of the switch turn the worker on", () => {
  const queries = ["", "?worker=1", "?a=b&worker=2", "?worker=t", "?worker=3", "?worker=T"];
  assert.deepEqual(queries.map(workerMode), ["0", "1", "2", "t", "0", "0"]);
});

test("an engine that gives no thread gives no worker", () => {
  for (const q9_web_worker_start of [() => 0, broken]) assert.equal(started("1", { q9_web_worker_start }).worker, null);
});

const TICKS: readonly [string, WorkerMode, Partial<EngineExports>, object][] = [
  ["are waited for at once in mode 1", "1", {}, { results: [1, 2] }],
  ["return the previous result in mode 2", "2", {}, { results: [0, 1], pending: true }],
  ["stay on the page in mode t", "t", {}, {}],
  ["run on the page until the thread is ready", "2", { q9_web_worker_ready: () => 0 }, { mainTick: 2 }],
  ["move to the page when the hand-over fails", "2", { q9_web_worker_post: broken }, { stops: 1 }],
  ["move to the page after a failed wait", "1", { q9_web_worker_wait: broken }, { results: [0, ON_PAGE], stops: 1 }],
];
for (const [name, mode, exports, expected] of TICKS) {
  test(`ticks ${name}`, (t) => {
    t.mock.method(console, "warn", () => {});
    const { worker, counters, onStopped } = started(mode, exports);
    const results = [worker.tick(1), worker.tick(1)];
    assert.deepEqual(
      { results, pending: worker.pending(), mainTick: counters.mainTick, stops: onStopped.mock.callCount() },
      { results: [ON_PAGE, ON_PAGE], pending: false, mainTick: 0, stops: 0, ...expected },
    );
  });
}

test("stopping finishes the pending tick, and nothing is handed over afterwards", () => {
  const { worker, count } = started("2");
  worker.tick(1);
  worker.stop();
  worker.stop();
  assert.deepEqual([worker.park(), worker.tick(1), count("q9_web_worker_park")], [1, ON_PAGE, 1]);
});

test("under the guard every way into the engine, and every input event, first waits for the tick", () => {
  const { worker, engine, module, counters } = started("2");
  const page = new EventTarget();
  const install = () => installWorkerGuard(module, worker, counters, page);
  assert.deepEqual([install(), install()], [true, false]);
  const uses = [
    () => assert.equal(engine.call("q9_session_creates"), 1),
    () => assert.equal(module._q9_session_creates?.(), 2),
    () => engine.alloc(8),
    () => page.dispatchEvent(new Event("wheel")),
  ];
  for (const use of uses) {
    worker.tick(1);
    engine.call("q9_web_worker_ready", worker.handle);
    assert.ok(worker.pending());
    use();
    assert.ok(!worker.pending(), String(use));
  }
  assert.deepEqual([counters.callWhileOwned, worker.park()], [3, 4]);
});

test("an allocation renews views that no longer cover the memory", () => {
  const { worker, engine, module, counters } = started("2");
  installWorkerGuard(module, worker, counters, new EventTarget());
  const buffer = new ArrayBuffer(64);
  Object.assign(module, { wasmMemory: { buffer } });
  engine.alloc(8);
  assert.equal(module.HEAPU8.buffer, buffer);
});

test("the memory self-test counts stale views and wrong bytes", async () => {
  const { worker, counters } = started("t", { q9_web_worker_heap_bytes: () => 64 });
  assert.equal(await worker.selftest(1), false);
  assert.deepEqual([counters.staleView, counters.readMismatch], [1, 16]);
});

test("a self-test gives up on a thread that never gets ready", async (t) => {
  t.mock.timers.enable();
  const result = started("t", { q9_web_worker_ready: () => 0 }).worker.selftest(0);
  t.mock.timers.tick(10_000);
  await assert.rejects(result, /worker not ready/);
});
