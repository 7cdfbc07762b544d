/** The half of the zip benchmarks in `front-door.ts` that runs in the browser. */
import { readSlice } from "../../site/files/intake/file-bytes.ts";
import { discardCopies, unpackPicked } from "../../site/files/intake/private-folder.ts";
import { viewOf } from "../../site/lib/record.ts";
import { ratio } from "./stopwatch.ts";

declare global {
  interface Window {
    /** Takes a zip with one deflated entry and no extra fields. */
    benchUnpackZip(zip: File): Promise<number>;
    /** Resolves when the door's upload has ended, with the longest time between two frames in milliseconds. */
    benchLongestPopupGap(): Promise<number>;
  }
}

async function benchUnpackZip(zip: File): Promise<number> {
  const header = viewOf(await readSlice(zip, 0, 30));
  const start = header.byteLength + header.getUint16(26, true);
  const deflated = zip.slice(start, start + header.getUint32(18, true));
  const root = await navigator.storage.getDirectory();
  return ratio(
    async () => {
      const { handles } = await unpackPicked([zip]);
      if (handles.length !== 1) throw new Error("the zip was not unpacked");
      await discardCopies(handles);
    },
    async () => {
      const output = await (await root.getFileHandle("baseline", { create: true })).createWritable();
      await deflated.stream().pipeThrough(new DecompressionStream("deflate-raw")).pipeTo(output);
      await root.removeEntry("baseline");
    },
  );
}

async function benchLongestPopupGap(): Promise<number> {
  const { upload, collection } = window.__q9Door!;
  let longest = 0;
  while (!upload.log.some(({ ok }) => ok)) {
    const start = performance.now();
    await new Promise(requestAnimationFrame);
    longest = Math.max(longest, performance.now() - start);
  }
  if (!collection.winner("q9music")) throw new Error("the zip was not unpacked");
  return longest;
}

Object.assign(globalThis, { benchUnpackZip, benchLongestPopupGap });
