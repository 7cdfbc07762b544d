/** A realm session from its opening to a joined game, against a scripted realm. */
import assert from "node:assert/strict";
import { type TestContext, test } from "node:test";
import { MCP, mcpPacket } from "../../engine/packets/realm-messages.ts";
import { joinBytes } from "../../lib/record.ts";
import { mutants } from "../../lib/testing/mutate.ts";
import { bytes, fakeClock, PLAIN_PROTOCOL, scriptedPeer, settle, watch } from "../testing/scripted-peer.ts";
import { charCreateRefusalText, mcpCreateCharacter, mcpDeleteCharacter, mcpLogonCharacter } from "./characters.ts";
import { type GameOptions, mcpCreateAndJoin, titleCaseGameText } from "./create-and-join.ts";
import { mcpListCharacters, mcpReturnToLobby } from "./opening.ts";
import { deleteRealmCharacter } from "./realm-delete.ts";
import { fetchLadder } from "./realm-ladder.ts";
import { type McpSession, mcpListen, mcpNextRequestId, mcpRequestMotd, sessionRead } from "./session.ts";

const realmReply = [9];
const KARA = { name: "Kara", expiry: 5, charClass: 1, level: 12, flags: 0xa0, progression: 0 };
const OK = "00000000";
const REPLIES: Readonly<Record<number, string>> = {
  [MCP.STARTUP]: OK,
  [MCP.CHARLIST2]: `0800 01000000 0100  05000000 'Kara' 00 ${"ff".repeat(13)} 02 ${"ff".repeat(11)} 0c a0 00`,
  [MCP.CHARLOGON]: OK,
};
const frame = (op: number, body = "") => mcpPacket(op, bytes(body));
const created = (id: string, result = OK) => frame(MCP.CREATEGAME, `${id} 0600 0000 ${result}`);
const joined = (id: string, ip = "01020304", result = OK) =>
  frame(MCP.JOINGAME, `${id} 0700 0000 ${ip} 0d0c0b0a ${result}`);

/** Replies by opcode; null stays silent. */
function realm(replies: Record<number, string | null> = {}) {
  const peer = scriptedPeer(([, , op = -1]) => {
    const body = op in replies ? replies[op] : REPLIES[op];
    return typeof body === "string" ? frame(op, body) : undefined;
  });
  return { ...peer, ops: () => peer.sent.map(([first, , op]) => op ?? first) };
}

/** Runs `use` on an open session, and hangs up afterwards. */
function sessionTest(name: string, use: (scene: Awaited<ReturnType<typeof openSession>>) => Promise<void>) {
  test(name, async (t) => {
    const scene = await openSession(t);
    await use(scene);
    await scene.hangUp();
  });
}

async function openSession(t: TestContext) {
  const clock = fakeClock(t);
  const replies: Record<number, string | null> = {};
  const server = realm(replies);
  const { session } = await mcpListCharacters(server.transport, PLAIN_PROTOCOL, { realmReply });
  server.sent.length = 0;
  const play = async (options: Partial<GameOptions> = {}) => {
    const game = { realmReply, session, character: "kara", gameName: "sPEED rUN", ...options };
    const outcome = watch(mcpCreateAndJoin(server.transport, PLAIN_PROTOCOL, game));
    await settle();
    return outcome;
  };
  return { ...server, clock, replies, session, play };
}

test("the first opening asks for the roster, and the one after a game logs the character on", async (t) => {
  fakeClock(t);
  const [first, second] = [realm(), realm()];
  await first.say(frame(MCP.QUEUE, OK));
  const { session: _, ...opened } = await mcpListCharacters(first.transport, PLAIN_PROTOCOL, { realmReply });
  assert.deepEqual(opened, { total: 1, returned: 1, characters: [KARA], received: [0x14, 0x01, 0x19] });

  const back = await mcpReturnToLobby(second.transport, PLAIN_PROTOCOL, {
    realmReply,
    character: "KARA",
    characters: [KARA],
  });
  assert.deepEqual(second.ops(), [1, 0x01, 0x07]);
  assert.equal(back.session.characterLoggedOn, "Kara");
  await Promise.all([first.hangUp(), second.hangUp()]);
});

test("an opening fails when the realm refuses, falls silent or hangs up", async (t) => {
  const clock = fakeClock(t);
  const open = ({ transport }: ReturnType<typeof realm>) =>
    mcpListCharacters(transport, PLAIN_PROTOCOL, { realmReply });
  for (const body of ["7e000000", "00"])
    await assert.rejects(open(realm({ [MCP.STARTUP]: body })), /STARTUP was rejected/);

  for (const [op, ms] of [
    [MCP.STARTUP, 60_000],
    [MCP.CHARLIST2, 8000],
  ] as const) {
    const [silent, cut] = [realm({ [op]: null }), realm({ [op]: null })];
    const [waiting, lost] = [watch(open(silent)), watch(open(cut))];
    await clock.advance(ms - 1);
    await silent.say(frame(MCP.QUEUE, OK));
    await cut.hangUp();
    assert.deepEqual([waiting, lost], [{}, { error: { message: "transport closed after 0/3 bytes" } }]);
    await clock.advance(1);
    assert.deepEqual(waiting, { error: { message: "timed out after 0/3 bytes", timedOut: true } });
  }
});

sessionTest("oversized frames are dropped, and a bad header ends every wait", async ({ session, say }) => {
  const read = sessionRead(session);
  await say(frame(0x20, "00".repeat(0x400)), frame(0x21, "00".repeat(0x3ff)), bytes("0200 00"));
  assert.equal((await read()).op, 0x21);
  for (let i = 0; i < 2; i++) await assert.rejects(read(100), /MCP frame length 2 is shorter than its header/);
});

sessionTest("the listener sees frames first, and the newest 64 that it leaves are queued", async ({ session, say }) => {
  const parts: unknown[] = [];
  mcpRequestMotd(session, (key, text) => parts.push([key, text]));
  mcpListen(session, ({ op }) => (op === 0x41 ? assert.fail("a faulty listener") : op === 0x42));
  await say(frame(MCP.MOTD), frame(MCP.MOTD, "03 'hi'"), ...Array.from({ length: 66 }, (_, i) => frame(0x40 + i)));
  assert.deepEqual(parts, [[3, bytes("'hi'")]]);

  const read = sessionRead(session);
  await assert.rejects(read(null, AbortSignal.abort()), { name: "AbortError" });
  assert.deepEqual([(await read()).op, (await read()).op], [0x41, 0x43]);
});

sessionTest("keep-alives suit the session's stage, and their replies reach nobody", async ({ session, clock, ops }) => {
  await clock.advance(60_000);
  await mcpLogonCharacter(session, "Kara");
  assert.deepEqual(session.received, [0x01, 0x19, 0x07]);
  await clock.advance(30_000);
  session.joined = true;
  await clock.advance(60_000);
  assert.deepEqual(ops(), [0x19, 0x19, 0x07, 0x12]);
});

test("request ids skip 0", () => {
  const session = { nextRequestId: 0xffff } as McpSession;
  assert.deepEqual([mcpNextRequestId(session), mcpNextRequestId(session)], [0xffff, 1]);
});

sessionTest("a character is logged on once, however many ask", async ({ session, replies, sent }) => {
  replies[MCP.CHARLOGON] = "46000000";
  await assert.rejects(mcpLogonCharacter(session, "Kara"), { mcpStage: "charlogon", mcpResult: 0x46 });
  replies[MCP.CHARLOGON] = OK;
  assert.deepEqual(await Promise.all(["kara", "KARA"].map((name) => mcpLogonCharacter(session, name))), [KARA, KARA]);
  await mcpLogonCharacter(session, "Kara");
  assert.deepEqual(sent, Array(2).fill(bytes("0800 07 'Kara' 00")));
  await assert.rejects(mcpLogonCharacter(session, "Bo"), /character "Bo" is not in the MCP character list/);
});

sessionTest("the roster changes only when the realm confirms", async ({ session, replies, sent }) => {
  const create = () => mcpCreateCharacter(session, { name: "A\u0092", charClass: 5, expansion: false, ladder: true });
  const remove = () => deleteRealmCharacter(session, "kara", ({ name }) => name);
  replies[MCP.CHARCREATE] = "14000000";
  await assert.rejects(create(), { message: "MCP CHARCREATE was refused (0x14)", result: 0x14 });
  replies[MCP.CHARCREATE] = "00";
  await assert.rejects(create(), (error: Error) => !("result" in error));
  replies[MCP.CHARCREATE] = OK;
  await create();
  assert.deepEqual(sent[0], bytes("0e00 02 05000000 6000 'A' e28099 00"));

  replies[MCP.CHARDELETE] = "0100 49000000";
  assert.deepEqual(await remove(), { status: "deleted", refused: 0x49, characters: ["Kara", "A\u0092"] });
  replies[MCP.CHARDELETE] = `0100 ${OK}`;
  assert.deepEqual(await remove(), { status: "deleted", refused: 0, characters: ["A\u0092"] });
  assert.deepEqual(sent.at(-1), bytes("0a00 0a 0100 'kara' 00"));
  assert.equal(session.list.total, 1);
});

sessionTest(
  "heroes who are changed quickly are logged on in the order that they were chosen",
  async ({ session, ops }) => {
    session.list = { ...session.list, characters: [KARA, { ...KARA, name: "Lara" }] };
    await mcpLogonCharacter(session, "Lara");
    const logons = ["Kara", "Lara", "Lara"].map((name) => mcpLogonCharacter(session, name));
    await Promise.all(logons);
    assert.deepEqual([ops(), session.characterLoggedOn], [[MCP.CHARLOGON, MCP.CHARLOGON, MCP.CHARLOGON], "Lara"]);
  },
);

test("a refused name is shown as it was typed", () => {
  const string = (id: number) => (id === 11059 ? "%s exists" : `<${id}>`);
  assert.equal(charCreateRefusalText(0x14, "A$&", string), "A$& exists");
  assert.equal(charCreateRefusalText(0x15, "Ab", string), "<5214>Ab<5215>");
});

sessionTest("waits that are pending together each get their own reply", async ({ session, say }) => {
  const requests = Promise.all([
    mcpCreateCharacter(session, { name: "Ab", charClass: 0 }),
    mcpDeleteCharacter(session, "Kara"),
    fetchLadder(session, 0),
  ]);
  const otherCookie = frame(MCP.CHARDELETE, "0200 49000000");
  await say(
    frame(MCP.LADDERDATA, "00".repeat(14)),
    otherCookie,
    frame(MCP.CHARDELETE, `0100 ${OK}`),
    frame(MCP.CHARCREATE, OK),
  );
  await requests;
  assert.deepEqual(
    session.list.characters.map(({ name }) => name),
    ["Ab"],
  );
});

sessionTest("the rest of a long ladder is not taken for the next one", async ({ session, say }) => {
  const entry = (name: string) => `${"00".repeat(12)} '${name}' 00`;
  const head = "00000000 02000000 04000000";
  const ladder = async (first: string, second: string) => {
    const rows = watch(fetchLadder(session, 0));
    await say(
      frame(MCP.LADDERDATA, `00 2c00 1c00 0000 ${head} ${entry(first)}`),
      frame(MCP.LADDERDATA, `00 2c00 1000 1c00 ${entry(second)}`),
    );
    return rows.value?.map(({ name }) => name);
  };
  assert.deepEqual([await ladder("Ann", "Bob"), await ladder("Cyd", "Dan")], [["Ann"], ["Cyd"]]);
});

sessionTest("a reply that comes after its timeout answers no other request", async ({ session, say, clock }) => {
  const create = (name: string) => watch(mcpCreateCharacter(session, { name, charClass: 0 }));
  const late = create("Ab");
  await clock.advance(8000);
  assert.deepEqual(late.error, { message: "timed out waiting for a realm reply", timedOut: true });
  const next = create("Cd");
  await say(frame(MCP.CHARCREATE, "14000000"));
  assert.deepEqual(next, {});
  await say(frame(MCP.CHARCREATE, OK));
  assert.equal(next.value?.name, "Cd");

  watch(fetchLadder(session, 0));
  await clock.advance(8000);
  const emptyLadder = frame(MCP.LADDERDATA, "00".repeat(14));
  await say(emptyLadder);
  const ladder = watch(fetchLadder(session, 1));
  await settle();
  assert.deepEqual(ladder, {});
  await say(emptyLadder);
  assert.deepEqual(ladder.value, []);

  watch(fetchLadder(session, 0));
  await clock.advance(8000);
  const afterIgnored = watch(fetchLadder(session, 0));
  await say(emptyLadder);
  assert.deepEqual(afterIgnored.value, []);
});

sessionTest(
  "a create waits in line, and the join that follows gives the ticket",
  async ({ play, say, clock, sent, session }) => {
    const events: unknown[] = [];
    const game = await play({
      gamePassword: "pw",
      difficulty: 2,
      onQueue: (place) => events.push(place),
      onJoinSent: (name, how) => assert.fail(String(events.push([name, how, sent.at(-1)]))),
    });
    assert.deepEqual(sent[1], frame(MCP.CREATEGAME, "0200 00200000 08 ff 'Speed Run' 00 'Pw' 00 00"));
    for (const place of ["03000000", "01000000"]) {
      await clock.advance(29_000);
      await say(frame(MCP.QUEUE, place));
    }
    await say(created("0100", "1f000000"), created("0200"));
    await say(joined("0200", OK), joined("0300", "01020304", "29000000"));

    assert.deepEqual(events, [
      3,
      1,
      ["Speed Run", { created: true }, frame(MCP.JOINGAME, "0300 'Speed Run' 00 'Pw' 00")],
    ]);
    assert.deepEqual(game.value?.game, { name: "Speed Run", createToken: 6, difficulty: 2 });
    assert.deepEqual(game.value?.ticket, { ip: "1.2.3.4", token: 7, hash: 0x0a0b0c0d });
    assert.deepEqual(game.value?.sent, [
      { op: MCP.CHARLOGON },
      { op: MCP.CREATEGAME, bytes: 25 },
      { op: MCP.JOINGAME, bytes: 18 },
    ]);
    await assert.rejects(fetchLadder(session, 0), /session is not reusable/);
  },
);

test("without a session the whole opening is listed, and the create can't be cancelled", async (t) => {
  fakeClock(t);
  const { transport, sent, ops, say, hangUp } = realm();
  const options = { realmReply, character: "Kara", gameName: "G", signal: AbortSignal.abort() };
  const game = watch(mcpCreateAndJoin(transport, PLAIN_PROTOCOL, options));
  await settle();
  await say(created("0200"), joined("0300"));
  const requests = ops().map((op, i) => ({ op, bytes: sent[i]?.length }));
  assert.deepEqual(game.value?.sent, requests.slice(1));
  assert.deepEqual(ops(), [1, MCP.STARTUP, MCP.CHARLIST2, MCP.CHARLOGON, MCP.CREATEGAME, MCP.JOINGAME]);
  await hangUp();
});

sessionTest("refusals, timeouts and a cancel leave the session usable", async ({ play, say, clock, ops }) => {
  const cancel = new AbortController();
  const timeout = { message: "timed out waiting for a realm reply", timedOut: true, mcpResult: -1 };
  const refused = (request: string, mcpStage: string, mcpResult: number) => ({
    message: `MCP ${request} was rejected (0x${mcpResult.toString(16)})`,
    mcpStage,
    mcpResult,
  });
  const cases = [
    [false, () => say(created("0200", "1f000000")), refused("CREATEGAME", "create", 0x1f)],
    [true, () => say(joined("0300", OK, "29000000")), refused("JOINGAME", "join", 0x29)],
    [true, () => say(joined("0400", OK)), refused("JOINGAME", "join", 0x28)],
    [true, () => say(frame(MCP.JOINGAME, "0500")), { message: "MCP JOINGAME reply is truncated" }],
    [false, () => clock.advance(30_000), { ...timeout, mcpStage: "create" }],
    [true, () => clock.advance(30_000), { ...timeout, mcpStage: "join" }],
    [false, () => cancel.abort(), { message: "This operation was aborted" }],
  ] as const;
  for (const [join, respond, error] of cases) {
    const game = await play({ join, signal: cancel.signal });
    await respond();
    await settle();
    assert.deepEqual(game, { error });
  }

  const game = await play({ join: true, signal: cancel.signal });
  await say(created("0800"), joined("0900"));
  assert.equal(game.value?.game.createToken, 7);
  assert.equal(ops().filter((op) => op === MCP.CANCEL).length, 1);
});

sessionTest("a lost connection fails every pending request, without a stage", async ({ play, session, hangUp }) => {
  const pending = [await play(), watch(fetchLadder(session, 0)), watch(deleteRealmCharacter(session, "Kara", String))];
  await hangUp();
  assert.deepEqual(pending, Array(3).fill({ error: { message: "transport closed after 0/3 bytes" } }));
});

test("damaged replies end the way to a game in a ticket or a plain error", async (t) => {
  const clock = fakeClock(t);
  const opening = [MCP.STARTUP, MCP.CHARLIST2, MCP.CHARLOGON].map((op) => frame(op, REPLIES[op]));
  let tickets = 0;
  for (const stream of mutants(joinBytes([...opening, created("0200"), joined("0300")]))) {
    const server = scriptedPeer();
    const game = mcpCreateAndJoin(server.transport, PLAIN_PROTOCOL, {
      realmReply,
      character: "Kara",
      gameName: "G",
    }).then(
      () => tickets++,
      (error) => assert.match(String(error), /^Error: (MCP|timed out|character)/),
    );
    await server.say(stream);
    await clock.advance(60_000);
    await game;
  }
  assert.ok(tickets > 0);
});

test("game names take one capital a word", () => {
  const cases = { "2FAST": "2fast", "low-LEVEL": "Low-level", " a  bC ": " A  Bc ", "éA\tB É": "éa\tb É" };
  for (const [typed, sent] of Object.entries(cases)) assert.equal(titleCaseGameText(typed), sent);
});
