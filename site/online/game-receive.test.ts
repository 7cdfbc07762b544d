import assert from "node:assert/strict";
import { type TestContext, test } from "node:test";
import { closeAfterSave, startQ9gsKeepAlive } from "./game-keep-alive.ts";
import { startQ9gsReceiveLoop, startQ9gsSyncReceive } from "./game-receive.ts";
import { loopbackTransport } from "./transport.ts";

/** Deliveries that a test releases one by one; further reads wait until they are cancelled. */
function stream(...deliveries: (Uint8Array | Error)[]) {
  let cancel = () => {};
  const readFrame = async () => {
    const next = deliveries.shift();
    if (next instanceof Error) throw next;
    return next ?? new Promise<Uint8Array>((_, reject) => (cancel = () => reject(new Error("cancelled"))));
  };
  return Object.assign(readFrame, { cancel: () => cancel() });
}

test("the loop hands on deliveries until the stream ends", async () => {
  const seen: unknown[] = [];
  const receiver = startQ9gsReceiveLoop(stream(Uint8Array.of(1, 2), new Error("transport closed")), {
    onFrame: ({ count, byteLength, prefix }) => seen.push([count, byteLength, prefix]),
    onClose: (error) => seen.push(String(error)),
  });
  await receiver.done;
  assert.deepEqual(seen, [[1, 2, [1, 2]], "Error: transport closed"]);
  assert.equal(receiver.active, false);
});

test("a loop that is stopped while it waits ends silently", async () => {
  const receiver = startQ9gsReceiveLoop(stream(), { onFrame: () => assert.fail(), onClose: () => assert.fail() });
  await new Promise(setImmediate);
  receiver.stop();
  await receiver.done;
});

test("a drain deals with all that is here, and ends with the connection", () => {
  const transport = loopbackTransport(() => undefined);
  const here = [Uint8Array.of(1), Uint8Array.of(2)];
  const seen: number[] = [];
  const ends: unknown[] = [];
  const receiver = startQ9gsSyncReceive(() => here.shift() ?? null, transport, {
    onFrame: (_, bytes) => seen.push(bytes[0]!),
    onClose: (error) => ends.push(String(error)),
  });
  assert.equal(receiver.drain(), 2);
  assert.equal(receiver.drain(), 2);
  transport.close();
  transport.close();
  here.push(Uint8Array.of(3));
  receiver.drain();
  assert.deepEqual([seen, ends], [[1, 2], ["Error: Q9GS transport closed"]]);
});

test("a ping goes out every five seconds unless the engine holds it back", ({ mock }: TestContext) => {
  mock.timers.enable({ apis: ["setInterval", "Date"], now: 1000 });
  const sent: number[][] = [];
  const transport = loopbackTransport((bytes) => void sent.push([...bytes]));
  const ticks: number[] = [];
  const keepAlive = startQ9gsKeepAlive(
    transport,
    { q9gsPing: (tick) => (tick === 10000 ? null : Uint8Array.of(0x6d)), q9gsPong: (_, tick) => ticks.push(tick) },
    { onSent: (count, tick) => ticks.push(count, tick) },
  );
  mock.timers.tick(4999);
  assert.equal(sent.length, 0);
  mock.timers.tick(1);
  mock.timers.tick(5000);
  keepAlive.pong(Uint8Array.of(0x8f));
  assert.deepEqual([keepAlive.sent, ticks], [1, [1, 5000, 10000]]);
  transport.close();
  mock.timers.tick(50000);
  assert.deepEqual([sent.length, keepAlive.active], [1, false]);
});

test("a server counts as silent from the second unanswered ping until it is heard", ({ mock }: TestContext) => {
  mock.timers.enable({ apis: ["setInterval", "Date"] });
  const protocol = { q9gsPing: () => Uint8Array.of(0x6d), q9gsPong: () => 0 };
  const keepAlive = startQ9gsKeepAlive(
    loopbackTransport(() => undefined),
    protocol,
  );
  const isSilentAfter = (ms: number) => {
    mock.timers.tick(ms);
    return keepAlive.isSilent;
  };
  assert.deepEqual([isSilentAfter(5000), isSilentAfter(5000), isSilentAfter(60_000)], [false, true, true]);
  keepAlive.heard();
  assert.deepEqual([isSilentAfter(0), isSilentAfter(5000), isSilentAfter(5000)], [false, false, true]);
});

test("the server has three seconds to save and close", async ({ mock }: TestContext) => {
  mock.timers.enable({ apis: ["setTimeout"] });
  const closes: string[] = [];
  const transport = { ...loopbackTransport(() => undefined), isOpen: true };
  const watched = { ...transport, close: () => void closes.push("page") };

  const saved = closeAfterSave(watched);
  transport.close();
  assert.equal(await saved, "closed");
  const stuck = closeAfterSave(watched);
  mock.timers.tick(2999);
  assert.equal(closes.length, 1);
  mock.timers.tick(1);
  assert.equal(await stuck, "timeout");
  assert.equal(closes.length, 2);
  assert.equal(await closeAfterSave({ ...watched, isOpen: false }), "closed");
});

const broken = () => {
  throw new Error("broken");
};

test("a close handler that throws is logged, and `done` still resolves", async ({ mock }: TestContext) => {
  const logged = mock.method(console, "error", () => {});
  await startQ9gsReceiveLoop(stream(new Error("transport closed")), { onFrame: () => {}, onClose: broken }).done;
  assert.equal(logged.mock.callCount(), 1);
});

test("the wait for the save ends even when the connection throws", async ({ mock }: TestContext) => {
  mock.timers.enable({ apis: ["setTimeout"] });
  const transport = loopbackTransport(() => undefined);
  const unclosable = closeAfterSave({ ...transport, close: broken });
  mock.timers.tick(3000);
  assert.equal(await unclosable, "timeout");
  const close = mock.fn();
  assert.equal(await closeAfterSave({ ...transport, onClose: broken, close }), "timeout");
  assert.equal(close.mock.callCount(), 1);
});
