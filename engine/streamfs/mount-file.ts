/**
 * The one place that knows the inside of `Module.FS`, the in-memory file system that a generated
 * WebAssembly loader gives its program. A mounted archive is an ordinary file there whose size and
 * `read` operation are replaced, so its bytes stay outside the engine's memory until they are read.
 */
import type { ReadAt } from "../../site/files/mpq-index.ts";

/** A file of that file system, under the loader's own names. */
export interface FileNode {
  /** The file's size, as `stat` and a seek from the end see it. */
  usedBytes: number;
  stream_ops: {
    readonly llseek?: unknown;
    /** Copies up to `length` bytes from the file's `position` to `offset` of the heap; returns how many. */
    read(stream: unknown, heap: Int8Array | Uint8Array, offset: number, length: number, position: number): number;
  };
}

/** The part of `Module.FS` that mounting needs. */
export interface ModuleFs {
  writeFile(path: string, bytes: Uint8Array): void;
  lookupPath(path: string): { readonly node: FileNode };
}

/** Creates a read-only file at `path`, whose folder must exist. `readAt` stops at the file's end. */
export function mountFile(fs: ModuleFs, path: string, size: number, readAt: ReadAt): void {
  fs.writeFile(path, new Uint8Array());
  const { node } = fs.lookupPath(path);
  node.usedBytes = size;
  // A new table, since all files share the old one. The loader refuses what it lacks, such as `write`.
  node.stream_ops = {
    llseek: node.stream_ops.llseek,
    read(_stream, heap, offset, length, position) {
      const bytes = readAt(position, length);
      heap.set(bytes, offset);
      return bytes.length;
    },
  };
}
