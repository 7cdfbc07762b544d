/** The chat session and the link that keeps one available, against scripted chat servers. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { CHAT_EVENT, SID, skrnPacket } from "../../engine/packets/chat-messages.ts";
import { joinBytes } from "../../lib/record.ts";
import { mutants } from "../../lib/testing/mutate.ts";
import { makeReader } from "../reader.ts";
import { bytes, type Peer, scriptedPeer, settle } from "../testing/scripted-peer.ts";
import { enterChatPacket } from "./chat-packets.ts";
import { type ChatUser, createSkarChat } from "./skar-chat.ts";
import { createChatLink } from "./skar-chat-link.ts";

const USER = { character: "Ama", realm: "R" };
const ENTER = ["ff0b0800 'PX9Q'", "ff0a0a00 'Ama' 00 'R' 00"];
const ENTERED = skrnPacket(SID.ENTERCHAT, bytes("'Ama#2' 00"));
const event = (code: number, name: string, text: string) =>
  skrnPacket(SID.CHATEVENT, joinBytes([Uint8Array.of(code), bytes(`${"00".repeat(23)} '${name}' 00 '${text}' 00`)]));
const IN_CLAN = event(CHAT_EVENT.channelJoined, "Ama", "Clan");
const LEAVE = "ff100400";
const JOIN_CLAN = "ff0c0d00 02000000 'Clan' 00";

const connectionOf = ({ transport }: Peer) => ({ transport, reader: makeReader(transport) });
/** Checks what was sent since the last check. */
const assertSent = ({ sent }: Peer, ...frames: string[]) => assert.deepEqual(sent.splice(0), frames.map(bytes));

function chatting(user: Partial<ChatUser> = {}) {
  const server = scriptedPeer();
  const log: unknown[] = [];
  const chat = createSkarChat({
    ...connectionOf(server),
    ...USER,
    onLine: ({ text, colour }) => log.push(`${colour} ${text}`),
    onChannels: (names) => log.push(names),
    onClose: () => log.push("closed"),
    ...user,
  });
  return { server, log, chat };
}

test("a join waits until chat is entered, and a game is announced before chat is left", async () => {
  const { server, chat } = chatting();
  chat.enter();
  chat.join("Other", 2);
  chat.join("D");
  assertSent(server, ...ENTER);
  await server.say(ENTERED, bytes("ff250900 0900000001  ff000400"), IN_CLAN);
  assertSent(server, "ff0c0a00 05000000 'D' 00", "ff250800 09000000");
  assert.deepEqual([chat.uniqueName, chat.joined, chat.channel], ["Ama#2", true, "Clan"]);

  assert.deepEqual([chat.say(""), chat.say("a\0b"), chat.games(), chat.news(5)], [false, true, true, true]);
  assertSent(server, "ff0e0600 'a' 00", `ff091700 ${"00".repeat(12)} 19000000 000000`, "ff460800 05000000");

  chat.enterGame("Stockgame", { created: true });
  assertSent(
    server,
    `ff1c2400 ${"00".repeat(20)} 'Stockgame' 000000`,
    "ff221700 'PX9Q' 0d000000 'Stockgame' 0000",
    LEAVE,
  );
  assert.deepEqual([chat.entered, chat.joined, chat.open], [false, false, true]);
  assert.equal(enterChatPacket("n".repeat(300), "r".repeat(256)).length, 516);
});

test("events become lines however the stream is cut, unless the owner consumes them", async () => {
  const { server, log } = chatting({ onEvent: ({ username }) => username === "Muted" });
  const stream = joinBytes([
    event(CHAT_EVENT.talk, "Bob", "héllo"),
    event(CHAT_EVENT.talk, "Muted", "hello"),
    event(CHAT_EVENT.userPresent, "Bob", "PX9Q"),
    skrnPacket(SID.CHATEVENT, new Uint8Array(10)),
    skrnPacket(0x65),
    event(CHAT_EVENT.whisper, "Bob", "psst"),
    event(CHAT_EVENT.error, "", "x".repeat(400)),
    skrnPacket(SID.GETCHANNELLIST, bytes("'A' 00 'B' 00 00 'C' 00")),
  ]);
  for (let at = 0; at < stream.length; at += 7) await server.say(stream.subarray(at, at + 7));
  assert.deepEqual(log, ["0 <Bob> héllo", "2 Bob whispers: psst", `1 ${"x".repeat(263)}`, ["A", "B"]]);
});

test("a session ends once, whatever ends it, and then sends nothing", async () => {
  const endings: ((scene: ReturnType<typeof chatting>) => unknown)[] = [
    ({ server }) => server.hangUp(),
    ({ server }) => server.say(bytes("fe000400"), IN_CLAN),
    ({ server }) => server.say(bytes("ff000300")),
    ({ server }) => server.say(skrnPacket(SID.NEWS_INFO)),
    ({ server, chat }) => [server.say(IN_CLAN), chat.close()],
  ];
  for (const end of endings) {
    const scene = chatting({ onNews: () => assert.fail("a handler that throws") });
    const { chat, log, server } = scene;
    end(scene);
    await settle();
    assert.deepEqual([chat.open, chat.say("a"), chat.enterGame("G"), log], [false, false, false, ["closed"]]);
    assertSent(server);
  }
});

test("damaged frames with sound headers never end a session", async () => {
  const { server, chat } = chatting();
  const bodies = [...mutants(IN_CLAN.subarray(4), 100)];
  await server.say(...Object.values(SID).flatMap((id) => bodies.map((body) => skrnPacket(id, body))));
  assert.ok(chat.open);
});

/** A link that is attached to `first`; each dial takes the next of `redials`, and fails at a null. */
function linked(...redials: (Peer | null)[]) {
  const first = scriptedPeer();
  const states: unknown[] = [];
  const link = createChatLink({
    createChat: createSkarChat,
    dial: async () => connectionOf(redials.shift() ?? assert.fail("no route")),
    onState: (live) => states.push(live),
    onFail: (error) => states.push((error as Error).message),
  });
  link.attach(connectionOf(first), USER);
  return { first, link, states };
}

test("a line typed on a dead connection goes out once, after one redial and the rejoin", async () => {
  const second = scriptedPeer();
  const { first, link, states } = linked(second);
  await first.say(ENTERED, IN_CLAN);
  await first.hangUp();
  assert.deepEqual([link.channels(), states], [false, [true, false]]);

  link.say("a", USER);
  assert.equal(link.ensure(USER), link.ensure(USER));
  await second.say(ENTERED);
  assertSent(second, ...ENTER, JOIN_CLAN);
  await second.say(IN_CLAN, IN_CLAN);
  assertSent(second, "ff0e0600 'a' 00");
  assert.deepEqual(states, [true, false, false, true]);
});

test("a whisper out of a game joins no channel after its redial, and the lobby does", async () => {
  const second = scriptedPeer();
  const { first, link } = linked(second);
  await first.say(ENTERED, IN_CLAN);
  await first.hangUp();
  assert.equal(link.enterGame("G"), false);
  link.say("/w Bo hi", USER);
  await second.say(ENTERED);
  assertSent(second, ...ENTER, LEAVE, "ff0e0d00 '/w Bo hi' 00");
  link.resume();
  await second.say(ENTERED);
  assertSent(second, ...ENTER, JOIN_CLAN);
});

test("a channel that is picked on a dead connection is joined after the redial", async () => {
  const second = scriptedPeer();
  const { first, link } = linked(second);
  await first.say(ENTERED, event(CHAT_EVENT.channelJoined, "Ama", "Hall"));
  await first.hangUp();
  void link.ensure(USER);
  link.join("Clan");
  await second.say(ENTERED);
  assertSent(second, ...ENTER, JOIN_CLAN);
});

test("a failed redial loses its line, and the next line dials again", async () => {
  const second = scriptedPeer();
  const { first, link, states } = linked(null, second);
  await first.hangUp();
  link.say("lost", USER);
  await settle();
  assert.equal(states.at(-1), "no route");
  link.say("b", USER);
  await second.say(ENTERED);
  assertSent(second, ...ENTER, "ff0e0600 'b' 00");
});

test("a link that is closed during a redial gives the new connection up", async () => {
  const second = scriptedPeer();
  const { first, link } = linked(second);
  await first.hangUp();
  const redial = link.ensure(USER);
  link.close();
  assert.deepEqual([await redial, await link.ensure(USER), second.transport.isOpen], [null, null, false]);
});

test("resume enters chat again only after it was left, and lines typed meanwhile are heard in the channel", async () => {
  const { first, link } = linked();
  link.resume();
  await first.say(ENTERED, IN_CLAN);
  link.leave();
  link.resume();
  link.resume();
  link.say("a", USER);
  await first.say(ENTERED);
  assertSent(first, ...ENTER, LEAVE, ...ENTER, JOIN_CLAN);
  link.say("b", USER);
  await first.say(IN_CLAN);
  assertSent(first, "ff0e0600 'a' 00", "ff0e0600 'b' 00");
});

test("the last channel is forgotten when it refuses him, and not when another one does", async () => {
  const { first, link } = linked();
  const refusedBy = (channel: string) => first.say(event(CHAT_EVENT.channelFull, "", channel));
  await first.say(ENTERED, IN_CLAN);
  await refusedBy("Hall");
  assert.equal(link.lastChannel, "Clan");
  await refusedBy("clan");
  assert.equal(link.lastChannel, "");
});
