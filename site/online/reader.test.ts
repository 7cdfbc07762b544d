/*
 * Drives a reader over a loopback transport, with the test speaking as the server through
 * `serverSay`. The cases cover how a wait ends: by enough bytes, a close, a timeout or a cancel.
 * Where a wait is due to fail, its rejection handler is attached before the step that fails it.
 */
import assert from "node:assert/strict";
import { type TestContext, test } from "node:test";
import { CONNECT_TIMEOUT_MS, makeReader } from "./reader.ts";
import { loopbackTransport } from "./transport.ts";

const silence = () => loopbackTransport(() => undefined);

test("a wait is over when all its bytes are there, and they stay as they were", async () => {
  const transport = silence();
  const reader = makeReader(transport);
  const whole = reader.want(3, null);
  transport.serverSay([1, 2]);
  // Resolves at once from the two buffered bytes, while the earlier, longer wait stays pending.
  const two = await reader.want(2);
  transport.serverSay([3, 4]);
  assert.deepEqual([...(await whole)], [1, 2, 3]);
  reader.skip(2);
  assert.deepEqual(
    [[...two], [...reader.buffered()]],
    [
      [1, 2],
      [3, 4],
    ],
  );
});

test("after the close only buffered bytes can be read", async () => {
  const transport = silence();
  const reader = makeReader(transport);
  const hopeless = assert.rejects(reader.want(3), /^Error: transport closed after 0\/3 bytes$/);
  transport.close();
  await hopeless;
  // Bytes are still buffered after the close, and a wait looks at the buffer before it looks at
  // `closed`.
  transport.serverSay([1, 2]);
  assert.equal((await reader.want(2)).length, 2);
  await assert.rejects(reader.want(3), /closed after 2\/3/);
  assert.equal(reader.closed, true);
});

test("a wait times out on its own, and one without a timeout never does", async ({ mock }: TestContext) => {
  mock.timers.enable({ apis: ["setTimeout"] });
  const transport = silence();
  const reader = makeReader(transport);
  const patient = reader.want(1, null);
  const late = assert.rejects(reader.want(2), { message: "timed out after 0/2 bytes", timedOut: true });
  mock.timers.tick(CONNECT_TIMEOUT_MS);
  await late;
  // Far beyond the default timeout, yet the wait made with null has no timer to fire.
  mock.timers.tick(1e9);
  transport.serverSay([5]);
  assert.deepEqual([...(await patient)], [5]);
});

test("a cancel fails the pending waits with one error, and later ones work", async () => {
  const transport = silence();
  const reader = makeReader(transport);
  const waits = Promise.allSettled([reader.want(1), reader.want(2)]);
  reader.cancel();
  // The second cancel returns early, as the reader is already marked cancelled.
  reader.cancel();
  const [first, second] = (await waits) as PromiseRejectedResult[];
  assert.equal(first?.reason.message, "Q9GS reader cancelled");
  assert.equal(second?.reason, first?.reason);
  const next = reader.want(1);
  transport.serverSay([1]);
  assert.equal((await next).length, 1);
});

test("a released reader takes nothing more", () => {
  const transport = silence();
  const reader = makeReader(transport);
  reader.release();
  transport.serverSay([1]);
  assert.equal(reader.buffered().length, 0);
  // The transport keeps bytes that come while nobody is subscribed.
  assert.deepEqual([...makeReader(transport).buffered()], [1], "the next reader gets it");
});
