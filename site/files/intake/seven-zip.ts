/** The page's end of unpacking a 7z file. The worker, and libarchive with it, is loaded only here. */
import { lookForUpdate } from "../../lib/site-update.ts";
import { ArchiveError, type PackedEntry, type UnpackFault } from "./packed-entry.ts";
import type { SevenZipRequest, SevenZipResults } from "./seven-zip-worker.ts";

/** Errors come out of the worker as texts, most of them the library's. */
const FAULTS: readonly (readonly [RegExp, UnpackFault])[] = [
  [/encrypt|passphrase/i, "encrypted"],
  [/codec|unsupported/i, "method"],
  [/too large/, "large"],
];

export const sevenZipFault = (error: string): UnpackFault =>
  FAULTS.find(([pattern]) => pattern.test(error))?.[1] ?? "damaged";

/** Yields the wanted files. Each must be read before the next is asked for. */
export async function* sevenZipEntries(file: Blob, wanted: (path: string) => boolean): AsyncGenerator<PackedEntry> {
  const worker = new Worker(new URL("seven-zip.js", import.meta.url), { type: "module" });
  const ask = <Request extends SevenZipRequest>(request: Request) =>
    new Promise<SevenZipResults[Request["kind"]]>((resolve, reject) => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = ({ data }) => {
        port1.close();
        if ("error" in data) reject(new ArchiveError(data.error, sevenZipFault(data.error)));
        else resolve(data.result);
      };
      worker.onerror = (event) => {
        // Unhandled, it would count as a failure of the boot.
        event.preventDefault();
        void lookForUpdate().then(() => reject(new Error("the reader of 7z files failed")));
      };
      worker.postMessage(request, [port2]);
    });

  const open = (index: number) =>
    new ReadableStream<Uint8Array>({
      start: () => ask({ kind: "seek", index }),
      async pull(output) {
        const bytes = await ask({ kind: "read" });
        if (bytes.length > 0) output.enqueue(bytes);
        else output.close();
      },
    });

  try {
    for (const { index, path, size } of await ask({ kind: "list", file })) {
      if (wanted(path)) yield { path, size, open: () => open(index) };
    }
  } finally {
    worker.terminate();
  }
}
