/** Counts what a page can leak besides its heap: timers, audio contexts and engine memory. */
import { intervals } from "./clock.ts";

const audioContexts = new Set<AudioContext>();
let engineBlocks = 0;

/** Larger than any gap between the engine's blocks, so a block of this size lands above them all. */
const PROBE_BYTES = 4 << 20;

/** Call it before the page's scripts run. */
export function watchBrowser(): void {
  Object.assign(window, {
    AudioContext: class extends AudioContext {
      constructor(options?: AudioContextOptions) {
        super(options);
        audioContexts.add(this);
      }
      override close() {
        audioContexts.delete(this);
        return super.close();
      }
    },
  });
}

export function watchEngine(): void {
  const module = window.Module!;
  const { _malloc, _free } = module;
  module._malloc = (bytes) => {
    engineBlocks++;
    return _malloc(bytes);
  };
  module._free = (address) => {
    if (address) engineBlocks--;
    _free(address);
  };
}

export function countResources() {
  const top = window.Module!._malloc(PROBE_BYTES);
  window.Module!._free(top);
  return { engineKB: Number(top) >> 10, engineBlocks, timers: intervals.size, audioContexts: audioContexts.size };
}
