/*
 * Exercises the file channel from both ends on a single thread. The page callback runs inside the
 * post call, so its answer is already in memory when the reader first checks, and a request left
 * unanswered ends after one millisecond.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { answerRequest, makeFetchSync } from "./file-channel.ts";

/** A channel with room for four bytes; `page` runs in place of the main thread. */
function channel(page: (answer: (request: number, file: Uint8Array | null) => void, request: number) => void) {
  const memory = new SharedArrayBuffer(16 + 4);
  const answer = answerRequest.bind(null, memory);
  return makeFetchSync(memory, (message) => page(answer, message.type === "need" ? message.sync! : 0), 1);
}

test("a read returns a copy of the file, null for a missing one, and nothing for one that is too large", () => {
  // Results are compared after all five reads, so a view instead of a copy would show the 9 over
  // the first file.
  const files = [Uint8Array.of(1, 2, 3), Uint8Array.of(9), new Uint8Array(0), null, new Uint8Array(5)];
  const fetch = channel((answer, request) => answer(request, files[request - 1] ?? null));
  assert.deepEqual(
    files.map(() => fetch("file")),
    files.with(-1, undefined as never),
  );
});

test("an answer that comes after its timeout is not taken for the next file", () => {
  // During the second request the answered number goes from 0 to 1, which is still not 2, so the
  // wait goes on until it times out.
  const fetch = channel((answer, request) => request === 2 && answer(1, Uint8Array.of(1)));
  assert.deepEqual([fetch("first"), fetch("second")], [undefined, undefined]);
});
