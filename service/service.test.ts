/** Two heroes meet in one game over real WebSockets. */
import assert from "node:assert/strict";
import { once } from "node:events";
import { createServer } from "node:http";
import { createServer as createTlsServer } from "node:https";
import { type AddressInfo, connect } from "node:net";
import { after, test } from "node:test";
import { promisify } from "node:util";
import { WebSocket } from "ws";
import { clickPlayer } from "../engine/client/actions.ts";
import { heldBy } from "../engine/client/gear-and-stats.ts";
import { PARTY_STATE } from "../engine/server/social/parties.ts";
import { fillPack } from "../engine/testing/player.ts";
import { CLIENT_PACKETS, PARTY_ACTION, WINDOW_BUTTON } from "../site/engine/packets/client-packets.ts";
import { CHAT_KIND, WINDOW_CODE } from "../site/engine/packets/server-packets.ts";
import { ITEM_PAGE } from "../site/engine/values.ts";
import { TICK_MS } from "../site/lib/game-tick.ts";
import { joinBytes } from "../site/lib/record.ts";
import { until } from "../site/lib/testing/until.ts";
import { COMPANION, COMPANION_GAME } from "./names.ts";
import { joinRemoteGame, type RemotePlayer } from "./testing/remote-player.ts";
import { attachTestService, ORIGIN as origin, startTestService } from "./testing/test-service.ts";

const service = await startTestService();
after(service.stop);

test("only the page may open a connection, and only to what there is", async () => {
  const cases = [
    { path: "q9gs", from: "http://elsewhere.example", status: 403 },
    { path: "q9gs", from: undefined, status: 403 },
    { path: "constructor", from: origin, status: 404 },
  ];
  for (const { path, from, status } of cases) {
    const socket = new WebSocket(service.address + path, from === undefined ? {} : { origin: from });
    const [error] = await once(socket, "error");
    assert.match(String(error), new RegExp(`${status}`), `${path} from ${from}`);
  }
  const socket = new WebSocket(`${service.address}q9gs`, { origin });
  const [greeting] = await once(socket, "message");
  assert.deepEqual([...greeting], [0xaf, 0]);
  socket.send(Uint8Array.of(0xfe, 1, 2, 3));
  await once(socket, "close");
});

test("who floods the game server before he has logged on is disconnected", async () => {
  const socket = new WebSocket(`${service.address}q9gs`, { origin });
  await once(socket, "open");
  const ping = CLIENT_PACKETS.ping.compose({ tick: 0, roundTrip: 0, moduleWord: 0 });
  socket.send(joinBytes(new Array(1000).fill(ping)));
  await once(socket, "close");
});

test("a refused connection is closed, although its client keeps it open", async (t) => {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  const { stop } = await attachTestService(server);
  t.after(stop);
  const client = connect({ port: (server.address() as AddressInfo).port, host: "127.0.0.1", allowHalfOpen: true });
  t.after(() => client.destroy());
  client.write("GET /q9gs HTTP/1.1\r\nhost: x\r\nconnection: upgrade\r\nupgrade: websocket\r\n\r\n");
  const [reply] = await once(client, "data");
  assert.match(String(reply), /^HTTP\/1.1 403 /);
  const connections = promisify(server.getConnections.bind(server));
  await until("the server holds no connection", async () => (await connections()) === 0);
});

test("the server's own page is accepted under any name, but only over TLS", async (t) => {
  // A shared key in place of a certificate, which Node can't make.
  const psk = Buffer.from("shared key");
  const tls = { ciphers: "PSK", maxVersion: "TLSv1.2" } as const;
  const server = createTlsServer({ ...tls, pskCallback: () => psk }).listen(0, "127.0.0.1");
  await once(server, "listening");
  const { address, stop } = await attachTestService(server);
  t.after(stop);

  const secure = address.replace("ws:", "wss:");
  const client = { ...tls, pskCallback: () => ({ psk, identity: "test" }), rejectUnauthorized: false };
  const cases = [
    { to: secure, from: "https://forge.example", expected: /open/ },
    { to: secure, from: "https://elsewhere.example", expected: /403/ },
    { to: service.address, from: "http://forge.example", expected: /403/ },
    { to: service.address, from: "https://forge.example", expected: /403/ },
  ];
  for (const { to, from, expected } of cases) {
    const socket = new WebSocket(`${to}q9gs`, { ...client, origin: from, headers: { host: "forge.example" } });
    assert.match(await once(socket, "open").then(() => "open", String), expected, `${to} from ${from}`);
  }
});

test("a dead connection is closed, and an idle one is not", async ({ mock }) => {
  mock.timers.enable({ apis: ["setInterval"] });
  const { address, stop } = await startTestService();
  const open = async (autoPong: boolean) => {
    const socket = new WebSocket(`${address}q9gs`, { origin, autoPong });
    await once(socket, "open");
    return socket;
  };
  const [quiet, dead] = [await open(true), await open(false)];
  const hungUp = once(dead, "close");
  for (let round = 0; round < 3; round++) {
    const pinged = once(quiet, "ping");
    mock.timers.tick(10_000);
    await pinged;
    // Once this ping is answered, the service's own ping has been answered too.
    quiet.ping();
    await once(quiet, "pong");
  }
  await hungUp;
  assert.equal(quiet.readyState, WebSocket.OPEN);
  stop();
});

test("the games keep their pace although every timer is late, and don't hurry after a standstill", async (t) => {
  let now = 0;
  t.mock.method(performance, "now", () => now);
  t.mock.timers.enable({ apis: ["setInterval"] });
  const { world, stop } = await startTestService();
  t.after(stop);
  const ticks = t.mock.method(world().games, "tick").mock;
  const pass = (ms: number) => {
    now += ms;
    t.mock.timers.tick(TICK_MS);
  };
  for (let round = 0; round < 100; round++) pass(TICK_MS + 1);
  assert.equal(ticks.callCount(), Math.floor(now / TICK_MS));
  pass(60_000);
  assert.ok(ticks.callCount() < now / TICK_MS / 10);
});

test("who never logs on is disconnected, and a player is not", async ({ mock }) => {
  mock.timers.enable({ apis: ["setTimeout"] });
  const service = await startTestService();
  const player = { service, ticket: service.ticketFor("Tova", 4), name: "Tova", charClass: 4, handlers: {} };
  await joinRemoteGame(player);
  const stranger = new WebSocket(`${service.address}skrn`, { origin });
  await once(stranger, "open");
  const hungUp = once(stranger, "close");
  mock.timers.tick(5 * 60_000);
  await hungUp;
  assert.ok(service.world().games.isPlaying("Tova"));
  service.stop();
});

test("a hero joins, allies and trades with the companion, and is the same after a restart", async () => {
  const partyStates: number[] = [];
  const windows: number[] = [];
  const lines: string[] = [];
  const join = () =>
    joinRemoteGame({
      service,
      ticket: service.ticketFor("Tova", 4, COMPANION_GAME),
      name: "Tova",
      charClass: 4,
      handlers: {
        partyState: ({ state }) => void partyStates.push(state),
        window: ({ code }) => void windows.push(code),
        chat: ({ kind, name, text }) => void lines.push(`${kind} ${name}: ${text}`),
      },
    });
  const player = await join();
  await assert.rejects(join(), /turned away/, "nobody plays in two places");

  const { client } = player.joined;
  const friend = () => [...client.players.values()].find(({ name }) => name === COMPANION);
  await until("he sees his companion", friend);
  await until("he is greeted", () => lines.some((line) => line.startsWith(`${CHAT_KIND.said} ${COMPANION}`)));
  player.send("chat", { kind: CHAT_KIND.whisper, language: 0, text: "hello", name: COMPANION });
  await until("he is answered", () => lines.includes(`${CHAT_KIND.whisper} ${COMPANION}: I hear you.`));

  await until("he is greeted overhead", () => lines.some((line) => line.startsWith(`${CHAT_KIND.overhead} `)));
  player.send("party", { action: PARTY_ACTION.invite, guid: friend()?.guid ?? 0 });
  await until("they are a party", () => partyStates.includes(PARTY_STATE.inMyParty));

  const { server } = service.world().games.find(COMPANION_GAME) ?? assert.fail();
  const companion = [...server.game.heroes].find(({ name }) => name === COMPANION) ?? assert.fail();
  // Earlier visitors have given him all that he can carry.
  fillPack(server, { hero: companion });
  await meet(player, friend()?.guid ?? 0, windows);
  const gift = heldBy(client, client.hero?.guid ?? 0).find(({ bits }) => bits.code === "tps");
  assert.ok(gift);
  player.send("fromGrid", { item: gift.guid });
  player.send("toGrid", { item: gift.guid, x: 0, y: 0, page: ITEM_PAGE.ownOffer });
  await until("it lies on the table", () => client.items.get(gift.guid)?.bits.page === ITEM_PAGE.ownOffer);
  player.send("button", { button: WINDOW_BUTTON.acceptOffer, amountHigh: 0, amountLow: 0 });
  await until("the trade is done", () => windows.includes(WINDOW_CODE.tradeDone));
  assert.equal(client.items.has(gift.guid), false);

  const before = heldBy(client, client.hero?.guid ?? 0).length;
  player.send("leaveGame", {});
  await until("he has left", () => !service.world().games.isPlaying("Tova"));
  service.restart();
  const back = await join();
  const held = () => heldBy(back.joined.client, back.joined.client.hero?.guid ?? 0);
  await until("he has his items", () => held().length === before);
  back.leave();
});

/** Walks up to another player and asks for a trade, as the page does. */
async function meet(player: RemotePlayer, guid: number, windows: readonly number[]): Promise<void> {
  const { client } = player.joined;
  await until("the trade is open", () => {
    if (windows.includes(WINDOW_CODE.tradeChanged)) return true;
    if (client.hero?.walk || windows.includes(WINDOW_CODE.tradeRequested)) return false;
    clickPlayer(client, guid, true);
    return false;
  });
}
