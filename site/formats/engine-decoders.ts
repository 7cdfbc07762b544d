/**
 * Gives the format decoders access to the engine's own decoders. They fall back on their own code without it: before it
 * has loaded, in workers, and where a build lacks the export.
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

/** Sets or clears the engine that this thread's decoders use. */
export function setDecoderEngine(engine: DecoderEngine | null): void {
  installed = engine;
}

/** The engine, if it can decode this: `name` is the export that does it. */
export const engineWith = (name: string): DecoderEngine | null => (installed?.has(name) ? installed : null);
