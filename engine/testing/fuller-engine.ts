/**
 * The stand-in as a large engine behaves: it has the exports of `fuller/` too, its loader publishes them all long before
 * they can be called, and a call that comes too soon ends it for good. Tests of the page choose it with the option
 * `engine`.
 */
import { type EngineConfig, startEngine } from "../module.ts";
import { FULLER_FAMILIES } from "./fuller/families.ts";

/** Of the page's frames: enough for all that it does while it waits. */
const FRAMES_BEFORE_START = 30;

const config = (globalThis as unknown as { Module: EngineConfig }).Module;
const { onRuntimeInitialized } = config;
let runs = false;

async function start(): Promise<void> {
  for (let frames = 0; frames < FRAMES_BEFORE_START; ) {
    await new Promise(requestAnimationFrame);
    if ("__q9Shell" in window) frames++;
  }
  runs = true;
  onRuntimeInitialized?.();
}

const module = startEngine(Object.assign(config, { onRuntimeInitialized: () => void start() }), FULLER_FAMILIES);
for (const [name, run] of Object.entries(module)) {
  if (typeof run !== "function" || !/^(_|ccall$)/.test(name)) continue;
  const guarded = (...args: unknown[]) => {
    if (runs) return Reflect.apply(run, module, args);
    const error = new Error(`Aborted(${name} was called before the engine's start)`);
    reportError(error);
    throw error;
  };
  Object.assign(module, { [name]: guarded });
}
