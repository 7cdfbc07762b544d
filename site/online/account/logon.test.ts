/** The logon and the account requests against a scripted chat server. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { inspect } from "node:util";
import { CHAT_REQUESTS, SID, skrnPacket } from "../../engine/packets/chat-messages.ts";
import { joinBytes } from "../../lib/record.ts";
import { mutants } from "../../lib/testing/mutate.ts";
import { makeReader } from "../reader.ts";
import { bytes, fakeClock, type Peer, PLAIN_PROTOCOL, scriptedPeer, settle, watch } from "../testing/scripted-peer.ts";
import { readSkrnFrame, SKRN_NULL_MS, SKRN_REPLY_MS, startSkrnNull } from "./frames.ts";
import { parseRealmList, realmLogonTitle, skrnLogin } from "./logon.ts";
import { skrnChangeEmail, skrnChangePassword, skrnCreateAccount, skrnResetPassword } from "./requests.ts";

const USER = { account: "Jon", password: "ABC" };
const ABC_HASH = "7A7AF57B99E91BCCE6DC75F981FE2255D6C878AB";
const REALMS = "00000000 02000000 00000000 'Borealis' 00 'North' 00 00000000 'Aurum' 00 00";
const handoff = (status: string, ip: string) =>
  `05000000 ${status} 06000000 07000000 ${ip} 17e0 0000 ${"ab".repeat(48)}`;
const REPLIES: Readonly<Record<number, string>> = {
  [SID.AUTH_INFO]: "00000000 44332211",
  [SID.LOGONRESPONSE2]: "00000000",
  [SID.QUERYREALMS2]: REALMS,
  [SID.LOGONREALMEX]: handoff("01000000", "0a000007"),
};

/** Replies by id; null stays silent. */
function chatServer(replies: Record<number, string | null> = {}) {
  return scriptedPeer(([, id = -1]) => {
    const body = id in replies ? replies[id] : REPLIES[id];
    return typeof body === "string" ? skrnPacket(id, bytes(body)) : undefined;
  });
}
const idsOf = ({ sent }: Peer) => sent.map(([first, id]) => id ?? first);
const logIn = ({ transport }: Peer) => skrnLogin(transport, PLAIN_PROTOCOL, USER);

test("a logon passes over pings, stray bytes and other frames, and ends with the hand-off", async (t) => {
  fakeClock(t);
  const server = chatServer();
  await server.say(bytes("01 02  ff250800 09000000  00 ff3a0200  ff000400  ff590400"));
  const { reader, handoff, realmList, sent, ...logon } = await logIn(server);

  assert.deepEqual(idsOf(server), [1, 0x50, 0x25, 0x3a, 0x40, 0x3e]);
  assert.deepEqual(server.sent[2], bytes("ff250800 09000000"));
  assert.deepEqual(logon, {
    serverToken: 0x11223344,
    logonResult: 0,
    emailRequested: true,
    received: [0x50, 0x3a, 0x40, 0x3e],
  });
  assert.equal(CHAT_REQUESTS.realmLogon.read(server.sent[5]!.subarray(4))?.realm, "Aurum");
  assert.deepEqual([handoff.ip, handoff.port, handoff.cookie, handoff.uuid], ["10.0.0.7", 6112, 5, 7]);
  assert.deepEqual(handoff.startup, bytes(`05000000 01000000 06000000 07000000 ${"ab".repeat(48)}`));

  await server.say(bytes("ff"));
  assert.deepEqual(reader.buffered(), bytes("ff"), "the reader stays attached for the chat");
  await server.hangUp();
});

test("a refused logon can be repeated on its connection, without a second prelude", async (t) => {
  fakeClock(t);
  const replies = { [SID.LOGONRESPONSE2]: "06000000 'Come later' 00" };
  const server = chatServer(replies);
  await assert.rejects(logIn(server), { logonResult: 6, logonReason: "Come later" });
  replies[SID.LOGONRESPONSE2] = "00000000";
  assert.equal((await logIn(server)).emailRequested, false);
  assert.deepEqual(idsOf(server), [1, 0x50, 0x3a, 0x3a, 0x40, 0x3e]);
  await server.hangUp();
});

test("each bad reply fails the logon with its own error", async (t) => {
  fakeClock(t);
  const noHandoff = (status: string) => ({
    message: `LOGONREALMEX did not hand off the realm (MCPStatus 0x${status})`,
  });
  const cases = [
    [SID.AUTH_INFO, "00000000", { message: "AUTH_INFO reply is truncated" }],
    [SID.LOGONRESPONSE2, "00", { message: "LOGONRESPONSE2 reply is truncated" }],
    [SID.LOGONRESPONSE2, "02000000 'x'", { message: "LOGONRESPONSE2 rejected the account (result 2)", logonResult: 2 }],
    [SID.QUERYREALMS2, "00000000 00020000", { message: "QUERYREALMS2 lists 512 realms (0x200 or more)" }],
    [SID.LOGONREALMEX, handoff("01000080", "0a000007"), noHandoff("80000001")],
    [SID.LOGONREALMEX, handoff("00000000", "00000000"), noHandoff("0")],
    [SID.LOGONREALMEX, "00000000 01000000 00000000 00000000 0a", noHandoff("1")],
  ] as const;
  for (const [id, body, error] of cases) {
    const server = chatServer({ [id]: body });
    const logon = watch(logIn(server));
    await settle();
    assert.deepEqual(logon, { error });
    await server.hangUp();
  }
});

test("a server that falls silent or hangs up fails the logon at every step", async (t) => {
  const clock = fakeClock(t);
  for (const id of Object.keys(REPLIES).map(Number)) {
    const silent = chatServer({ [id]: null });
    const waiting = watch(logIn(silent));
    await clock.advance(SKRN_REPLY_MS - 1);
    assert.deepEqual(waiting, {});
    await clock.advance(2);
    const event = id === SID.LOGONRESPONSE2 ? {} : { failureEvent: 0x11 };
    assert.deepEqual(waiting, { error: { message: "timed out after 0/1 bytes", timedOut: true, ...event } });
    await silent.hangUp();

    const cut = chatServer({ [id]: null });
    const lost = watch(logIn(cut));
    await settle();
    await cut.hangUp();
    assert.deepEqual(lost, { error: { message: "transport closed after 0/1 bytes" } });
  }

  const server = chatServer();
  const logon = logIn(server);
  server.transport.close();
  await assert.rejects(logon, { message: "link lost after the AUTH_INFO reply", failureEvent: 0x0b });
});

test("damaged replies end every logon in a result or a plain error, and neither holds the password", async (t) => {
  const clock = fakeClock(t);
  const ids = [SID.AUTH_INFO, SID.LOGONRESPONSE2, SID.QUERYREALMS2, SID.LOGONREALMEX];
  for (const stream of mutants(joinBytes(ids.map((id) => skrnPacket(id, bytes(REPLIES[id]!)))), 300)) {
    const server = scriptedPeer();
    const logon = skrnLogin(server.transport, PLAIN_PROTOCOL, { account: "Jon", password: "sesame" }).catch(
      (error) => error,
    );
    await server.say(stream);
    await clock.advance(SKRN_REPLY_MS + 1);
    assert.doesNotMatch(inspect(await logon), /RangeError|TypeError|sesame/);
    await server.hangUp();
  }
});

test("bytes that trickle in restart a plain wait, but not a packet wait", async (t) => {
  const clock = fakeClock(t);
  for (const packetWait of [false, true]) {
    const server = scriptedPeer();
    const frame = watch(readSkrnFrame(makeReader(server.transport), 100, packetWait));
    for (const part of ["7f ff", "3a0500", "09"]) {
      await clock.advance(60);
      await server.say(bytes(part));
    }
    assert.deepEqual(frame.value, packetWait ? undefined : { id: 0x3a, body: bytes("09") });
  }
});

test("the keep-alive runs once per connection, until it is stopped, closed or refused", async (t) => {
  const clock = fakeClock(t);
  const [kept, stopped, refused] = [scriptedPeer(), scriptedPeer(), scriptedPeer()];
  startSkrnNull(kept.transport);
  startSkrnNull(kept.transport)();
  startSkrnNull(stopped.transport)();
  startSkrnNull({ ...refused.transport, send: () => false });
  await clock.advance(SKRN_NULL_MS - 1);
  assert.deepEqual(kept.sent, []);
  await clock.advance(2 * SKRN_NULL_MS + 1);
  assert.deepEqual(kept.sent, Array(3).fill(bytes("ff000400")));
  assert.deepEqual(stopped.sent, []);
  await kept.hangUp();
});

test("the realm is chosen by preference, then configuration, then title", () => {
  const realms = parseRealmList(bytes(REALMS));
  assert.deepEqual(realms, [
    { title: "Borealis", description: "North" },
    { title: "Aurum", description: "" },
  ]);
  assert.deepEqual(parseRealmList(bytes(REALMS).subarray(0, -1)), realms.slice(0, 1));
  assert.equal(realmLogonTitle(realms, "borealis"), "borealis");
  assert.equal(realmLogonTitle(realms, "aurum", "Borealis"), "Borealis");
  assert.equal(realmLogonTitle([], "Other", "Borealis"), "Other");
});

test("account requests share one prelude, and send hashes in place of passwords", async (t) => {
  fakeClock(t);
  const replies = { [SID.CREATEACCOUNT]: "00000000", [SID.CHANGEPASSWORD]: "00000000" };
  const { transport, sent, hangUp } = chatServer(replies);
  await assert.rejects(skrnResetPassword(transport, PLAIN_PROTOCOL, { account: "Jon", email: "" }), /lacks email/);
  assert.equal(sent.length, 0);

  assert.deepEqual(await skrnCreateAccount(transport, PLAIN_PROTOCOL, USER), { result: 0 });
  assert.equal(
    await skrnChangePassword(transport, PLAIN_PROTOCOL, { ...USER, password: "old", newPassword: "Abc" }),
    0,
  );
  await skrnResetPassword(transport, PLAIN_PROTOCOL, { account: "Jon", email: "a" });
  await skrnChangeEmail(transport, PLAIN_PROTOCOL, { account: "Jon", oldEmail: "a", newEmail: "b" });
  assert.deepEqual(
    sent.slice(2),
    [
      `ff3d1c00 ${ABC_HASH} 'Jon' 00`,
      `ff313800 07000000 44332211 ${"00".repeat(20)} ${ABC_HASH} 'Jon' 00`,
      "ff5a0a00 'Jon' 00 'a' 00",
      "ff5b0c00 'Jon' 00 'a' 00 'b' 00",
    ].map(bytes),
  );

  replies[SID.CREATEACCOUNT] = "03000000";
  await assert.rejects(skrnCreateAccount(transport, PLAIN_PROTOCOL, USER), { createResult: 3 });
  replies[SID.CREATEACCOUNT] = "";
  await assert.rejects(skrnCreateAccount(transport, PLAIN_PROTOCOL, USER), /CREATEACCOUNT reply is truncated/);
  await hangUp();
  await assert.rejects(skrnResetPassword(transport, PLAIN_PROTOCOL, { account: "Jon", email: "a" }), {
    transport: true,
  });
});
