/**
 * The files that the page puts into the engine before it starts: streamed archives, which stay
 * outside its memory, and small ones written whole.
 */
import type { ReadAt } from "../../site/files/mpq-index.ts";
import type { EngineStreamFs } from "../streamfs/chunk-cache.ts";

export interface FileSystem {
  mkdir(path: string): void;
  writeFile(path: string, bytes: Uint8Array): void;
  /** A reader of the file's ranges; undefined when there is no such file. */
  open(path: string): ReadAt | undefined;
}

export function createFileSystem(streams: Pick<EngineStreamFs, "mountedSize" | "readAt">): FileSystem {
  const written = new Map<string, Uint8Array>();
  return {
    // Nothing to do: directories are implied by the paths of files.
    mkdir() {},
    writeFile: (path, bytes) => void written.set(path, bytes.slice()),
    open(path) {
      const bytes = written.get(path);
      if (bytes) return (pos, len) => bytes.slice(pos, pos + len);
      if (streams.mountedSize(path) === undefined) return undefined;
      return (pos, len) => streams.readAt(path, pos, len);
    },
  };
}
