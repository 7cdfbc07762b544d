/**
 * The page's only access to the game engine, a module with 64-bit memory. Addresses are passed as BigInt, any call may
 * grow the memory and invalidate its views, and scratch memory must be freed. This handle takes care of all three.
 */
import { getOrCreate } from "../lib/memo.ts";
import { isEngineAbort } from "./engine-abort.ts";
import type {
  AddressExport,
  ArgumentsOf,
  EngineExports,
  ExportName,
  LeadingArgumentsOf,
  NumberExport,
  TextExport,
  WritingExport,
} from "./exports/exports.ts";

export type EngineArgument = number | bigint | string;
type Kind = "number" | "bigint" | "string" | null;

/** Called directly, an export takes and returns a text as its address. */
type Native<Value> = Value extends string ? bigint : Value;
type NativeExport<Export> = Export extends (...args: infer Arguments) => infer Result
  ? (...args: { [Index in keyof Arguments]: Native<Arguments[Index]> }) => Native<Result>
  : never;
type NativeExports = { readonly [Name in ExportName as `_${Name}`]?: NativeExport<EngineExports[Name]> };

/** The engine as its loader script completes it; every export also exists as `_<name>`. */
export interface EngineModule extends NativeExports {
  ccall(
    name: ExportName | "malloc" | "free",
    returns: Kind,
    kinds: readonly Kind[],
    args: readonly EngineArgument[],
  ): unknown;
  _malloc(bytes: number): number | bigint;
  _free(address: number | bigint): void;
  UTF8ToString(address: number | bigint): string;
  readonly HEAPU8: Uint8Array;
  /** These three are for the tick worker. */
  readonly FS?: { writeFile(path: string, bytes: Uint8Array): void };
  readonly wasmMemory?: { readonly buffer: ArrayBufferLike };
  updateMemoryViews?(): void;
}

export interface Engine {
  readonly module: EngineModule;
  /** Whether this build of the engine has the export. Check before calling an optional one. */
  has(name: ExportName): boolean;
  /** Calls an export that returns a number, or nothing. */
  call<Name extends NumberExport>(name: Name, ...args: ArgumentsOf<Name>): number;
  /** Calls an export that returns an address; 0 is none. */
  address<Name extends AddressExport>(name: Name, ...args: ArgumentsOf<Name>): number;
  /** Calls an export that returns a text. */
  text<Name extends TextExport>(name: Name, ...args: ArgumentsOf<Name>): string;
  /** Scratch memory for one read, freed even on an error. Pass the address to a call as `BigInt(address)`. */
  withScratch<T>(bytes: number, use: (address: number) => T): T;
  /** The same, but returns null where `withScratch` throws for lack of memory. */
  tryScratch<T>(bytes: number, use: (address: number) => T): T | null;
  /** Scratch memory holding a copy of these bytes. */
  withBytes<T>(bytes: Uint8Array, use: (address: number) => T): T;
  /** The buffer of an export that is polled on every update: allocated on first use and never freed. */
  bufferFor(name: ExportName, bytes: number): number;
  /** Memory that the caller keeps and frees with `release`. */
  alloc(bytes: number): number;
  release(address: number): void;
  /** A copy out of engine memory. */
  copy(address: number, length: number): Uint8Array;
  /** A view of engine memory as it is now: never kept across a call. */
  view(address: number, length: number): DataView;
  write(address: number, bytes: Uint8Array): void;
}

const kindOf = (value: EngineArgument): Kind => typeof value as "number" | "bigint" | "string";

/** The aborts that have ended an engine. It may still answer calls, but with nothing that should be shown or saved. */
const ends = new WeakMap<EngineModule, unknown>();

/** The error that has ended this engine, if one has. */
export const endOfEngine = (module: EngineModule): unknown => ends.get(module);

export function createEngine(module: EngineModule): Engine {
  function invoke(returns: Kind, name: ExportName, args: EngineArgument[]): unknown {
    if (ends.has(module)) throw ends.get(module);
    try {
      return module.ccall(name, returns, args.map(kindOf), args);
    } catch (error) {
      if (isEngineAbort(error)) ends.set(module, error);
      throw error;
    }
  }
  const buffers = new Map<ExportName, number>();

  function useAndFree<T>(address: number, use: (address: number) => T): T {
    try {
      return use(address);
    } finally {
      engine.release(address);
    }
  }

  const engine: Engine = {
    module,
    has: (name) => typeof module[`_${name}`] === "function",
    call: (name, ...args) => Number(invoke("number", name, args) ?? 0),
    address: (name, ...args) => Number(invoke("bigint", name, args) ?? 0),
    text: (name, ...args) => String(invoke("string", name, args) ?? ""),
    withScratch: (bytes, use) => useAndFree(engine.alloc(bytes), use),
    tryScratch(bytes, use) {
      const address = Number(module._malloc(bytes));
      return address === 0 ? null : useAndFree(address, use);
    },
    withBytes: (bytes, use) =>
      engine.withScratch(Math.max(1, bytes.length), (address) => {
        engine.write(address, bytes);
        return use(address);
      }),
    bufferFor: (name, bytes) => getOrCreate(buffers, name, () => engine.alloc(bytes)),
    alloc(bytes) {
      const address = Number(module._malloc(bytes));
      if (address === 0) throw new RangeError(`the engine has no memory for ${bytes} bytes`);
      return address;
    },
    release: (address) => module._free(address),
    copy: (address, length) => module.HEAPU8.slice(address, address + length),
    view: (address, length) => new DataView(module.HEAPU8.buffer, module.HEAPU8.byteOffset + address, length),
    write: (address, bytes) => module.HEAPU8.set(bytes, address),
  };
  return Object.freeze(engine);
}

/** Calls an export with `out` as its last argument, for helpers that own the buffer and are given the other arguments. */
export function callWithBuffer<Name extends WritingExport>(
  engine: Engine,
  name: Name,
  args: LeadingArgumentsOf<Name>,
  out: bigint,
): number {
  // The compiler cannot put a generic argument list back together.
  return engine.call(name, ...([...args, out] as EngineArgument[] as ArgumentsOf<Name>));
}

/** Returns an export as a function, or undefined when this build of the engine lacks it. */
export const optionalExport = <Name extends NumberExport>(engine: Engine, name: Name) =>
  engine.has(name) ? (...args: ArgumentsOf<Name>) => engine.call(name, ...args) : undefined;
