/** The cache worker: fetches the chunks that the page thread asks for into their shared memory. */
import {
  BLOCK_STATE,
  blockBytes,
  blockHead,
  type FromWorker,
  failBlock,
  noteProgress,
  type RangeRequest,
  setBlockState,
  type ToWorker,
} from "./protocol.ts";
import { type RangeSource, readRange, renewUnanswered, SILENCE_MS } from "./read-range.ts";

const sources = new Map<number, RangeSource>();
const running = new Set<number>();
/** Those of the running requests that nobody waits for. On a slow line they would hold up the others. */
const background = new Set<number>();
const tell = (message: FromWorker) => self.postMessage(message);

async function load({ id, source, start, end, memory, isBackground }: RangeRequest): Promise<void> {
  running.add(id);
  if (isBackground) background.add(id);
  const failure = await readRange(
    sources.get(source) as RangeSource,
    start,
    blockBytes(memory).subarray(0, end - start),
    (bytes) => {
      noteProgress(blockHead(memory), bytes);
      tell({ kind: "progress", bytes });
    },
    () => background.has(id) && running.size > background.size,
  );
  running.delete(id);
  background.delete(id);
  if (failure) failBlock(blockHead(memory), failure.status);
  else setBlockState(blockHead(memory), BLOCK_STATE.loaded);
  tell({ kind: "range", id, failure: failure?.status });
}

self.addEventListener("message", ({ data }: MessageEvent<ToWorker>) => {
  if (data.kind === "start") tell({ kind: "ready" });
  else if (data.kind === "source") sources.set(data.id, { from: data.from, size: data.size });
  else if (data.kind === "hurry") background.delete(data.id);
  else if (data.kind === "rest") running.has(data.id) && background.add(data.id);
  else void load(data);
});

setInterval(renewUnanswered, SILENCE_MS);
