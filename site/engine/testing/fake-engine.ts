/** A fake engine for tests: it runs a table of exports and records the calls. */
import { createEngine, type Engine, type EngineModule } from "../engine.ts";
import type { EngineExports, ExportName } from "../exports/exports.ts";

type Value = number | bigint | string | undefined;

export interface FakeEngine {
  readonly module: EngineModule;
  readonly engine: Engine;
  /** Name and arguments of each call, the oldest first; memory is not counted. */
  readonly calls: [name: ExportName, ...args: Value[]][];
  /** Blocks that were not freed. */
  readonly blocks: ReadonlySet<number>;
  /** Puts bytes into memory, for an export to return their address. */
  place(bytes: Uint8Array): bigint;
  /** Writes where a caller said. */
  write(address: bigint, bytes: Uint8Array): void;
  read(address: bigint, length: number): Uint8Array;
}

export function fakeEngine(exports: Partial<EngineExports>): FakeEngine {
  const heap = new Uint8Array(1 << 20);
  const calls: FakeEngine["calls"] = [];
  const blocks = new Set<number>();
  let next = 16;
  const malloc = (bytes: number | bigint) => {
    const address = next;
    next += (Number(bytes) + 15) & ~15;
    if (next > heap.length) throw new Error("the fake engine's memory is full");
    return address;
  };
  const module = {
    ...Object.fromEntries(Object.entries(exports).map(([name, run]) => [`_${name}`, run])),
    HEAPU8: heap,
    _malloc(bytes: number | bigint) {
      const address = malloc(bytes);
      blocks.add(address);
      return address;
    },
    _free(address: number | bigint) {
      if (!blocks.delete(Number(address))) throw new Error("a block was freed twice");
    },
    ccall(name: ExportName, _returns: unknown, _kinds: unknown, args: readonly Value[]) {
      const run = exports[name] as ((...args: readonly Value[]) => unknown) | undefined;
      if (!run) throw new TypeError(`the engine has no export ${name}`);
      calls.push([name, ...args]);
      return run(...args);
    },
  } as unknown as EngineModule;
  const write = (address: bigint, bytes: Uint8Array) => heap.set(bytes, Number(address));
  return {
    module,
    engine: createEngine(module),
    calls,
    blocks,
    place(bytes) {
      const address = BigInt(malloc(bytes.length));
      write(address, bytes);
      return address;
    },
    write,
    read: (address, length) => heap.slice(Number(address), Number(address) + length),
  };
}
