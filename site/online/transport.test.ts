import assert from "node:assert/strict";
import { test } from "node:test";
import { makeReader } from "./reader.ts";
import { loopbackTransport, webSocketTransport } from "./transport.ts";

const CONNECTING = 0;
const OPEN = 1;
const CLOSED = 3;

function fakeSocket() {
  const sockets: FakeSocket[] = [];
  class FakeSocket extends EventTarget {
    static readonly CONNECTING = CONNECTING;
    static readonly OPEN = OPEN;
    readyState = CONNECTING;
    readonly sent: unknown[] = [];
    constructor(readonly url: string) {
      super();
      sockets.push(this);
    }
    send(data: unknown) {
      this.sent.push(data);
    }
    close() {
      this.become(CLOSED, "close");
    }
    become(state: number, ...events: string[]) {
      this.readyState = state;
      for (const event of events) this.dispatchEvent(new Event(event));
    }
    arrive(...bytes: number[]) {
      this.dispatchEvent(new MessageEvent("message", { data: Uint8Array.from(bytes).buffer }));
    }
  }
  const transport = webSocketTransport("ws://here/q9gs", FakeSocket as unknown as typeof WebSocket);
  return { transport, socket: sockets[0] as FakeSocket };
}

test("a WebSocket carries bytes, once it is open", async () => {
  const { transport, socket } = fakeSocket();
  const ready = transport.ready();
  assert.equal(transport.send([1]), false);
  socket.become(OPEN, "open");
  await ready;
  assert.equal(transport.send([1]), true);
  assert.deepEqual(socket.sent, [Uint8Array.of(1)]);

  socket.arrive(0xaf, 0);
  const first: number[][] = [];
  const second: number[][] = [];
  transport.onData((bytes) => first.push([...bytes]));
  transport.onData((bytes) => second.push([...bytes]));
  socket.arrive(7);
  assert.deepEqual([first, second], [[[0xaf, 0], [7]], [[7]]]);
});

test("a WebSocket that never opens says why", async () => {
  const refused = fakeSocket();
  const refusal = assert.rejects(refused.transport.ready(), /^Error: websocket closed before opening$/);
  refused.socket.become(CLOSED, "close");
  await refusal;
  await assert.rejects(refused.transport.ready(), /closed before opening/);

  const broken = fakeSocket();
  let told = 0;
  broken.transport.onClose(() => told++);
  const failure = assert.rejects(broken.transport.ready(), /^Error: websocket failed to open$/);
  broken.socket.become(CLOSED, "error", "close");
  await failure;
  assert.equal(told, 2);
});

test("a loopback answers within the send, and keeps its greeting for the reader", async () => {
  const transport = loopbackTransport((bytes) => (bytes[0] === 1 ? [2, 3] : undefined));
  transport.serverSay([0xaf, 0x00]);
  const reader = makeReader(transport);
  assert.deepEqual([...reader.buffered()], [0xaf, 0]);
  assert.equal(transport.send([1]), true);
  assert.deepEqual([...reader.buffered()], [0xaf, 0, 2, 3]);
  assert.equal(transport.send([9]), true);
  assert.equal(reader.buffered().length, 4);
});
