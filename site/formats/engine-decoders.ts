/**
 * Gives the format decoders access to the engine's own decoders. They fall back on their own code without it: before it
 * has loaded, in workers, and where a build lacks the export.
 */
import type { Engine } from "../engine/engine.ts";
import type { ExportName } from "../engine/exports/exports.ts";

/** What the decoders use of the engine's handle. */
export type DecoderEngine = Pick<
  Engine,
  "has" | "call" | "address" | "withBytes" | "alloc" | "release" | "write" | "copy"
>;

let installed: DecoderEngine | null = null;

/** Sets or clears the engine that this thread's decoders use. */
export function setDecoderEngine(engine: DecoderEngine | null): void {
  installed = engine;
}

/** The engine, if it can decode this: `name` is the export that does it. */
export const engineWith = (name: ExportName): DecoderEngine | null => (installed?.has(name) ? installed : null);
