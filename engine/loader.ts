/** The classic script that the page's boot appends: it completes the page global `Module` and starts the engine. */
import { type EngineConfig, startEngine } from "./module.ts";

startEngine((globalThis as unknown as { Module: EngineConfig }).Module);
