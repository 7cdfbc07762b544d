/** The half of the benchmark `archive-file.ts` that runs in the browser. */
import { SECTOR_SHIFT } from "../../site/files/mpq-build.ts";
import { COMPRESSED, unpackMpqFile } from "../../site/files/mpq-read.ts";
import { ratio } from "./stopwatch.ts";

declare global {
  interface Window {
    /** Takes one file twice, in base64: as an archive's sectors and as a plain zlib stream. */
    benchArchiveFile(sectors: string, stream: string, size: number): Promise<number>;
  }
}

const bytesOf = (base64: string) => Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));

function benchArchiveFile(sectors: string, stream: string, size: number): Promise<number> {
  const stored = bytesOf(sectors);
  const plain = bytesOf(stream);
  return ratio(
    () => unpackMpqFile(stored, SECTOR_SHIFT, { pos: 0, csize: stored.length, size, flags: COMPRESSED }, ""),
    () => new Response(new Blob([plain]).stream().pipeThrough(new DecompressionStream("deflate"))).arrayBuffer(),
  );
}

Object.assign(globalThis, { benchArchiveFile });
