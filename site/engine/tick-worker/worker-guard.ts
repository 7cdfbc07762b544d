/** Keeps the page out of the engine while the tick worker owns it: every call and input event waits for the tick. */
import type { EngineModule } from "../engine.ts";
import type { WorkerCounters } from "./counters.ts";
import type { TickWorker } from "./tick-worker.ts";

type Parkable = Pick<TickWorker, "pending" | "parking" | "park">;

const GUARDED = Symbol.for("q9.workerGuard");
const LISTENER_REMOVER = Symbol.for("q9.workerGuard.listeners");

const INPUT_EVENTS = [
  "keydown",
  "keyup",
  "pointerdown",
  "pointerup",
  "pointermove",
  "pointercancel",
  "wheel",
  "contextmenu",
  "blur",
  "visibilitychange",
  "resize",
] as const;

const HEAP_VIEWS = {
  HEAP8: Int8Array,
  HEAPU8: Uint8Array,
  HEAP16: Int16Array,
  HEAPU16: Uint16Array,
  HEAP32: Int32Array,
  HEAPU32: Uint32Array,
  HEAPF32: Float32Array,
  HEAPF64: Float64Array,
} as const;

const isWorkerExport = (name: string) => name.startsWith("q9_web_worker_");

/** Returns false, and changes nothing, when the module is guarded already. */
export function installWorkerGuard(
  module: EngineModule,
  worker: Parkable,
  counters: WorkerCounters,
  target: EventTarget,
): boolean {
  if (GUARDED in module) return false;
  const parkFirst = () => {
    if (worker.parking() || !worker.pending()) return;
    counters.callWhileOwned++;
    worker.park();
  };
  const guarded =
    <Arguments extends unknown[], Result>(call: (...args: Arguments) => Result) =>
    (...args: Arguments) => {
      parkFirst();
      return call.apply(module, args);
    };

  // By name, because a loader may define getters that throw for what it doesn't export.
  for (const name of Object.keys(module)) {
    if (!name.startsWith("_q9_") || isWorkerExport(name.slice(1))) continue;
    const call = Reflect.get(module, name);
    if (typeof call === "function") Reflect.set(module, name, guarded(call));
  }
  const malloc = guarded(module._malloc);
  module._malloc = (bytes) => {
    const address = malloc(bytes);
    renewHeapViews(module);
    return address;
  };
  module._free = guarded(module._free);
  const ccall = module.ccall.bind(module);
  module.ccall = (name, ...rest) => {
    if (!isWorkerExport(name)) parkFirst();
    return ccall(name, ...rest);
  };
  Object.assign(module, { [GUARDED]: true, [LISTENER_REMOVER]: installParkListeners(worker, target) });
  return true;
}

/** Memory that another thread has grown is not yet covered by this thread's views. */
function renewHeapViews(module: EngineModule): void {
  const buffer = module.wasmMemory?.buffer;
  if (!buffer || buffer === module.HEAPU8.buffer) return;
  if (module.updateMemoryViews) module.updateMemoryViews();
  else
    for (const [name, View] of Object.entries(HEAP_VIEWS)) Reflect.set(module, name, Reflect.construct(View, [buffer]));
}

/** Parks before any handler of the page sees an input event. Returns the function that removes the listeners. */
function installParkListeners(worker: Parkable, target: EventTarget): () => void {
  const park = () => void worker.park();
  const options = { capture: true, passive: true };
  for (const type of INPUT_EVENTS) target.addEventListener(type, park, options);
  return () => {
    for (const type of INPUT_EVENTS) target.removeEventListener(type, park, options);
  };
}
