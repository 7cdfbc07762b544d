/** Exports that read files from the mounted archives, whole or part by part, into one buffer that each read reuses. */
import type { ArchiveFile } from "../files/archive.ts";
import { keptBlock } from "../memory.ts";
import type { EngineContext, Exports } from "./exports.ts";

const NO_SIZE = 0xffffffff;

export const fileExports = ({ memory, data }: EngineContext): Exports => {
  const buffer = keptBlock(memory);
  const opened = new Map<number, { readonly name: string; readonly file: ArchiveFile; position: number }>();
  let lastHandle = 0;
  let address = 0n;
  let length = 0;
  let error = "";

  /** Returns 0 for a failure, and keeps its text. */
  function attempt(name: string, work: () => number): number {
    try {
      return work();
    } catch (reason) {
      error = `${name}: ${(reason as Error).message}`;
      return 0;
    }
  }

  function open(name: string): ArchiveFile {
    const file = data.open(name);
    if (!file) throw new Error("no mounted archive holds it");
    return file;
  }

  function fillBuffer(bytes: Uint8Array): number {
    address = buffer(bytes);
    length = bytes.length;
    return 1;
  }

  return {
    q9_asset_read(path) {
      const name = memory.text(path);
      return attempt(name, () => fillBuffer(open(name).read(0, Infinity)));
    },
    q9_asset_len: () => length,
    q9_asset_ptr: () => address,
    q9_asset_error: () => error,

    q9_asset_open(path) {
      const name = memory.text(path);
      return attempt(name, () => {
        opened.set(++lastHandle, { name, file: open(name), position: 0 });
        return lastHandle;
      });
    },
    q9_asset_size: (handle) => opened.get(handle)?.file.size ?? NO_SIZE,
    q9_asset_part(handle, count) {
      const reading = opened.get(handle);
      if (!reading) return 0;
      const from = reading.position;
      reading.position += count;
      return attempt(reading.name, () => fillBuffer(reading.file.read(from, reading.position)));
    },
    q9_asset_close: (handle) => void opened.delete(handle),
  };
};
