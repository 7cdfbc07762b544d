/**
 * Reads the game's files out of the archives that the engine has mounted; the first archive that
 * holds a name wins. Every decoder and renderer is fed by one of these readers.
 */
import { createEngine, type EngineModule } from "../engine/engine.ts";
import { noteUnreachableFile } from "../lib/memo.ts";
import { FileOnItsWay } from "../lib/read-asset.ts";

export interface AssetReader {
  /** A copy of the file's bytes. The path is an archive's, with backslashes. */
  (path: string): Uint8Array;
  /** The same in chunks, yielding to the page in between: for files that take long to unpack. */
  sliced(path: string, part?: number): Promise<Uint8Array>;
}

/** A file that the engine reads from its beginning on. */
export interface OpenAsset {
  readonly size: number;
  /** A copy of the next bytes. */
  read(count: number): Uint8Array;
  close(): void;
}

/** What `createMpqAssetReader` returns. */
export interface MpqAssetReader extends AssetReader {
  /** Null with an engine that reads files whole. */
  open(path: string): OpenAsset | null;
}

const PART = 0x10000;
const NO_SIZE = 0xffffffff;

const failedReads = (): number => globalThis.StreamFS?.stats().failures ?? 0;

/** Failed reads of the archives, when a file last could not be read. */
let failuresSeen = 0;

/** A file that no archive holds is missing for good; one whose bytes didn't come may be there later. */
function noteFailure(): void {
  const failures = failedReads();
  if (failures > failuresSeen) noteUnreachableFile();
  failuresSeen = failures;
}

/** Whether the engine went without the bytes of a file, which may be there later. */
export function engineLacksFile(work: () => void): boolean {
  const before = failedReads();
  work();
  return failedReads() > before;
}

let hasCome: ((path: string) => boolean) | null = null;

/** While `work` runs, a file that `isHere` denies fails at once: no read waits for the network. */
export function withoutWaiting<T>(isHere: (path: string) => boolean, work: () => T): T {
  const before = hasCome;
  hasCome = isHere;
  try {
    return work();
  } finally {
    hasCome = before;
  }
}

const pageYield = (): Promise<void> =>
  (globalThis as { scheduler?: { yield?(): Promise<void> } }).scheduler?.yield?.() ??
  new Promise((resolve) => setTimeout(resolve, 0));

export function createMpqAssetReader(module: EngineModule): MpqAssetReader {
  const engine = createEngine(module);

  /**
   * Runs an engine call that reads an archive. If the bytes can't be fetched, one engine returns its failure and
   * another lets the stream file system's exception through.
   */
  function reading(path: string, call: () => number, failed = 0): number {
    try {
      const result = call();
      if (result === failed) throw new Error(engine.text("q9_asset_error") || `asset read failed: ${path}`);
      return result;
    } catch (error) {
      noteFailure();
      throw error;
    }
  }

  const checkPath = (path: string) => {
    if (typeof path !== "string" || path === "") throw new TypeError("asset path must be a non-empty string");
    if (hasCome?.(path) !== false) return;
    noteUnreachableFile();
    throw new FileOnItsWay(`${path} is on its way`);
  };

  /** The engine reuses its one buffer on the next read. */
  const copyBuffer = (path: string): Uint8Array => {
    const length = engine.call("q9_asset_len") >>> 0;
    const address = engine.address("q9_asset_ptr");
    if (length === 0) return new Uint8Array(0);
    if (address <= 0 || address + length > module.HEAPU8.length) {
      throw new RangeError(`asset buffer outside wasm memory: ${path}`);
    }
    return engine.copy(address, length);
  };

  const readMpqAsset = (path: string): Uint8Array => {
    checkPath(path);
    reading(path, () => engine.call("q9_asset_read", path));
    return copyBuffer(path);
  };

  const open = (path: string): OpenAsset | null => {
    if (!engine.has("q9_asset_open")) return null;
    checkPath(path);
    const handle = reading(path, () => engine.call("q9_asset_open", path));
    const close = () => void engine.call("q9_asset_close", handle);
    try {
      const size = reading(path, () => engine.call("q9_asset_size", handle) >>> 0, NO_SIZE);
      const read = (count: number) => {
        reading(path, () => engine.call("q9_asset_part", handle, count));
        return copyBuffer(path);
      };
      return { size, read, close };
    } catch (error) {
      close();
      throw error;
    }
  };

  const sliced = async (path: string, part = PART): Promise<Uint8Array> => {
    const file = open(path);
    if (!file) return readMpqAsset(path);
    try {
      const bytes = new Uint8Array(file.size);
      for (let at = 0; at < bytes.length; at += part) {
        if (at > 0) await pageYield();
        bytes.set(file.read(Math.min(part, bytes.length - at)), at);
      }
      return bytes;
    } finally {
      file.close();
    }
  };

  return Object.assign(readMpqAsset, { sliced, open });
}
