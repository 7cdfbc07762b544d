/** The page's clients of the chat server and the realm against the local service, and hostile clients beside them. */
import assert from "node:assert/strict";
import { once } from "node:events";
import { mkdirSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { after, test } from "node:test";
import { WebSocket } from "ws";
import { dropItem } from "../engine/server/items/inventory.ts";
import { goldPile, makeItem } from "../engine/server/items/item-generation.ts";
import { arrivalPoint, openRegion, townOf } from "../engine/server/populate.ts";
import { createRandom } from "../engine/server/random.ts";
import { engineWithSampleGame } from "../engine/testing/engine.ts";
import { checkWorld } from "../engine/testing/invariants.ts";
import { COMPANION, COMPANION_GAME, MESSAGE_OF_THE_DAY, NEWS, NOT_SAVED, TERMS } from "../service/names.ts";
import { CREATE_REFUSAL, JOIN_REFUSAL } from "../service/realm/game-requests.ts";
import { CREATE_RESULT } from "../service/store/accounts.ts";
import { joinRemoteGame } from "../service/testing/remote-player.ts";
import { ORIGIN, startTestService } from "../service/testing/test-service.ts";
import {
  CHAT_REQUESTS,
  JOIN_FLAGS,
  LOGON_RESULT,
  PASSWORD_CHANGED,
  SID,
  skrnPacket,
} from "../site/engine/packets/chat-messages.ts";
import { beforeNul, decodeUtf8 } from "../site/engine/packets/message.ts";
import { MCP, mcpPacket, NAME_IN_USE, REALM_REQUESTS } from "../site/engine/packets/realm-messages.ts";
import { passwordHash } from "../site/engine/password-hash.ts";
import { joinBytes } from "../site/lib/record.ts";
import { settled, until } from "../site/lib/testing/until.ts";
import { skrnLogin } from "../site/online/account/logon.ts";
import { skrnChangePassword, skrnCreateAccount } from "../site/online/account/requests.ts";
import { fetchTermsOfService } from "../site/online/account/skar-terms.ts";
import { createSkarChat } from "../site/online/chat/skar-chat.ts";
import { parseGameList } from "../site/online/chat/skar-gamelist.ts";
import { createNews } from "../site/online/chat/skar-news.ts";
import { parseStatstring, type Statstring } from "../site/online/chat/skar-statstring.ts";
import { bindEngineProtocol } from "../site/online/protocol/engine-protocol.ts";
import { mcpCreateCharacter, mcpDeleteCharacter, type NewCharacter } from "../site/online/realm/characters.ts";
import { type GameOptions, mcpCreateAndJoin } from "../site/online/realm/create-and-join.ts";
import { openWithRoster } from "../site/online/realm/opening.ts";
import { createMcpGameList } from "../site/online/realm/realm-gamelist.ts";
import { fetchLadder, LADDER_KIND } from "../site/online/realm/realm-ladder.ts";
import { mcpListen, mcpNextRequestId, mcpRequestMotd, mcpSend } from "../site/online/realm/session.ts";
import { webSocketTransport } from "../site/online/transport.ts";
import { PageSocket } from "./play-online.ts";

const service = await startTestService();
after(service.stop);
const protocol = bindEngineProtocol((await engineWithSampleGame()).module);
const password = "open sesame";

async function dial(leg: string) {
  const transport = webSocketTransport(service.address + leg, PageSocket);
  await transport.ready();
  return transport;
}

const createAccount = async (account: string) => skrnCreateAccount(await dial("skrn"), protocol, { account, password });

async function logOn(account: string, typed = password) {
  const transport = await dial("skrn");
  const { handoff, reader } = await skrnLogin(transport, protocol, { account, password: typed });
  const { realmReply } = handoff;
  const realm = async () => openWithRoster(await dial("mcp"), protocol, { realmReply });
  async function enter(character: string, options: Partial<GameOptions>) {
    const { ticket } = await mcpCreateAndJoin(await dial("mcp"), protocol, { realmReply, character, ...options });
    return ticket;
  }
  return { transport, reader, realm, enter, startup: handoff.startup };
}

/** A new account with these characters: expansion Sorceresses, unless they say otherwise. */
async function newPlayer(account: string, ...characters: (Partial<NewCharacter> & { name: string })[]) {
  await createAccount(account);
  const player = await logOn(account);
  const session = await player.realm();
  for (const each of characters)
    await mcpCreateCharacter(session, { charClass: 1, expansion: true, ladder: false, ...each });
  return { ...player, session };
}

const play = (name: string, ticket: { token: number; hash: number }) =>
  joinRemoteGame({ service, ticket, name, charClass: 1, handlers: {} });

test("accounts and characters outlast a restart, and no password is on disk", async () => {
  assert.equal(await fetchTermsOfService(() => webSocketTransport(`${service.address}skrn`, PageSocket)), TERMS);
  const { session } = await newPlayer(
    "Ann",
    { name: "Ann-a" },
    { name: "Old", expansion: false, hardcore: true, ladder: true },
    { name: "Gone" },
  );
  await mcpDeleteCharacter(session, "Gone");
  const refusedNames = { a: CREATE_RESULT.tooShort, "../x": CREATE_RESULT.badCharacters, ANN: CREATE_RESULT.taken };
  for (const [name, createResult] of Object.entries(refusedNames))
    await assert.rejects(createAccount(name), { createResult });
  await assert.rejects(mcpCreateCharacter(session, { name: "OLD", charClass: 0 }), { result: NAME_IN_USE });
  await assert.rejects(mcpCreateCharacter(session, { name: "../up", charClass: 0 }));

  const change = async (old: string) =>
    skrnChangePassword(await dial("skrn"), protocol, { account: "ann", password: old, newPassword: "changed" });
  assert.notEqual(await change("guess"), PASSWORD_CHANGED);
  assert.equal(await change(password), PASSWORD_CHANGED);

  service.restart();
  await assert.rejects(logOn("ann"), { logonResult: LOGON_RESULT.wrongPassword });
  await assert.rejects(logOn("nobody"), { logonResult: LOGON_RESULT.noAccount });
  const again = await (await logOn("ann", "changed")).realm();
  const roster = again.list.characters.map(({ name, charClass, level, flags }) => [
    name,
    charClass,
    level,
    flags & 0x7f,
  ]);
  assert.deepEqual(roster, [
    ["Ann-a", 1, 1, 0x20],
    ["Old", 1, 1, 0x44],
  ]);
  const ladder = async (kind: number) => (await fetchLadder(again, kind)).map(({ name }) => name);
  assert.deepEqual([await ladder(LADDER_KIND.hardcore), await ladder(LADDER_KIND.expansion)], [["Old"], []]);

  const { folder } = service.options;
  const stored = readdirSync(folder)
    .map((file) => readFileSync(join(folder, file), "latin1"))
    .join();
  const hash = Buffer.from(passwordHash("changed"));
  const { secret } = JSON.parse(readFileSync(join(folder, "accounts.json"), "utf8"))[0];
  assert.ok(
    !stored.includes("changed") &&
      !stored.includes(hash.toString("hex")) &&
      !Buffer.from(secret, "base64").includes(hash),
  );
});

test("two users and the companion chat, whisper and part", async () => {
  async function chatter(account: string, character: string) {
    const { transport, reader } = await newPlayer(account, { name: character, hardcore: true });
    const lines: string[] = [];
    const users = new Map<string, Statstring>();
    const chat = createSkarChat({
      transport,
      reader,
      character,
      onLine: ({ text }) => lines.push(text),
      onEvent({ username, raw }) {
        if (parseStatstring(raw).valid) users.set(username, parseStatstring(raw));
        return false;
      },
      onNews: (body) => lines.push(...(createNews().apply(body) ?? []).map(({ text }) => text)),
      onGames: (body) => lines.push(...parseGameList(body).map(({ name }) => name)),
    });
    chat.enter();
    chat.join(undefined, JOIN_FLAGS.first);
    const sees = (line: string) => until(line, () => lines.some((each) => each.startsWith(line)));
    await sees(`<${COMPANION}> Well met, ${character}`);
    return { chat, lines, users, sees };
  }
  const [bo, cy] = [await chatter("bo", "Bodil"), await chatter("cy", "Cyra")];
  const { name, classId, level, hardcore, expansion } = cy.users.get("Bodil")!;
  assert.deepEqual([name, classId, level, hardcore, expansion], ["Bodil", 1, 1, true, true]);

  const exchanges = [
    ["hello", cy, "<Bodil> hello"],
    ["\u00ffc1red\nline", cy, "<Bodil> c1red line"],
    ["/me waves", cy, "*Bodil waves*"],
    ["/w cyra psst", cy, "Bodil whispers: psst"],
    ["/w *CYRA again", bo, "You whisper to Cyra: again"],
    // Accounts have no name in the chat, or a hero could be named after one to get its whispers.
    ["/w cy hi", bo, "That user is not logged on."],
    [`/w ${COMPANION} hi`, bo, `${COMPANION} whispers: `],
    ["/w nobody hi", bo, "That user is not logged on."],
    ["/constructor", bo, "That is not a valid command."],
  ] as const;
  for (const [typed, listener, line] of exchanges) {
    bo.chat.say(typed);
    await listener.sees(line);
  }
  assert.ok(!bo.lines.includes("<Bodil> hello"));
  bo.chat.news();
  bo.chat.games();
  await Promise.all([bo.sees(NEWS.text), bo.sees(COMPANION_GAME)]);

  bo.chat.join("Cellar", JOIN_FLAGS.forced);
  await cy.sees("Bodil has left the channel.");
  for (let i = 0; i < 25; i++) bo.chat.say("buy");
  await bo.sees("That was too fast");
  cy.chat.leave();
  cy.chat.say("/me waves");
  await cy.sees("You are in no channel.");
  await logOn("cy");
  await until("the older logon has ended", () => !cy.chat.open);
});

test("a game admits who fits it, with a ticket that serves one character once", async () => {
  const host = await newPlayer("host", { name: "Hosta" }, { name: "Late" });
  const guest = await newPlayer(
    "guest",
    { name: "Soft" },
    { name: "Second" },
    { name: "Hard", hardcore: true },
    { name: "Classic", expansion: false },
    { name: "Climber", ladder: true },
  );
  const ticket = await host.enter("Hosta", { gameName: "duo", maxPlayers: 2, description: "for two" });
  await assert.rejects(play("Soft", ticket), /turned away/);
  await assert.rejects(play("Hosta", { ...ticket, hash: ticket.hash ^ 1 }), /turned away/);
  const hosta = await play("Hosta", ticket);
  await assert.rejects(mcpDeleteCharacter(host.session, "Hosta"));
  await assert.rejects(mcpDeleteCharacter(guest.session, "Hosta"));

  let info: string[] = [];
  const { session } = guest;
  const list = createMcpGameList({
    send: (op, body) => mcpSend(session, op, body),
    nextId: () => mcpNextRequestId(session),
    onInfo: (lines) => (info = lines),
  });
  mcpListen(session, list.frame);
  list.request();
  await until("the game is listed", () => list.rows.some(({ name }) => name === "Duo"));
  list.select("Duo");
  await until("its details are shown", () => {
    list.tick();
    return info.includes("for two") && info.join().includes("Hosta");
  });

  for (const gameName of [" duo", "duo ", "the  duo", "duo\u00a0", "ÿc1duo", "DUO"]) {
    const mcpResult = gameName === "DUO" ? CREATE_REFUSAL.nameTaken : CREATE_REFUSAL.badName;
    await assert.rejects(host.enter("Late", { gameName }), { mcpResult }, `"${gameName}" looks like "duo"`);
  }
  // His own empty game can be made anew, unless something lies there.
  for (let i = 0; i < 2; i++) await host.enter("Late", { gameName: "gift" });
  const { game } = service.world().games.find("gift")!.server;
  const town = townOf(game, 0);
  openRegion(game, town);
  dropItem(game, makeItem(game, goldPile(5)), arrivalPoint(game, town, null));
  await assert.rejects(host.enter("Late", { gameName: "gift" }), { mcpResult: CREATE_REFUSAL.nameTaken });
  await host.enter("Late", { gameName: "locked", gamePassword: "key" });
  assert.equal(service.world().games.find("gift")?.server.game, game);
  const refusals: [string, Partial<GameOptions>, number][] = [
    ["Soft", { gameName: "nowhere" }, JOIN_REFUSAL.noGame],
    ["Soft", { gameName: "locked" }, JOIN_REFUSAL.wrongPassword],
    ["Soft", { gameName: "hard", join: false, difficulty: 1 }, JOIN_REFUSAL.nightmare],
    ["Hard", {}, JOIN_REFUSAL.noGame],
    ["Classic", {}, JOIN_REFUSAL.expansionGame],
    ["Climber", {}, JOIN_REFUSAL.ladder],
  ];
  for (const [name, options, mcpResult] of refusals) {
    await assert.rejects(guest.enter(name, { gameName: "duo", join: true, ...options }), { mcpResult }, name);
  }
  // The last place is his as soon as he has his ticket, whichever of his heroes he then plays.
  await guest.enter("Second", { gameName: "duo", join: true });
  const lastPlace = await guest.enter("Soft", { gameName: "DUO", join: true });
  await assert.rejects(host.enter("Late", { gameName: "duo", join: true }), { mcpResult: JOIN_REFUSAL.full });
  // From a second window, another of his heroes joins another game meanwhile.
  const elsewhere = await guest.enter("Second", { gameName: "locked", gamePassword: "key", join: true });
  await play("Soft", lastPlace);
  await play("Second", elsewhere);
  await assert.rejects(host.enter("Hosta", { gameName: "other" }), { mcpResult: JOIN_REFUSAL.playing });

  hosta.leave();
  await until("the host has left", () => !service.world().games.isPlaying("Hosta"));
  await assert.rejects(play("Hosta", ticket), /turned away/);
  host.transport.close();
  await until("the host is logged off", () => !service.world().logons.has("host"));
  await assert.rejects(host.realm());
});

test("who has lost his line gets into a game at once, although the service still holds the old one", async ({
  mock,
}) => {
  const { enter } = await newPlayer("roamer", { name: "Roamer" });
  const ticket = await enter("Roamer", { gameName: "road" });
  await joinRemoteGame({ service, ticket, name: "Roamer", charClass: 1, handlers: {}, isDead: true });
  const asked = mock.method(service.world().games, "releaseIfDead");
  mock.timers.enable({ apis: ["setTimeout"] });
  const back = enter("Roamer", { gameName: "road", join: true });
  while (asked.mock.callCount() === 0) await settled();
  mock.timers.tick(3000);
  await play("Roamer", await back);
});

test("who leaves a game while heroes can't be saved reads it in the lobby, until they are", async ({ mock }) => {
  mock.method(console, "error", () => {});
  const { enter, realm } = await newPlayer("unsaved", { name: "Unsaved" });
  const player = await play("Unsaved", await enter("Unsaved", { gameName: "full" }));
  const { characters, games } = service.world();
  await characters.isSaved();
  const blocked = join(service.options.folder, "characters.json.new");
  mkdirSync(blocked);
  player.send("leaveGame", {});
  await until("he has left", () => !games.isPlaying("Unsaved"));

  const session = await realm();
  mcpListen(session, () => false);
  const message = () =>
    new Promise((resolve) => mcpRequestMotd(session, (_key, text) => resolve(decodeUtf8(beforeNul(text)))));
  assert.equal(await message(), NOT_SAVED);
  rmSync(blocked, { recursive: true });
  assert.equal(await message(), MESSAGE_OF_THE_DAY);
});

/** Sends the parts, hangs up, and returns all that came back. */
async function exchange(leg: string, ...parts: Uint8Array[]): Promise<Buffer> {
  const socket = new WebSocket(service.address + leg, { origin: ORIGIN }).on("error", () => {});
  const received: Buffer[] = [];
  socket.on("message", (bytes: Buffer) => received.push(bytes));
  const closed = new Promise((resolve) => socket.on("close", resolve));
  await once(socket, "open");
  for (const part of parts) socket.send(part);
  socket.close();
  await closed;
  return Buffer.concat(received);
}

test("hostile frames stop nothing, enter nowhere and reach no other account's hero", async ({ mock }) => {
  const errors = mock.method(console, "error");
  await newPlayer("victim", { name: "Prize" });
  const { startup, transport } = await newPlayer("thief", { name: "Thief" });
  const before = service.world().characters.get("Prize");
  const select = Uint8Array.of(1);
  const start = [select, mcpPacket(MCP.STARTUP, startup)];
  const name = "Prize";

  const enterChat = skrnPacket(SID.ENTERCHAT, CHAT_REQUESTS.enterChat.compose({ character: name }));
  assert.equal((await exchange("skrn", select, enterChat, skrnPacket(SID.QUERYREALMS2))).length, 0);
  assert.equal((await exchange("mcp", select, mcpPacket(MCP.CHARLIST2))).length, 0);
  const forged = await exchange("mcp", select, mcpPacket(MCP.STARTUP, new Uint8Array(64)), mcpPacket(MCP.CHARLIST2));
  assert.deepEqual([...forged], [7, 0, MCP.STARTUP, 0x0c, 0, 0, 0]);
  const theft = await exchange(
    "mcp",
    ...start,
    mcpPacket(MCP.CHARDELETE, REALM_REQUESTS.deleteCharacter.compose({ name })),
    mcpPacket(MCP.CHARLOGON, REALM_REQUESTS.characterLogon.compose({ name })),
    mcpPacket(MCP.JOINGAME, REALM_REQUESTS.joinGame.compose({ name: COMPANION_GAME })),
  );
  assert.equal(theft.readUInt32LE(theft.length - 4), JOIN_REFUSAL.noGame);

  const random = createRandom(12);
  const junk = (most = 90) =>
    Uint8Array.from({ length: random.between(0, most) }, () => (random.chance(0.2) ? 0 : random.word()));
  const frames = (compose: typeof mcpPacket, ids: object) =>
    Array.from({ length: 6 }, () => compose(random.pick(Object.values(ids)), junk()));
  const cut = (parts: Uint8Array[]) => joinBytes(parts).subarray(0, random.between(0, 400));
  const logon = mcpPacket(MCP.CHARLOGON, REALM_REQUESTS.characterLogon.compose({ name: "Thief" }));
  for (let round = 0; round < 40; round++) {
    await Promise.all([
      exchange("skrn", select, ...frames(skrnPacket, SID)),
      exchange("skrn", select, cut(frames(skrnPacket, SID)), junk()),
      exchange("skrn", Uint8Array.of(2), junk()),
      exchange("mcp", ...start, logon, ...frames(mcpPacket, MCP)),
      exchange("mcp", ...start, cut(frames(mcpPacket, MCP)), junk()),
      exchange("q9gs", Uint8Array.of(0x68), junk()),
      exchange(random.pick(["skrn", "mcp", "q9gs"]), select, junk(100_000)),
    ]);
  }
  transport.send(enterChat);
  await until("who chats as another's hero is dropped", () => !transport.isOpen);

  assert.equal(errors.mock.callCount(), 0);
  for (const { server } of service.world().games.listed()) checkWorld(server.game);
  assert.equal(service.world().characters.get(name), before);
  assert.equal((await (await logOn("victim")).realm()).list.total, 1);
});

test("a ticket ends with its logon, and a new password ends all that the old one has opened", async () => {
  const earlier = await newPlayer("owner", { name: "Owned" }, { name: "Spare" });
  const intruder = await logOn("owner");
  await assert.rejects(earlier.realm(), /STARTUP was rejected/);
  // A redial of the chat is a new logon too, and must leave the open realm connection alone.
  await fetchLadder(earlier.session, LADDER_KIND.expansion);

  const session = await intruder.realm();
  await play("Owned", await intruder.enter("Owned", { gameName: COMPANION_GAME, join: true }));
  const unused = await intruder.enter("Spare", { gameName: COMPANION_GAME, join: true });
  await skrnChangePassword(await dial("skrn"), protocol, { account: "OWNER", password, newPassword: "changed" });

  assert.equal(service.world().games.isPlaying("Owned"), false);
  await assert.rejects(play("Spare", unused), /turned away/);
  await until("chat and realm are closed", () => !intruder.transport.isOpen && !session.transport.isOpen);
});

test("a password that has to wait is checked later, one at a time on each connection", async ({ mock }) => {
  await createAccount("patient");
  const turns = mock.method(service.world().guessDelay, "next", () => 20);
  await assert.rejects(logOn("patient", "wrong"), { logonResult: LOGON_RESULT.wrongPassword });
  await logOn("patient");
  const [account, proof] = ["patient", new Uint8Array(20)];
  const guess = skrnPacket(SID.LOGONRESPONSE2, CHAT_REQUESTS.logon.compose({ account, proof }));
  assert.equal((await exchange("skrn", Uint8Array.of(1), joinBytes([guess, guess, guess]))).length, 0);
  assert.equal(turns.mock.callCount(), 3);
});

test("a flood of requests ends its connection before it holds up the service", async () => {
  const hash = passwordHash(password);
  const flood = Array.from({ length: 1000 }, (_, i) =>
    skrnPacket(SID.CREATEACCOUNT, CHAT_REQUESTS.createAccount.compose({ account: `flood${i}`, hash })),
  );
  await exchange("skrn", Uint8Array.of(1), joinBytes(flood));
  const { accounts } = service.world();
  assert.deepEqual([accounts.nameOf("flood0"), accounts.nameOf("flood100")], ["flood0", null]);
});

test("a hero who can be neither saved nor removed doesn't stop the service", async ({ mock }) => {
  const errors = mock.method(console, "error", () => {});
  const player = await play("Broken", service.ticketFor("Broken", 1, "Faulty"));
  const { games } = service.world();
  const { server } = games.find("Faulty")!;
  for (const step of ["saveHero", "removeHero"] as const) {
    mock.method(server, step, () => assert.fail("a fault of the engine"));
  }
  player.leave();
  await until("he has left", () => !games.isPlaying("Broken"));
  await until("both faults are reported", () => errors.mock.callCount() === 2);
});
