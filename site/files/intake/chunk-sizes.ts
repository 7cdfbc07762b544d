/** Streams that pass bytes through unchanged, in smaller or in larger chunks. */
import { joinBytes } from "../../lib/record.ts";

type Chunk = Uint8Array<ArrayBuffer>;

export const chunksOfAtMost = (size: number) =>
  new TransformStream<Chunk, Chunk>({
    transform(chunk, output) {
      for (let at = 0; at < chunk.length; at += size) output.enqueue(chunk.subarray(at, at + size));
    },
  });

/** The last chunk may be smaller. */
export function chunksOfAtLeast(size: number): TransformStream<Uint8Array, Uint8Array> {
  const held: Uint8Array[] = [];
  let heldBytes = 0;
  function flush(output: TransformStreamDefaultController<Uint8Array>): void {
    if (heldBytes > 0) output.enqueue(joinBytes(held.splice(0)));
    heldBytes = 0;
  }
  return new TransformStream({
    transform(chunk, output) {
      held.push(chunk);
      heldBytes += chunk.length;
      if (heldBytes >= size) flush(output);
    },
    flush,
  });
}
