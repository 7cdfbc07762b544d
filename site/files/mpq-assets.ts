/**
 * Reads the game's files out of the archives that the engine has mounted; the first archive that
 * holds a name wins. Every decoder and renderer is fed by one of these readers.
 */
import { createEngine, type EngineModule } from "../engine/engine.ts";

export interface AssetReader {
  /** A copy of the file's bytes. The path is an archive's, with backslashes. */
  (path: string): Uint8Array;
  /** The same in chunks, yielding to the page in between: for files that take long to unpack. */
  sliced(path: string, part?: number): Promise<Uint8Array>;
}

const PART = 0x10000;
const NO_SIZE = 0xffffffff;

const pageYield = (): Promise<void> =>
  (globalThis as { scheduler?: { yield?(): Promise<void> } }).scheduler?.yield?.() ??
  new Promise((resolve) => setTimeout(resolve, 0));

export function createMpqAssetReader(module: EngineModule): AssetReader {
  if (typeof module?.ccall !== "function" || !(module.HEAPU8 instanceof Uint8Array)) {
    throw new TypeError("an initialized q9 wasm Module is required");
  }
  const engine = createEngine(module);

  const failure = (path: string) => new Error(engine.text("q9_asset_error") || `asset read failed: ${path}`);

  const checkPath = (path: string) => {
    if (typeof path !== "string" || path === "") throw new TypeError("asset path must be a non-empty string");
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
    if (engine.call("q9_asset_read", path) === 0) throw failure(path);
    return copyBuffer(path);
  };

  const sliced = async (path: string, part = PART): Promise<Uint8Array> => {
    if (!engine.has("q9_asset_open")) return readMpqAsset(path);
    checkPath(path);
    const handle = engine.call("q9_asset_open", path);
    if (handle === 0) throw failure(path);
    try {
      const size = engine.call("q9_asset_size", handle) >>> 0;
      if (size === NO_SIZE) throw failure(path);
      const bytes = new Uint8Array(size);
      for (let at = 0; at < size; at += part) {
        if (at > 0) await pageYield();
        if (engine.call("q9_asset_part", handle, Math.min(part, size - at)) === 0) throw failure(path);
        bytes.set(copyBuffer(path), at);
      }
      return bytes;
    } finally {
      engine.call("q9_asset_close", handle);
    }
  };

  return Object.assign(readMpqAsset, { sliced });
}
