import assert from "node:assert/strict";
import { test } from "node:test";
import type { JoinedPlayer } from "../../online/protocol/players.ts";
import { createRealmFrameFeed, type FeedProtocol } from "./realm-frame-feed.ts";
import { routeRealmPackets } from "./realm-packet-routes.ts";
import { createRealmResync } from "./realm-resync.ts";
import { createLoadCompleteOrder } from "./realm-world-order.ts";

const bytes = (...values: number[]) => Uint8Array.from(values);
const SIZES: Record<number, number> = { 89: 2, 123: 3, 238: -1 };
const sizeOf = (packet: Uint8Array) => SIZES[packet[0]!] ?? 1;

test("load complete is held until a player is assigned, and then ends that delivery", () => {
  const order = createLoadCompleteOrder(sizeOf);
  assert.deepEqual(order.filter(bytes(0x04, 0x03), false), bytes(0x03));
  assert.deepEqual(order.filter(bytes(0x04, 0xee, 0x04), false), bytes(0xee, 0x04));
  assert.deepEqual(order.filter(bytes(0x59, 0x04, 0x07), false), bytes(0x59, 0x04, 0x07, 0x04, 0x04));
  const inOrder = bytes(0x59, 0, 0x04);
  assert.equal(order.filter(inOrder, false), inOrder);
});

test("routes get each whole packet in stream order, and never a short tail", () => {
  const handlers = { loadSuccess: () => "entered", applyHotkey: (packet: Uint8Array) => [...packet] };
  assert.deepEqual(routeRealmPackets(bytes(0x02, 0x97, 0x7b, 2, 2, 0x02, 0x7b, 1), sizeOf, handlers), [
    { op: 0x02, result: "entered" },
    { op: 0x7b, result: [0x7b, 2, 2] },
    { op: 0x02, result: "entered" },
  ]);
});

test("a resync is throttled only as a repeat of one that went out", () => {
  const here = bytes(0x5f, 16, 0, 32, 0);
  const there = bytes(0x5f, 17, 0, 32, 0);
  let step = { time: 0, pending: here as Uint8Array | null, accepted: true };
  const resync = createRealmResync({ take: () => step.pending, send: () => step.accepted, now: () => step.time });
  for (const [time, pending, accepted, isSent] of [
    [0, here, false, false],
    [0, here, true, true],
    [1, null, true, false],
    [199, here, true, false],
    [200, here, true, true],
    [201, there, true, true],
    [999, bytes(0x38, 1, 0, 0, 0), true, false],
  ] as const) {
    step = { time, pending, accepted };
    assert.equal(resync.drain(), isSent ? pending : null, `at ${time} ms`);
  }
});

function frameFeed() {
  const engine = { time: 0, result: 1, fed: 0 };
  const protocol: FeedProtocol = {
    q9gsClientPlayerFeed() {
      engine.fed++;
      return engine.result;
    },
    q9gsClientPlayerState: () => ({ active: true, guid: 7 }) as JoinedPlayer,
    q9gsClientPlayers: () => [],
    q9gsClientMonsters: () => [],
  };
  return { engine, protocol, feed: createRealmFrameFeed({ now: () => engine.time }) };
}

test("a running game feeds every delivery but reads the units once a tick", () => {
  const { engine, protocol, feed } = frameFeed();
  let current = feed.feed(protocol, bytes(1));
  for (let i = 1; i < 300; i++) {
    engine.time = (i * 40) / 12;
    const next = feed.feed(protocol, bytes(1), { live: true, current });
    assert.equal(next.monsters === current.monsters, !next.read);
    current = next;
  }
  assert.deepEqual([engine.fed, feed.stats], [300, { chunks: 300, reads: 25 }]);
  assert.equal(feed.feed(protocol, bytes(1), { live: false, current }).read, true);
});

test("a refused delivery throws whether or not a read was due", () => {
  const { engine, protocol, feed } = frameFeed();
  const current = feed.feed(protocol, bytes(1));
  engine.result = -2;
  for (const live of [true, false]) {
    assert.throws(() => feed.feed(protocol, bytes(1), { live, current }), /rejected server data \(-2\)/);
  }
});
