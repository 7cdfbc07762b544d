/** Exports that read files from the mounted archives into one buffer, which each read reuses. */
import { keptBlock } from "../memory.ts";
import type { EngineContext, Exports } from "./exports.ts";

export const fileExports = ({ memory, data }: EngineContext): Exports => {
  const buffer = keptBlock(memory);
  let address = 0n;
  let length = 0;
  let error = "";

  return {
    q9_asset_read(path) {
      const name = memory.text(path);
      try {
        const bytes = data.read(name);
        if (!bytes) throw new Error("no mounted archive holds it");
        address = buffer(bytes);
        length = bytes.length;
        return 1;
      } catch (reason) {
        error = `${name}: ${(reason as Error).message}`;
        return 0;
      }
    },
    q9_asset_len: () => length,
    q9_asset_ptr: () => address,
    q9_asset_error: () => error,
  };
};
