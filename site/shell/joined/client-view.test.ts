import assert from "node:assert/strict";
import { test } from "node:test";
import type { EngineExports } from "../../engine/exports/exports.ts";
import { normalizeSnapshot } from "../../engine/parsers/session-snapshot.ts";
import { fakeEngine } from "../../engine/testing/fake-engine.ts";
import { nextTask } from "../../lib/next-task.ts";
import { canvasDocument } from "../../lib/testing/canvas.ts";
import { until } from "../../lib/testing/until.ts";
import { snapOr } from "../display/snap-or.ts";
import { levelAhead } from "../files/area-prefetch.ts";
import { touchProbes } from "../probes/touch-probes.ts";
import { saveAndExitGame } from "../saves/leave-game.ts";
import { clientView } from "../state/client-view.ts";
import { SCREEN } from "../state/screens.ts";
import { createShell } from "../state/shell.ts";
import { newHero } from "../state/slices/game-state.ts";
import { fakePage, fetcherWithAll } from "../testing/fake-shell.ts";
import { ensureTerrain } from "../world/terrain.ts";
import { releaseLocalRealm } from "./connection/release.ts";
import { createClientViews } from "./joined-view.ts";
import { readRealmPlayerView } from "./players.ts";
import { syncRealmScene } from "./scene-sync.ts";

/** A shell with an open connection to a local game whose scene is not up yet. */
function connected(exports: Partial<EngineExports> = {}) {
  const fake = fakeEngine(exports);
  const log: string[] = [];
  const page = fakePage({ entry: { search: "?play=1" }, engineModule: () => fake.module });
  const links = {
    ...{ redraw() {}, clientViews: () => views },
    saveAndExitGame: () => saveAndExitGame(shell),
    async leaveLostGame(reason: string) {
      await releaseLocalRealm(shell);
      log.push(reason);
    },
  };
  const shell = createShell(page as never, links as never);
  const views = createClientViews(shell);
  const world = { hasLoadAct: true, loadCompleteEvent: true, hasMapReveal: true, mapRevision: 1, act: 0 };
  shell.joined.realmPlayerView = { active: true, name: "Ann" } as never;
  shell.connection.realmTransport = { ...shell.connection.realmTransport, state: "session-open" };
  shell.connection.realmFlow = {
    local: {},
    protocol: { q9gsClientWorldState: () => world, q9gsClientPlayerReset() {}, free() {} },
    q9gs: { isOpen: true, send: (packet: Uint8Array) => log.push(packet.join()) > 0, close: () => log.push("close") },
  } as never;
  return { shell, log, world };
}

test("the joined view answers only while its scene is up, and its null never falls through to the engine", () => {
  const { shell, log } = connected();
  assert.equal(clientView(shell).commands.button(20, 0x10002), 0);
  shell.joined.realmSceneActive = true;
  assert.equal(clientView(shell).commands.button(20, 0x10002), 1);
  assert.deepEqual(log, ["79,20,0,1,0,2,0"]);

  assert.equal(
    snapOr(shell, "rain", () => 7),
    7,
  );
  shell.frame.frameSnap = { rain: 3, clientFlags: 4 };
  shell.joined.realmReads = { clientFlags: 0, hoverTarget: null } as never;
  const values = [
    snapOr(shell, "rain", () => 7),
    snapOr(shell, "clientFlags", () => 7),
    snapOr(shell, "hoverTarget", assert.fail),
  ];
  assert.deepEqual(values, [3, 0, null]);
});

test("the own hero can be read once he is in the game, and while it is connected", () => {
  const { shell } = connected();
  const reads = (hero: { active: boolean } | null) => {
    Object.assign(shell.connection.realmFlow!.protocol!, { q9gsClientPlayerState: () => hero });
    return readRealmPlayerView(shell);
  };
  const hero = { active: true };
  assert.deepEqual([reads(null), reads({ active: false }), reads(hero)], [null, null, hero]);
  shell.connection.realmTransport = { ...shell.connection.realmTransport, state: "server-disconnected" };
  assert.equal(reads(hero), null);
});

test("a game without a session of the engine warms the next levels and answers the touch layer", () => {
  const { shell } = connected();
  shell.screen = SCREEN.GAME;
  shell.game.snapshot = normalizeSnapshot({ level: 2 });
  const warmed: number[] = [];
  shell.files.fetcher.object = (() => {}) as never;
  shell.files.areaPrefetch.object = { tick: (level: number) => warmed.push(level) } as never;
  const answers = () => {
    ensureTerrain(shell);
    return touchProbes(shell).touchPanelLayout() !== null;
  };
  assert.deepEqual([answers(), warmed], [false, []]);
  shell.joined.realmSceneActive = true;
  assert.deepEqual([answers(), warmed], [true, [2]]);
});

test("Save and Exit keeps the connection when the character can't be written", async () => {
  const { shell, log } = connected({ q9_session_save_q9s: () => 0, q9_session_save_q9s_error: () => 5 });
  shell.joined.realmSceneActive = true;
  shell.game.session = {} as never;
  shell.game.hero = newHero("Ann", 0);
  assert.equal(await clientView(shell).commands.saveAndExit(), false);
  assert.deepEqual([log, shell.connection.realmTransport.state], [[], "session-open"]);
});

test("a scene that can't be built is tried once, and its game is left", async (t) => {
  t.mock.method(console, "warn", () => {});
  let attempts = 0;
  const { shell, log, world } = connected({
    q9_drlg_client_tiles: () => 0n,
    q9_drlg_client_tile_count: () => ++attempts,
  });
  world.hasMapReveal = false;
  syncRealmScene(shell);
  assert.deepEqual([attempts, shell.screen], [0, SCREEN.GAME]);

  world.hasMapReveal = true;
  shell.automap.isJoined = true;
  syncRealmScene(shell);
  syncRealmScene(shell);
  assert.deepEqual([attempts, shell.screen, shell.joined.realmSceneActive], [1, SCREEN.TITLE, false]);
  await until("the game is left", () => log.length > 1);
  assert.equal(shell.automap.isJoined, false, "the next game builds its own automap");
  assert.match(log.join(), /^close,The game could not be shown: /);
  assert.equal(shell.connection.realmTransport.state, "idle");
});

test("a scene whose files can't be fetched waits until they come, and its game goes on", async (t) => {
  t.after(() => Reflect.deleteProperty(globalThis, "StreamFS"));
  t.mock.method(console, "warn", () => {});
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const stats = { failures: 0 };
  Object.assign(globalThis, { StreamFS: { stats: () => stats } });
  let hasLine = false;
  let attempts = 0;
  const { shell } = connected({
    q9_drlg_client_tiles: () => 0n,
    q9_drlg_client_tile_count() {
      attempts++;
      if (!hasLine) stats.failures++;
      return 0;
    },
  });
  shell.files.fetcher.object = fetcherWithAll();
  syncRealmScene(shell);
  syncRealmScene(shell);
  const before = attempts;
  await nextTask();
  assert.deepEqual([shell.joined.realmSceneFailed, shell.screen], [false, SCREEN.GAME]);
  hasLine = true;
  while (attempts === before) {
    t.mock.timers.tick(1000);
    await nextTask();
  }
  // This engine has no tiles at all.
  await until("the scene is built", () => shell.screen === SCREEN.TITLE);
});

test("behind the loading screen the scene waits until its level and the act's colours have come, and no longer", async (t) => {
  t.mock.method(console, "warn", () => {});
  const scenes = t.mock.fn(() => 0);
  const { shell, world } = connected({ q9_drlg_client_tiles: () => 0n, q9_drlg_client_tile_count: scenes });
  Object.assign(shell.page, { automated: false });
  Object.assign(world, { mapLevel: 40 });
  shell.joined.realmReloading = true;
  const arrivals: (() => void)[] = [];
  const arrival = () => new Promise<void>((resolve) => void arrivals.push(resolve));
  shell.files.areaPrefetch.object = { fetchLevel: arrival } as never;
  shell.files.fetcher.object = Object.assign(arrival.bind(null), { holds: () => false }) as never;
  // As at the hero's death, when the town is still out of sight.
  levelAhead(shell, 40);
  syncRealmScene(shell);
  await nextTask();
  assert.ok(arrivals.length > 1);
  for (const arrive of arrivals.splice(0)) {
    assert.equal(scenes.mock.callCount(), 0);
    arrive();
    await nextTask();
  }
  await until("the scene is built, without another packet", () => scenes.mock.callCount() > 0);
});

test("a journey begins when its time to unpack is up, and what is still packed then doesn't hold up the arrival", async (t) => {
  Object.assign(globalThis, { document: canvasDocument });
  t.after(() => Reflect.deleteProperty(globalThis, "document"));
  const timeUp = new AbortController();
  t.mock.method(AbortSignal, "timeout", () => timeUp.signal);
  const unpacked: string[] = [];
  const { shell } = connected({
    q9_asset_read(path) {
      unpacked.push(path);
      timeUp.abort();
      return 0;
    },
  });
  Object.assign(shell.page, { automated: false });
  shell.joined.realmSceneActive = true;
  const area = () => ({ act0: 0, tileFiles: ["cave.dt1", "grave.dt1"] });
  shell.files.areaPrefetch.object = { fetchLevel: async () => true, area } as never;
  shell.files.fetcher.object = fetcherWithAll();
  await levelAhead(shell, 3).read;
  for (let i = 0; i < 10; i++) await nextTask();
  assert.deepEqual(unpacked, ["cave.dt1"]);
});

test("a held item keeps its id, though compiled code returns a large one as a negative number", () => {
  const id = 0x90000001;
  const { shell } = connected({ q9_session_cursor_item: () => id | 0 });
  assert.equal(clientView(shell).cursorItem(), id);
});
