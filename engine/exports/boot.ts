/** Exports used at boot: checking that the engine runs, and mounting the game's archives. */
import { openArchive } from "../files/archive.ts";
import { refusalOf } from "../files/playable.ts";
import type { EngineContext, Exports } from "./exports.ts";

/** A hash of the bytes, so that a wrong byte anywhere changes the result. */
function checksum(bytes: Uint8Array): number {
  let hash = 0x811c9dc5;
  for (const byte of bytes) hash = Math.imul(hash ^ byte, 0x01000193);
  return hash >>> 0;
}

function hasCome(archive: string, pos: number, len: number): boolean {
  const files = globalThis.StreamFS;
  if (files?.holds?.(archive, pos, len) ?? true) return true;
  files.fetched(archive, pos, len).catch(() => {});
  return false;
}

export const bootExports = ({ memory, files, data }: EngineContext): Exports => ({
  q9_smoke_mpq(archivePath, name) {
    const readAt = files.open(memory.text(archivePath));
    const bytes = readAt && openArchive(readAt)?.read(memory.text(name));
    return bytes ? `${bytes.length}:${checksum(bytes).toString(16).padStart(8, "0")}` : "";
  },

  q9_smoke_i32: () => 9,

  q9_vfs_mount(path) {
    const archive = memory.text(path);
    const readAt = files.open(archive);
    return readAt && data.mount(readAt, (pos, len) => hasCome(archive, pos, len)) ? 1 : 0;
  },

  q9_vfs_refusal: () => refusalOf(data),
});
