/** The classic script that the page's boot appends: it completes the page global `Module` and starts the engine. */
import { type EngineConfig, startEngine } from "./module.ts";
import type { EngineStreamFs } from "./streamfs/chunk-cache.ts";

const page = globalThis as unknown as { Module: EngineConfig; StreamFS: EngineStreamFs };
startEngine(page.Module, page.StreamFS);
