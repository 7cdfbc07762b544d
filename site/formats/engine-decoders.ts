/**
 * The engine brings decoders of its own for some formats. Decoders here ask for it and do the work
 * themselves without it: before it has loaded, in worker threads, and where a build lacks the export.
 */

/** What the decoders use of the engine's handle. */
export interface DecoderEngine {
  has(name: string): boolean;
  call(name: string, ...args: (number | bigint | string)[]): number;
  address(name: string, ...args: (number | bigint | string)[]): number;
  withBytes<T>(bytes: Uint8Array, use: (address: number) => T): T;
  alloc(bytes: number): number;
  release(address: number): void;
  write(address: number, bytes: Uint8Array): void;
  copy(address: number, length: number): Uint8Array;
}

let installed: DecoderEngine | null = null;

/** Lends the engine to every decoder of this thread, or takes it back. */
export function setDecoderEngine(engine: DecoderEngine | null): void {
  installed = engine;
}

/** The engine, if it can decode this: `name` is the export that does it. */
export const engineWith = (name: string): DecoderEngine | null => (installed?.has(name) ? installed : null);
