/** The shell's game connection against the stand-in engine and the sample game, without a browser. */
import assert from "node:assert/strict";
import { once } from "node:events";
import type { AddressInfo } from "node:net";
import { type TestContext, test } from "node:test";
import { WebSocket, WebSocketServer } from "ws";
import { subtileOf } from "../engine/map/pathfinding.ts";
import { VOICE } from "../engine/rules/house-rules.ts";
import { holdState } from "../engine/server/combat/states.ts";
import { useObject } from "../engine/server/map-objects.ts";
import { openSpot, townOf } from "../engine/server/populate.ts";
import { travel, travelTo } from "../engine/server/travel.ts";
import { engineWithSampleGame } from "../engine/testing/engine.ts";
import { findUnit, monsterNamed, newPlayer, person } from "../engine/testing/player.ts";
import { CRYPT } from "../engine/testing/sample-ids.ts";
import { serveGame } from "../service/game/game-leg.ts";
import { startTestService } from "../service/testing/test-service.ts";
import { NPC_REQUEST } from "../site/engine/packets/client-packets.ts";
import { cutPackets } from "../site/engine/packets/packet-run.ts";
import { MOVE_KIND, measureServerPacket, NOBODY, SERVER_PACKETS } from "../site/engine/packets/server-packets.ts";
import { UNIT_FX_KIND } from "../site/engine/records/joined-units.ts";
import { SOUND_EVENT, type UnitSoundEvent } from "../site/engine/records/sounds.ts";
import { UNIT_TYPE } from "../site/engine/values.ts";
import { packets } from "../site/joined/packets.ts";
import { createRealmUnitFx } from "../site/joined/realm-unit-fx.ts";
import { TICK_MS } from "../site/lib/game-tick.ts";
import { chebyshev } from "../site/lib/numbers.ts";
import { joinBytes } from "../site/lib/record.ts";
import { canvasDocument, contextOf, pixelAt, testCanvas } from "../site/lib/testing/canvas.ts";
import { until } from "../site/lib/testing/until.ts";
import { bindEngineProtocol } from "../site/online/protocol/engine-protocol.ts";
import { EXIT_TICKS } from "../site/online/skar-game-life.ts";
import { loopbackTransport } from "../site/online/transport.ts";
import type { GameFrame } from "../site/shell/display/game-frame.ts";
import { lobby } from "../site/shell/front-end/lobby.ts";
import { cameraCentre } from "../site/shell/game/camera.ts";
import { sessionAdapter } from "../site/shell/game/session-adapter.ts";
import { gameHasFailed } from "../site/shell/game/session-lifecycle.ts";
import { drawPostedLine } from "../site/shell/hud/messages.ts";
import { realmInput } from "../site/shell/joined/action-sender.ts";
import { advanceRealmClientUnits, skipPause } from "../site/shell/joined/connection/client-frame.ts";
import { createAndJoinConfiguredGame, enterLocalRealm } from "../site/shell/joined/connection/join.ts";
import { createDeliveryPipeline } from "../site/shell/joined/connection/pipeline.ts";
import { engineDied, releaseLocalRealm, releaseRealmFlow } from "../site/shell/joined/connection/release.ts";
import { createClientViews } from "../site/shell/joined/joined-view.ts";
import { refreshRealmView } from "../site/shell/joined/refresh-view.ts";
import { syncRealmScene } from "../site/shell/joined/scene-sync.ts";
import { update } from "../site/shell/loop/update.ts";
import { realmNpc } from "../site/shell/npc/conversation.ts";
import { leaveGame } from "../site/shell/saves/leave-game.ts";
import { gameTick } from "../site/shell/state/current-game.ts";
import { createShell, readerOf, type Shell } from "../site/shell/state/shell.ts";
import { beginFlow, protocolOf, type RealmFlow, sendToGame } from "../site/shell/state/slices/connection-state.ts";
import { postMessage } from "../site/shell/state/slices/messages-state.ts";
import { fakePage, fetcherWithAll } from "../site/shell/testing/fake-shell.ts";
import { selectedPlayerSource } from "../site/shell/world/hero-source.ts";

const SECOND_TOWN = 40;
const FERRYMAN = 175;
const CAPTAIN = 150;
const HIRELING_RUNA = 1020;

const document = { ...canvasDocument, body: { classList: { contains: () => false } } };
Object.assign(globalThis, { document, WebSocket, window: globalThis });

/** A shell that draws nothing by itself, and counts the repeating timers and the engine memory that it holds. */
async function startShell(t: TestContext) {
  const { module } = await engineWithSampleGame();
  const canvas = testCanvas(800, 600);
  const page = fakePage({
    canvas,
    context: contextOf(canvas),
    status: {},
    document,
    now: () => performance.now(),
    engineModule: () => module,
  });
  const leaveLostGame = t.mock.fn(async () => void (await releaseLocalRealm(shell)));
  const shell: Shell = createShell(page as never, { redraw() {}, clientViews: () => views, leaveLostGame } as never);
  const views = createClientViews(shell);
  // There is no sound here.
  shell.audio.music.failed = { build: () => assert.fail(), retryAt: Number.POSITIVE_INFINITY, lacksFile: false };
  t.mock.method(console, "warn", () => {});
  t.after(() => releaseRealmFlow(shell));

  const [started, cleared] = [t.mock.method(globalThis, "setInterval"), t.mock.method(globalThis, "clearInterval")];
  const [allocated, freed] = [t.mock.method(module, "_malloc"), t.mock.method(module, "_free")];
  const held = () => ({
    timers: started.mock.calls.filter(({ result }) => !cleared.mock.calls.some((c) => c.arguments[0] === result))
      .length,
    blocks: allocated.mock.callCount() - freed.mock.callCount(),
  });
  return { shell, module, held, leaveLostGame };
}

function createLocalGame(shell: Shell, level = 1): void {
  shell.game.stage = "entered";
  shell.game.session = sessionAdapter(shell);
  assert.ok(shell.game.session?.create({ seed: 7, difficulty: 0, act0: 0, level }, 4));
}

const step = (shell: Shell) => update(shell, { forceTick: true });

test("a local game is joined, played and left again and again, and nothing stays behind", async (t) => {
  const { shell, held, leaveLostGame } = await startShell(t);
  const { joined, connection } = shell;
  const leftOver = [];
  for (let game = 1; game <= 3; game++) {
    createLocalGame(shell);
    await enterLocalRealm(shell);
    assert.deepEqual([shell.screen, connection.realmTransport.state], ["game", "session-open"]);
    const { x, y } = joined.realmPlayerView!;
    assert.equal(shell.game.session?.move(x + 3, y), 1);
    for (let i = 0; i < 40; i++) step(shell);
    assert.deepEqual([joined.realmPlayerView?.x, joined.realmAnimationFrame], [x + 3, 40]);
    assert.deepEqual([shell.game.entryBannerAt, connection.realmChromeError], [1, ""]);

    // Neither what this hero has opened or heard nor his last click may reach the next one.
    const { skillSelect, skillPanel } = shell.chrome;
    assert.deepEqual([skillSelect?.open, skillPanel?.tab], [null, 1]);
    Object.assign(skillSelect!, { open: "left" });
    Object.assign(skillPanel!, { tab: 3 });
    postMessage(shell, "Tova whispers: the gold is under the bridge");
    shell.input.commands.pointer(400, 300);
    const flow = connection.realmFlow!;
    assert.ok(flow.q9gsLife?.saveAndExit());
    await until("the game is left", () => leaveLostGame.mock.callCount() === game);
    assert.deepEqual(
      [
        connection.realmTransport.state,
        connection.realmFlow,
        flow.protocol,
        flow.local?.isOpen(),
        joined.realmPlayerView,
        [...shell.messages.messageLines, ...shell.input.commands.queue],
      ],
      ["idle", null, null, false, null, []],
    );
    leftOver.push(held());
  }
  assert.deepEqual(leftOver, Array(3).fill({ timers: 0, blocks: leftOver[0]?.blocks }));
});

test("a local game stands still while an upright phone shows only the request to turn it", async (t) => {
  const { shell } = await startShell(t);
  createLocalGame(shell);
  await enterLocalRealm(shell);
  const ticks = [true, false].map((isUpright) => {
    Object.assign(shell.page, { isUpright: () => isUpright });
    const before = shell.loop.engineTicks;
    step(shell);
    return shell.loop.engineTicks - before;
  });
  assert.deepEqual(ticks, [0, 1]);
});

test("while server and client see the hero on two sides of a border, the ambience keeps to the client's", async (t) => {
  const { shell, module } = await startShell(t);
  createLocalGame(shell);
  await enterLocalRealm(shell);
  shell.audio.ambient = { sync: async () => {}, stop() {} } as never;
  const told = new Set<number>();
  Object.assign(module, {
    _q9_session_snapshot_level: () => 2,
    _q9_ambient_level: (level: number) => void told.add(level),
  });
  for (let tick = 0; tick < 5; tick++) step(shell);
  assert.deepEqual([...told], [1]);
});

test("the roof of a house that the hero walks behind lifts at that step", async (t) => {
  const { shell } = await startShell(t);
  const { joined } = shell;
  createLocalGame(shell);
  await enterLocalRealm(shell);
  const behindHouse = { x: 4093, y: 4037 };
  shell.game.session?.move(behindHouse.x, behindHouse.y);
  const shown = new Set<number>();
  for (let i = 0; i < 400 && joined.realmPlayerView?.y !== behindHouse.y; i++) {
    step(shell);
    shown.add(joined.realmSceneRevision);
    assert.equal(joined.realmSceneRevision, protocolOf(shell)?.q9gsClientWorldState()?.mapRevision);
  }
  assert.ok(shown.size > 1, "the map has changed on the way");
});

/** A local game whose hero has just sailed to another act, which is loading. */
async function changeAct(t: TestContext, beforeSailing = (_: Shell) => {}) {
  const { shell } = await startShell(t);
  const { joined, connection } = shell;
  createLocalGame(shell, SECOND_TOWN);
  await enterLocalRealm(shell);
  const { guid } = joined.realmMonsterViews.find(({ classId }) => classId === FERRYMAN)!;
  sendToGame(shell, packets.runToUnit(UNIT_TYPE.monster, guid));
  for (let i = 0; i < 200; i++) step(shell);
  beforeSailing(shell);
  sendToGame(shell, packets.npcAction(NPC_REQUEST.travel, guid, 1));
  step(shell);
  return { shell, joined, connection };
}

test("an act change shows the loading screen, and the local server runs on under it", async (t) => {
  const { shell, joined, connection } = await changeAct(t);
  assert.deepEqual([shell.screen, joined.realmSceneActive, connection.joinLoading.shown], ["skar-lobby", false, true]);

  step(shell);
  lobby.draw(shell, 800, 600);
  assert.notDeepEqual(pixelAt(shell.page.canvas, 400, 300), [0, 0, 0, 255]);
  assert.deepEqual(pixelAt(shell.page.canvas, 271, 300), [0, 0, 0, 255]);

  for (let i = 0; i < 20; i++) step(shell);
  assert.deepEqual(
    [shell.screen, joined.realmWorldView?.act, joined.realmReloading, connection.joinLoading.shown],
    ["game", 0, false, false],
  );
});

test("what was still to be heard when the hero left an act isn't heard in the next one", async (t) => {
  const heard: number[] = [];
  const { shell } = await changeAct(t, (before) => {
    const fx = createRealmUnitFx(readerOf(before), (row) => heard.push(row));
    before.connection.unitFx.object = fx;
    const { tick } = protocolOf(before)!.q9gsClientTakeUnitFx();
    const spell = {
      version: 1,
      kind: UNIT_FX_KIND.sound,
      unitType: UNIT_TYPE.monster,
      unitGuid: 99,
      skill: 36,
    } as const;
    fx.step([{ ...spell, tick, row: 5, delay: 3 }], tick);
  });
  for (let i = 0; i < 30; i++) step(shell);
  assert.deepEqual([shell.screen, heard], ["game", []]);
});

test("an act is shown once its first frame has been drawn ahead, and until then its local game stands still", async (t) => {
  const isLeft = async (shell: Shell) => void (await releaseLocalRealm(shell));
  const oneMoreRoomComes = async (shell: Shell) => {
    const unread = ["data\\global\\tiles\\ACT1\\TOWN\\town.dt1"];
    Object.assign(shell.terrain.renderer!, { unread: () => unread.splice(0) });
    shell.joined.realmSceneRevision--;
    syncRealmScene(shell);
    await until("its tiles are read", () => unread.length === 0);
  };
  for (const [meanwhile, shown] of [
    [() => {}, "game"],
    [oneMoreRoomComes, "game"],
    [isLeft, "title"],
  ] as const) {
    const { shell, connection } = await changeAct(t);
    let finish: (() => void) | undefined;
    const rehearseFrame = () => new Promise<void>((resolve) => (finish = resolve));
    Object.assign(shell.page, { automated: false });
    shell.files.fetcher.object = fetcherWithAll();
    Object.assign(shell.links, { rehearseFrame });
    for (let i = 0; i < 20; i++) step(shell);
    await until("the frame is being drawn", () => finish !== undefined);
    const ticks = shell.loop.engineTicks;
    step(shell);
    assert.deepEqual(
      [shell.screen, connection.joinLoading.shown, shell.loop.engineTicks - ticks],
      ["skar-lobby", true, 0],
    );
    await meanwhile(shell);
    finish?.();
    await until("the loading screen is left", () => !connection.joinLoading.shown);
    await new Promise(setImmediate);
    assert.equal(shell.screen, shown);
  }
});

test("a page that is hidden while an act loads finds its local game as it was", async (t) => {
  const { shell, connection } = await changeAct(t);
  const life = connection.realmFlow!.q9gsLife!;
  const shownAgain = performance.now() + 10 * 60_000;
  t.mock.method(performance, "now", () => shownAgain);
  life.checkTimers();
  for (let i = 0; i < 20; i++) step(shell);
  assert.deepEqual([life.exiting, shell.screen], [false, "game"]);
});

test("a local game waits for the ground of its next act, and is left with Escape if that doesn't come in time", async (t) => {
  const { shell, connection } = await changeAct(t);
  const saveAndExitGame = t.mock.fn(async () => true);
  Object.assign(shell.links, { saveAndExitGame });
  const pressEscape = () => lobby.key?.(shell, { code: "Escape", repeat: false } as never);
  Object.assign(shell.page.engineModule()!, { _q9_drlg_client_tile_count: () => 0 });
  for (let i = 0; i < 130; i++) {
    step(shell);
    lobby.update?.(shell);
  }
  assert.deepEqual([shell.screen, connection.joinLoading.shown, pressEscape()], ["skar-lobby", true, false]);

  const later = performance.now() + 200_000;
  t.mock.method(performance, "now", () => later);
  lobby.draw(shell, 800, 600);
  assert.deepEqual([pressEscape(), saveAndExitGame.mock.callCount()], [true, 1]);
});

test("behind the game menu, a hero's new place is read with the packet that brings it", async (t) => {
  const { shell } = await startShell(t);
  createLocalGame(shell);
  await enterLocalRealm(shell);
  const feed = createDeliveryPipeline(shell, protocolOf(shell)!, true);
  Object.assign(shell.menus.gameMenu, { object: { open: true, close() {} } });
  const { guid, x, y } = shell.joined.realmPlayerView!;
  for (const steps of [1, 2]) {
    feed(SERVER_PACKETS.reassignUnit.compose({ type: UNIT_TYPE.player, guid, x: x + steps, y, value: 1 }));
    assert.equal(shell.joined.realmPlayerView?.x, x + steps);
  }
});

test("a local game that breaks while an act loads says so at once, and can be left", async (t) => {
  const { shell, connection } = await changeAct(t);
  t.mock.method(shell.game.session!, "tick", () => {
    throw new Error("trap");
  });
  step(shell);
  assert.deepEqual([gameHasFailed(shell), connection.joinLoading.shown], [true, false]);
  leaveGame(shell);
  assert.deepEqual([gameHasFailed(shell), connection.realmFlow], [false, null]);
});

test("a local game that breaks before its world has come isn't waited for", async (t) => {
  const { shell } = await startShell(t);
  createLocalGame(shell);
  const session = shell.game.session!;
  const tick = session.tick.bind(session);
  t.mock.method(session, "tick", (ticks: number) => {
    if (shell.connection.realmTransport.state === "session-open") throw new Error("trap");
    return tick(ticks);
  });
  // As if the ground were still on its way.
  shell.joined.unseen.set("new ground", Number.POSITIVE_INFINITY);
  await assert.rejects(enterLocalRealm(shell), /trap/);
});

test("a local join that fails, or is released half way, leaves nothing behind", async (t) => {
  const { shell, held } = await startShell(t);
  await assert.rejects(enterLocalRealm(shell), /no local game to connect to/);
  assert.deepEqual([shell.connection.realmTransport.state, held()], ["failed", { timers: 0, blocks: 0 }]);
  leaveGame(shell);
  assert.deepEqual([shell.connection.realmTransport.state, shell.connection.realmFlow], ["idle", null]);

  createLocalGame(shell);
  const before = held();
  const joining = enterLocalRealm(shell);
  await Promise.all([releaseLocalRealm(shell), assert.rejects(joining, { name: "AbortError" })]);
  assert.deepEqual([shell.connection.realmTransport.state, held()], ["idle", before]);
});

test("a game can be joined with an engine that has neither a difficulty nor a client to empty", async (t) => {
  const { shell, module } = await startShell(t);
  const lacking = module as unknown as Record<string, unknown>;
  for (const name of ["set_difficulty", "player_reset"]) delete lacking[`_q9_realm_client_${name}`];
  createLocalGame(shell);
  await enterLocalRealm(shell);
  assert.equal(shell.connection.realmTransport.state, "session-open");
});

test("a join without a connection to the realm fails, and the connection's state says so", async (t) => {
  const { shell } = await startShell(t);
  const joining = createAndJoinConfiguredGame(shell, () => Promise.reject());
  await assert.rejects(joining, /log in before/);
  assert.equal(shell.connection.realmTransport.state, "failed");
});

/**
 * Joins a game on a WebSocket server that drops its first connection before the greeting. It sends `early` right before
 * the packet that selects the hero.
 */
async function joinRemoteGame(t: TestContext, early: readonly Uint8Array[] = []) {
  const service = await startTestService();
  const server = new WebSocketServer({ host: "127.0.0.1", port: 0 });
  await once(server, "listening");
  const sockets: WebSocket[] = [];
  server.on("connection", (socket) => {
    if (sockets.push(socket) === 1) return socket.terminate();
    const send = socket.send.bind(socket);
    t.mock.method(socket, "send", (bytes: Uint8Array) => {
      const { packets, end } = cutPackets(bytes, measureServerPacket);
      const selection = packets.find((packet) => packet.bytes[0] === SERVER_PACKETS.selectHero.opcode)?.at ?? end;
      send(selection < end ? joinBytes([bytes.subarray(0, selection), ...early, bytes.subarray(selection)]) : bytes);
    });
    serveGame(service.world(), socket);
  });
  t.after(() => {
    service.stop();
    server.close();
  });

  const started = await startShell(t);
  const { shell, module } = started;
  const ws = `ws://127.0.0.1:${(server.address() as AddressInfo).port}/skrn`;
  const flow: RealmFlow = beginFlow(shell, {
    server: { region: "test", host: "test", ws },
    protocol: bindEngineProtocol(module),
    skrn: null,
    mcp: loopbackTransport(() => undefined),
  });
  const refusal = Object.assign(new Error("the game exists"), { mcpStage: "create" });
  await assert.rejects(createAndJoinConfiguredGame(shell, () => Promise.reject(refusal)));
  assert.equal(shell.connection.realmTransport.state, "lobby");

  await createAndJoinConfiguredGame(shell, () => ({
    character: { name: "Tova", charClass: 1, flags: 0x20 },
    game: { difficulty: 0 },
    ticket: service.ticketFor("Tova", 1),
  }));
  await until("the scene is up", () => shell.joined.realmSceneActive);
  const gameServer = service.world().games.find("Test")!.server;
  return { ...started, socket: sockets[1]!, life: flow.q9gsLife!, gameServer };
}

test("a remote game is joined on the second try, runs at 25 frames a second and ends on a refusal", async (t) => {
  const { shell, socket, life } = await joinRemoteGame(t);
  const frames = Array.from({ length: 120 }, () => advanceRealmClientUnits(shell, false));
  assert.equal(frames.filter(Boolean).length, 50);

  socket.send(SERVER_PACKETS.refuse.compose({ code: 0x10 }));
  await until("the countdown runs", () => life.exiting);
  assert.deepEqual([life.reason, shell.messages.messageLines.length > 0], [19, true]);
});

test("a hero has his keys and his weapons also from a server that sends them before it selects him", async (t) => {
  const { hotkey, swapWeapons } = SERVER_PACKETS;
  const key = hotkey.compose({ slot: 2, binding: 36, owner: NOBODY });
  const { shell } = await joinRemoteGame(t, [key, swapWeapons.compose({})]);
  const protocol = protocolOf(shell)!;
  assert.deepEqual([protocol.q9gsHotkeys()[2]?.skill, protocol.q9gsWeaponSet()], [36, 1]);
});

test("whoever waits to speak to somebody doesn't walk back to him after a journey", async (t) => {
  const { shell, gameServer } = await joinRemoteGame(t);
  const { game } = gameServer;
  const { joined } = shell;
  const [hero] = game.heroes;
  const smith = person(gameServer, "smith");
  const arrives = async (journey: () => void) => {
    const { reassignments } = joined.realmPlayerView!;
    journey();
    await until("the page hears of it", () => {
      update(shell);
      return joined.realmPlayerView!.reassignments > reassignments;
    });
  };
  const standsAside = (far: number) => travel(game, hero!, townOf(game, 0), openSpot(game, smith.at, far));
  for (const journey of [() => travelTo(game, hero!, CRYPT), () => standsAside(20)]) {
    await arrives(() => standsAside(6));
    const drawn = joined.realmMonsterViews.map((monster) => ({ ...monster, kind: "npc" }));
    joined.realmSceneEvidence = { monsters: drawn, players: [] } as never;
    realmInput(shell).interactNearest();
    assert.ok(realmInput(shell).pending);
    await arrives(journey);
    const { x, y } = joined.realmPlayerView!;
    for (let i = 0; i < 60; i++) update(shell);
    assert.deepEqual([joined.realmPlayerView!.x, joined.realmPlayerView!.y, realmInput(shell).pending], [x, y, null]);
  }
});

test("a button that went down before a journey leads the hero nowhere behind it", async (t) => {
  const { shell, gameServer } = await joinRemoteGame(t);
  const { game } = gameServer;
  const [hero] = game.heroes;
  const place = () => subtileOf(hero!.at);
  shell.input.worldPointerHeld = true;
  shell.input.pointer = { x: 500, y: 200 };
  const { x, y } = place();
  await until("it leads him", () => {
    update(shell);
    return chebyshev(place(), { x, y }) > 2;
  });
  travelTo(game, hero!, CRYPT);
  const arrival = place();
  await until("the page hears of it", () => {
    update(shell);
    return shell.joined.realmPlayerView!.reassignments > 0;
  });
  for (let i = 0; i < 60; i++) update(shell);
  assert.deepEqual([subtileOf(shell.joined.realmPlayerView!), place()], [arrival, arrival]);
});

test("a waypoint's menu stays behind with it when the hero takes a portal beside it", async (t) => {
  const { shell, gameServer } = await joinRemoteGame(t);
  const { game } = gameServer;
  const [hero] = game.heroes;
  const fire = findUnit(gameServer, "object", ({ row }) => row.operate === "waypoint");
  const isUp = () => shell.panels.open.has("waypoint");
  const untilDrawn = (what: string, holds: () => boolean) =>
    until(what, () => {
      update(shell);
      refreshRealmView(shell);
      return holds();
    });
  const arrives = async (journey: () => void) => {
    const { reassignments } = shell.joined.realmPlayerView!;
    journey();
    await untilDrawn("the page hears of it", () => shell.joined.realmPlayerView!.reassignments > reassignments);
  };
  for (const isDrawnBefore of [true, false]) {
    await arrives(() => travel(game, hero!, townOf(game, 0), openSpot(game, fire.at, 1)));
    shell.connection.opened.clear();
    useObject(game, hero!, fire);
    if (isDrawnBefore) await untilDrawn("the menu is up", isUp);
    await arrives(() => travelTo(game, hero!, CRYPT));
    assert.equal(isUp(), false, `${isDrawnBefore}`);
  }
});

test("a state glows on a friend as on the hero, for as long as it holds", async (t) => {
  const { shell, gameServer } = await joinRemoteGame(t);
  const { game } = gameServer;
  const friend = newPlayer(gameServer, "Orm").hero;
  const glowing = () => {
    update(shell);
    refreshRealmView(shell);
    const onFriend = shell.game.snapshot?.entities.find(({ id }) => id === friend.guid)?.stateOverlays ?? [];
    return [onFriend, shell.frame.heroFx]
      .map((effects) => effects.some((effect) => "file" in effect && effect.file === "castglow"))
      .join();
  };
  for (const hero of game.heroes) holdState(game, hero, "warmed", 1e9);
  await until("both glow", () => glowing() === "true,true");
  friend.states.set("warmed", 0);
  await until("only the hero glows", () => glowing() === "false,true");
});

test("a remote game goes on in the present after a pause, without the sounds that it has missed", async (t) => {
  const { shell, gameServer } = await joinRemoteGame(t);
  const heard: number[] = [];
  const play = async ({ unitId }: UnitSoundEvent) => heard.push(unitId);
  const playRow = async (row: number) => heard.push(row);
  shell.audio.unitSounds.object = { play, playRow, updateSpatialGain() {}, async close() {} } as never;
  const feed = createDeliveryPipeline(shell, protocolOf(shell)!, true);
  const hero = { type: UNIT_TYPE.player, guid: shell.joined.realmPlayerView!.guid };
  const hammer = { ...monsterNamed(person(gameServer, "smith")), kind: 1, row: 5, delay: 9 };
  const start = Math.ceil(shell.page.now());
  const clock = t.mock.method(shell.page, "now");
  const ticks = [0, 60_000, 60_100, 60_600, 3_660_600].map((ms) => {
    clock.mock.mockImplementation(() => start + ms);
    for (const event of [SOUND_EVENT.levelUp, VOICE.hurt]) feed(SERVER_PACKETS.unitSound.compose({ ...hero, event }));
    feed(SERVER_PACKETS.unitEffect.compose(hammer));
    for (let i = 0; i < 3; i++) {
      skipPause(shell);
      advanceRealmClientUnits(shell, false);
    }
    return [gameTick(shell), heard.length];
  });
  assert.deepEqual(ticks, [
    [1, 2],
    [1502, 2],
    // What was on its way during the pause arrives a little later.
    [1503, 2],
    [1505, 4],
    // After an hour the units have long come to rest.
    [4006, 4],
  ]);
});

test("whoever sets off during a pause is as far afterwards as he has had the time for", async (t) => {
  const { shell } = await joinRemoteGame(t);
  const protocol = protocolOf(shell)!;
  const { guid, x, y } = protocol.q9gsClientPlayerState()!;
  update(shell);
  const { now } = shell.page;
  Object.assign(shell.page, { now: () => now() + 60_000 });
  const path = { type: UNIT_TYPE.player, guid, kind: MOVE_KIND.walk, fromX: x, fromY: y, toX: x + 10, toY: y };
  createDeliveryPipeline(shell, protocol, true)(SERVER_PACKETS.moveUnit.compose(path));
  update(shell);
  const walked = protocol.q9gsClientPlayerState()!.x - x;
  assert.ok(walked < 5, String(walked));
});

test("a hero who is sent off right after a pause walks, and isn't there at once", async (t) => {
  const { shell } = await joinRemoteGame(t);
  const place = () => protocolOf(shell)!.q9gsClientPlayerState()!;
  const start = place();
  const distance = () => Math.hypot(place().x - start.x, place().y - start.y);
  update(shell);
  const { now } = shell.page;
  Object.assign(shell.page, { now: () => now() + 60_000 });
  shell.input.commands.pointer(560, 420);
  for (let i = 0; i < 6; i++) update(shell);
  const first = distance();
  for (let i = 0; i < 60; i++) update(shell);
  assert.ok(first < 2 && distance() > 3, `${first}, then ${distance()}`);
});

test("a game whose connection is lost stands still on its last picture, and says why until it is left", async (t) => {
  const { shell, socket, life } = await joinRemoteGame(t);
  for (let frame = 0; frame < 50; frame++) advanceRealmClientUnits(shell, true);
  const picture = () => [selectedPlayerSource(shell), cameraCentre(shell), gameTick(shell)];
  const last = picture();
  const says = () => {
    // As when the newest line has been up for its ten seconds.
    shell.messages.postedAt = Number.NEGATIVE_INFINITY;
    shell.chrome.messageLogRenderer = { drawPosted: (...args: unknown[]) => args[3] } as never;
    drawPostedLine(shell, { snapshot: { act: 1 } } as GameFrame);
    return shell.frame.postedEvidence;
  };
  assert.equal(says(), null);
  const flow = shell.connection.realmFlow!;
  flow.q9gsKeepAlive = { ...flow.q9gsKeepAlive!, isSilent: true };
  assert.equal(says(), "Waiting for the game to answer.");
  socket.terminate();
  await until("the loss is noticed", () => shell.connection.realmTransport.state === "server-disconnected");
  step(shell);
  assert.deepEqual(picture(), last);

  assert.equal(says(), shell.messages.messageLines.at(-1));

  // The timers that a busy machine has skipped count too.
  const { now } = shell.page;
  Object.assign(shell.page, { now: () => now() + 1800 });
  const { remaining } = life;
  await until("the countdown runs", () => life.remaining < remaining);
  assert.ok(remaining - life.remaining >= 1800 / TICK_MS, `${remaining}, then ${life.remaining}`);
});

test("a game that was lost while the computer slept is left after the countdown, and not at once", async (t) => {
  const { shell, life } = await joinRemoteGame(t);
  const { now } = shell.page;
  const setClock = (hours: number) => Object.assign(shell.page, { now: () => now() + hours * 3_600_000 });
  setClock(1);
  life.connectionLost();
  await until("the countdown runs", () => life.remaining < EXIT_TICKS);
  // Some computers drop the line before they sleep.
  const { remaining } = life;
  setClock(2);
  await until("the countdown goes on", () => life.remaining < remaining);
  assert.ok(life.remaining > EXIT_TICKS / 2, String(life.remaining));
});

test("a connection that is lost during an act change ends the game at once", async (t) => {
  const { shell, socket, life, held } = await joinRemoteGame(t);
  socket.send(SERVER_PACKETS.unloadComplete.compose({}));
  await until("the act is unloaded", () => life.phase === "loading");
  socket.terminate();
  await until("the loss is noticed", () => shell.connection.realmTransport.state === "server-disconnected");
  assert.equal(life.reason, 7);

  const { remaining } = life;
  await until("the countdown runs", () => life.remaining < remaining || life.remaining === 0);
  assert.deepEqual([life.remaining, shell.connection.joinLoading.shown, held().timers], [0, false, 0]);
});

test("the offer to raise a hireling becomes a row of the captain's menu, with the name and the price", async (t) => {
  const { shell } = await startShell(t);
  createLocalGame(shell);
  await enterLocalRealm(shell);
  const guid = 9;
  shell.joined.realmSceneEvidence = { monsters: [{ guid, classId: CAPTAIN }] } as never;
  function menuRows() {
    realmNpc(shell).handle(SERVER_PACKETS.speech.compose({ type: UNIT_TYPE.monster, guid, count: 0, lines: [] }));
    return realmNpc(shell)
      .view()
      ?.entries?.map(({ action, label }) => label ?? action);
  }
  assert.deepEqual(menuRows(), ["talk", "cancel"]);
  shell.connection.realmFlow?.protocol?.q9gsClientPlayerFeed(
    SERVER_PACKETS.resurrectOffer.compose({ name: HIRELING_RUNA, price: 345 }),
  );
  assert.deepEqual(menuRows(), ["talk", "Revive Runa: 345", "cancel"]);
});

test("an engine that aborts closes the connection and reloads the page, once", async (t) => {
  const { shell } = await startShell(t);
  createLocalGame(shell);
  await enterLocalRealm(shell);
  const { local, protocol } = shell.connection.realmFlow!;
  const reload = t.mock.fn();
  Object.assign(globalThis, { location: { reload } });
  t.mock.method(console, "error", () => {});
  const abort = new WebAssembly.RuntimeError("unreachable");
  t.mock.method(protocol!, "q9gsClientPlayerReset", () => {
    throw abort;
  });
  const free = t.mock.method(protocol!, "free");
  t.mock.timers.enable({ apis: ["setTimeout"] });
  engineDied(shell, abort);
  assert.equal(local?.isOpen(), false);
  await releaseLocalRealm(shell);
  t.mock.timers.tick(10_000);
  assert.deepEqual([reload.mock.callCount(), free.mock.callCount()], [1, 0]);
});
