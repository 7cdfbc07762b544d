/** The cache worker: fetches the chunks that the page thread asks for into their shared memory. */
import {
  CHUNK_STATE,
  type ChunkRequest,
  chunkBytes,
  chunkHead,
  type FromWorker,
  failChunk,
  setChunkState,
  type ToWorker,
} from "./protocol.ts";
import { type RangeSource, readRange } from "./read-range.ts";

const sources = new Map<number, RangeSource>();
const tell = (message: FromWorker) => self.postMessage(message);

async function load({ id, source, start, end, memory }: ChunkRequest): Promise<void> {
  const failure = await readRange(
    sources.get(source) as RangeSource,
    start,
    chunkBytes(memory).subarray(0, end - start),
  );
  if (failure) failChunk(chunkHead(memory), failure.status);
  else setChunkState(chunkHead(memory), CHUNK_STATE.loaded);
  tell({ kind: "chunk", id, failure: failure?.status });
}

self.addEventListener("message", ({ data }: MessageEvent<ToWorker>) => {
  if (data.kind === "start") tell({ kind: "ready" });
  else if (data.kind === "source") sources.set(data.id, { from: data.from });
  else void load(data);
});
