import assert from "node:assert/strict";
import { test } from "node:test";
import { bytes, fakeClock, type Peer, scriptedPeer, settle, watch } from "../testing/scripted-peer.ts";
import { decodeTermsText, fetchTermsOfService, SKFTP_RECV_MS } from "./skar-terms.ts";

const REPLY = bytes(`1a000000 06000000 ${"00".repeat(16)} 't' 00  fffe 'H' 00 'i' 00`);

test("the terms arrive however slowly, as long as each byte is in time", async (t) => {
  const clock = fakeClock(t);
  const server = scriptedPeer();
  const terms = watch(fetchTermsOfService(() => server.transport));
  for (const byte of REPLY) {
    await clock.advance(SKFTP_RECV_MS - 1);
    await server.say(Uint8Array.of(byte));
  }
  assert.deepEqual(terms, { value: "Hi" });
  const request = `3400 0001 36385849 'VD9Q' ${"00".repeat(20)} 'tos-unicode_USA.txt' 00`;
  assert.deepEqual(server.sent, ["02", request].map(bytes));
  assert.equal(server.transport.isOpen, false);
});

test("every failure is a transport failure and closes the connection", async (t) => {
  const clock = fakeClock(t);
  const cases: Record<string, (server: Peer) => unknown> = {
    "the file transfer timed out": () => clock.advance(SKFTP_RECV_MS),
    "the file transfer connection closed": (server) => settle().then(server.hangUp),
    "the file transfer request could not be sent": (server) => server.hangUp(),
    "file transfer header of 23 bytes": (server) => server.say(bytes("17000000")),
    "file transfer header of 256 bytes": (server) => server.say(bytes("00010000")),
    "file transfer of 16777216 bytes": (server) => server.say(bytes(`1a000000 00000001 ${"00".repeat(18)}`)),
  };
  for (const [message, misbehave] of Object.entries(cases)) {
    const server = scriptedPeer();
    const terms = watch(fetchTermsOfService(() => server.transport));
    await misbehave(server);
    assert.deepEqual(terms, { error: { message, transport: true } });
    assert.equal(server.transport.isOpen, false);
  }
});

test("connecting is tried four times, a second apart", async (t) => {
  const clock = fakeClock(t);
  const attempts: number[] = [];
  const terms = watch(
    fetchTermsOfService(() => {
      attempts.push(Date.now());
      return { ...scriptedPeer().transport, ready: () => Promise.reject(new Error("refused")) };
    }),
  );
  await clock.advance(10_000);
  assert.deepEqual(attempts, [0, 1000, 2000, 3000]);
  assert.deepEqual(terms, { error: { message: "the file transfer connection could not open", transport: true } });
});

test("the download ends with what it was for", async (t) => {
  const clock = fakeClock(t);
  const leave = new AbortController();
  const server = scriptedPeer();
  const refused = { ...scriptedPeer().transport, ready: () => Promise.reject(new Error("refused")) };
  const waiting = [server.transport, refused].map((transport) =>
    watch(fetchTermsOfService(() => transport, { signal: leave.signal })),
  );
  await clock.advance(1);
  leave.abort();
  await settle();
  assert.deepEqual(waiting, Array(2).fill({ error: { message: leave.signal.reason.message } }));
  assert.equal(server.transport.isOpen, false);
});

test("the text is UTF-16 of either byte order, or single bytes", () => {
  const cases = { "feff 0041 20ac 42": "A€", "'abc' e9 00 'def'": "abcé", fffe: "", "'ab'": "" };
  for (const [file, text] of Object.entries(cases)) assert.equal(decodeTermsText(bytes(file)), text);
});
