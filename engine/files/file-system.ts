/**
 * The stand-in's `Module.FS`. It has the shape of a generated loader's file system, as far as the page and
 * the stream file system use it, so archives are mounted into it in the same way as into a compiled engine.
 */
import type { ReadAt } from "../../site/files/mpq-index.ts";
import type { FileNode, ModuleFs } from "../streamfs/mount-file.ts";

export interface FileSystem extends ModuleFs {
  mkdir(path: string): void;
  /** A reader of the file's ranges; undefined when there is no such file. */
  open(path: string): ReadAt | undefined;
}

const fileInMemory = (bytes: Uint8Array): FileNode => ({
  usedBytes: bytes.length,
  stream_ops: {
    read(_stream, heap, offset, length, position) {
      const part = bytes.subarray(position, position + length);
      heap.set(part, offset);
      return part.length;
    },
  },
});

export function createFileSystem(): FileSystem {
  const nodes = new Map<string, FileNode>();
  return {
    // Nothing to do: directories are implied by the paths of files.
    mkdir() {},
    writeFile: (path, bytes) => void nodes.set(path, fileInMemory(bytes.slice())),
    lookupPath(path) {
      const node = nodes.get(path);
      if (!node) throw new Error(`no such file: ${path}`);
      return { node };
    },
    open(path) {
      const node = nodes.get(path);
      if (!node) return undefined;
      return (pos, len) => {
        const bytes = new Uint8Array(Math.max(0, Math.min(len, node.usedBytes - pos)));
        return bytes.subarray(0, node.stream_ops.read({ node }, bytes, 0, bytes.length, pos));
      };
    },
  };
}
