/** The tick worker without a thread: posting only counts the ticks, and waiting runs them. */
import type { EngineContext, Exports } from "./exports.ts";

const HANDLE = 1;
const SELF_TEST = Object.freeze({ growMemory: 1, readFile: 2 });
const PATTERN = Uint8Array.from({ length: 16 }, (_, i) => i * 37 + 11);

export function tickWorkerExports({ memory, files, local }: EngineContext): Exports {
  let running = false;
  let posted = 0;

  function growAndWritePattern(): void {
    const oldEnd = memory.HEAPU8.length;
    memory.free(memory.malloc(oldEnd));
    memory.HEAPU8.set(PATTERN, oldEnd);
  }

  return {
    q9_web_worker_start() {
      running = true;
      return HANDLE;
    },
    q9_web_worker_ready: (handle) => Number(running && handle === HANDLE),
    q9_web_worker_post(_handle, ticks) {
      posted += ticks;
    },
    q9_web_worker_wait() {
      const ticks = posted;
      for (; posted > 0; posted--) local.session?.server.tick();
      return ticks;
    },
    q9_web_worker_park() {
      running = false;
    },
    q9_web_worker_heap_bytes: () => memory.HEAPU8.length,
    q9_web_worker_selftest(_handle, kind, text) {
      if (kind === SELF_TEST.readFile) return Number(files.open(memory.text(text))?.(0, 4).join() === "1,2,3,4");
      if (kind === SELF_TEST.growMemory) growAndWritePattern();
      return Number(running);
    },
  };
}
