/** Screens that are opened while their files are still on the way. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { engineWithSampleGame } from "../../../engine/testing/engine.ts";
import type { EngineModule } from "../../engine/engine.ts";
import { TOWN_LEVELS } from "../../engine/towns.ts";
import { PLAYER_CLASS } from "../../engine/values.ts";
import { CLASSES } from "../../front-end/creation/classes.ts";
import { FAILURE_MS } from "../../lib/memo.ts";
import { tablePath } from "../../lib/tables.ts";
import { canvasDocument, contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import { questLogFiles } from "../../panels/quests/quest-log.ts";
import { skillSheetAsset } from "../../panels/skills/skill-tree-layout.ts";
import { moveLayouts } from "../../world/sprites/player/player-animation.ts";
import { levelAhead } from "../files/area-prefetch.ts";
import { mayDraw } from "../files/fetchers.ts";
import { fetchOnlineGame } from "../game/entry-warm-up.ts";
import { playRealmGame } from "../online/games.ts";
import { SCREEN, type Screen } from "../state/screens.ts";
import { createShell } from "../state/shell.ts";
import type { RealmFlow } from "../state/slices/connection-state.ts";
import { newHero } from "../state/slices/game-state.ts";
import { fakePage } from "../testing/fake-shell.ts";
import { componentToken } from "./character-select.ts";
import { connectConfiguredRealm } from "./connect.ts";
import { currentFrontEnd } from "./front-end-screens.ts";
import { ensureTitleScreen } from "./title-flow.ts";
import { TITLE_FILES } from "./title-warm-up.ts";

const SIZE = [800, 600] as const;
const MIDDLE = [400, 300] as const;
/** The engine reads all of them in one call. */
const A_TABLE = tablePath("weapons");
const { module } = await engineWithSampleGame();

/** A visitor who has seen the title. Files come when the test says so, and each that is read before is noted. */
function visit() {
  const here = new Map(TITLE_FILES.map((path) => [path.toLowerCase(), 0]));
  const readTooSoon: unknown[] = [];
  const onTheWay: (() => void)[] = [];
  /** Without a line, reads fail at once, and so does what is fetched. */
  let hasLine = true;
  const watched: EngineModule = Object.create(module, {
    ccall: {
      value: (...[name, returns, kinds, args]: Parameters<EngineModule["ccall"]>) => {
        const isRead = name === "q9_asset_read" || name === "q9_asset_open";
        const path = isRead ? String(args[0]) : name === "q9_drlg_init" ? A_TABLE : "";
        if (path && !here.has(path.toLowerCase())) {
          if (!hasLine) throw new Error("no answer");
          readTooSoon.push(path);
        }
        return module.ccall(name, returns, kinds, args);
      },
    },
  });
  const canvas = testCanvas(...SIZE);
  const page = fakePage({
    ...{ canvas, context: contextOf(canvas), document: canvasDocument },
    engineModule: () => watched,
  });
  const shell = createShell(page as never, { redraw() {}, buildScreen() {} } as never);
  // From here on the page is a player's, but the browser isn't asked what it can do.
  page.automated = false;
  const fetcher = async ([path = ""]: readonly string[]) => {
    if (hasLine) await new Promise<void>((come) => onTheWay.push(come));
    if (hasLine) here.set(path.toLowerCase(), 0);
    return hasLine;
  };
  shell.files.fetcher.object = Object.assign(fetcher, {
    namesIn: async () => [A_TABLE],
    holds: (path: string) => here.has(path.toLowerCase()),
  }) as never;
  const frontEnd = () => currentFrontEnd(shell)!;
  return {
    ...{ shell, frontEnd, readTooSoon },
    /** A long game has pushed out what came before. */
    forget(): void {
      here.clear();
    },
    show(updates = 1): void {
      for (let i = 0; i < updates; i++) {
        frontEnd().step(shell);
        frontEnd().update?.(shell);
      }
      frontEnd().draw(shell, ...SIZE);
    },
    async cutLine(isCut: boolean): Promise<void> {
      hasLine = !isCut;
      for (const come of onTheWay.splice(0)) come();
      await new Promise(setImmediate);
    },
    async letCome(): Promise<void> {
      for (const come of onTheWay.splice(0)) come();
      await new Promise(setImmediate);
    },
  };
}

const SCREENS: readonly Screen[] = [SCREEN.CREDITS, SCREEN.CINEMATICS, SCREEN.SELECT, SCREEN.CREATE];

for (const screen of SCREENS) {
  test(`the screen "${screen}" reads no file that hasn't come, and opens when all have`, async () => {
    const { shell, frontEnd, show, letCome, readTooSoon } = visit();
    shell.screen = screen;
    show();
    assert.equal(frontEnd().control(shell), null);
    await letCome();
    show();
    assert.ok(frontEnd().control(shell));
    assert.deepEqual(readTooSoon, []);
  });
}

test("the regions are asked for while the title's files are on the way", ({ mock }) => {
  const fetched = mock.method(globalThis, "fetch", () => new Promise(() => {}));
  const { shell, forget } = visit();
  forget();
  shell.title.phase = "menu";
  ensureTitleScreen(shell);
  assert.equal(shell.title.screen.object, null);
  assert.match(String(fetched.mock.calls[0]?.arguments[0]), /skar-servers/);
});

test("the credits roll from their beginning, however late their files come", async () => {
  const { shell, show, letCome } = visit();
  shell.screen = SCREEN.CREDITS;
  show(600);
  await letCome();
  show();
  assert.equal(shell.frontEnd.creditsTick, 1);
});

test("the box that says the page connects is there at once", () => {
  const { shell, readTooSoon } = visit();
  connectConfiguredRealm(shell);
  shell.online.skarConnecting!.draw(shell.page.context);
  assert.deepEqual(readTooSoon, []);
});

test("after a long game, the box that says the page connects waits for its files", async () => {
  const { shell, readTooSoon, letCome, forget } = visit();
  forget();
  shell.title.servers = new Promise(() => {});
  connectConfiguredRealm(shell);
  assert.deepEqual([shell.online.skarConnecting, readTooSoon], [null, []]);
  await letCome();
  shell.online.skarConnecting!.draw(shell.page.context);
  assert.deepEqual(readTooSoon, []);
});

test("a tap ends the wait for the box that says the page connects", async () => {
  const { shell, frontEnd, letCome, forget } = visit();
  shell.title.servers = new Promise(() => {});
  ensureTitleScreen(shell, "menu");
  forget();
  connectConfiguredRealm(shell);
  const notice = frontEnd().control(shell)!;
  notice.release(notice.press(...MIDDLE, ...SIZE)!, ...MIDDLE, ...SIZE);
  await letCome();
  assert.deepEqual([shell.connection.realmTransport.state, shell.online.skarConnecting], ["idle", null]);
});

test("before an online game begins, the page fetches how a hero of this class moves, and his skills' icons", async () => {
  const { shell } = visit();
  const asked: string[] = [];
  const fetcher = ([path = ""]: readonly string[]) => new Promise(() => asked.push(path));
  shell.files.fetcher.object = Object.assign(fetcher, { namesIn: async () => [], holds: () => false }) as never;
  shell.online.realmCharacters = [{ name: "Ysolde", charClass: PLAYER_CLASS.Sorceress, level: 1, flags: 0, expiry: 0 }];
  const { signal } = new AbortController();
  const line = { mcp: {}, mcpSession: {}, account: { unreadLines: [] }, protocol: {}, server: {}, signal };
  shell.connection.realmFlow = line as unknown as RealmFlow;
  const cancel = new AbortController();
  const game = playRealmGame(shell, { character: "Ysolde", signal: cancel.signal });
  await new Promise(setImmediate);
  cancel.abort();
  await assert.rejects(game, { name: "AbortError" });
  const files = [...moveLayouts(PLAYER_CLASS.Sorceress), skillSheetAsset(PLAYER_CLASS.Sorceress)];
  assert.deepEqual(
    files.filter((path) => !asked.includes(path)),
    [],
  );
});

test("no act is fetched before an online game, as only its server knows where the hero is", async () => {
  const { shell } = visit();
  const asked: string[] = [];
  const fetcher = async ([path = ""]: readonly string[]) => asked.push(path) > 0;
  shell.files.fetcher.object = Object.assign(fetcher, { namesIn: async () => [], holds: () => false }) as never;
  await fetchOnlineGame(shell, {
    hero: newHero("Ysolde", PLAYER_CLASS.Sorceress),
    signal: new AbortController().signal,
  });
  assert.deepEqual(
    asked.filter((path) => /\.d[st]1$/i.test(path)),
    [],
  );
});

test("a join waits for its town's files, also while the line is lost, and not until their tiles are unpacked", async (t) => {
  Object.assign(globalThis, { document: canvasDocument });
  t.after(() => Reflect.deleteProperty(globalThis, "document"));
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const { shell, letCome, cutLine } = visit();
  const { mock } = t.mock.method(module, "ccall");
  const { read } = levelAhead(shell, TOWN_LEVELS[0]!);
  let isRead = false;
  void read.then(() => {
    isRead = true;
  });
  await cutLine(true);
  await cutLine(false);
  assert.equal(isRead, false);
  while (!isRead) {
    t.mock.timers.tick(FAILURE_MS);
    await letCome();
  }
  const paths = mock.calls.map(({ arguments: [, , , args] }) => String(args[0]));
  assert.deepEqual([paths.includes(tablePath("Levels")), paths.filter((path) => path.endsWith(".dt1"))], [true, []]);
});

test("a screen whose line broke opens when its files have come after all, and reads none before", async (t) => {
  const { shell, frontEnd, show, letCome, cutLine, readTooSoon } = visit();
  let now = performance.now();
  t.mock.timers.enable({ apis: ["setTimeout"] });
  t.mock.method(performance, "now", () => now);
  const pass = async (ms: number) => {
    now += ms;
    t.mock.timers.tick(ms);
    await new Promise(setImmediate);
  };
  shell.screen = SCREEN.CREATE;
  show();
  await cutLine(true);
  show();
  assert.equal(frontEnd().control(shell), null);
  await pass(4000);
  await cutLine(false);
  show();
  await pass(4000);
  show();
  assert.deepEqual([frontEnd().control(shell), readTooSoon], [null, []]);
  await letCome();
  await pass(4000);
  show();
  assert.ok(frontEnd().control(shell));
  assert.deepEqual(readTooSoon, []);
});

test("a portrait holds its weapon once the engine's tables have come", async () => {
  const { shell, letCome, readTooSoon } = visit();
  const AXE = 4;
  assert.equal(componentToken(shell, AXE), "");
  await letCome();
  await letCome();
  assert.deepEqual([componentToken(shell, AXE), readTooSoon], ["axe 1hs", []]);
});

test("a hero stands until his walk has come, and another can be chosen meanwhile", async () => {
  const { shell, show, letCome, readTooSoon } = visit();
  shell.screen = SCREEN.CREATE;
  show();
  await letCome();
  show();
  const screen = shell.frontEnd.charCreate.object!;
  await letCome();
  for (const { key } of CLASSES) {
    screen.chooseByKey(key);
    show();
    const before = screen.targets(...SIZE).classes[key];
    show(600);
    assert.deepEqual(screen.targets(...SIZE).classes[key], before, key);
    await letCome();
    show();
    assert.notDeepEqual(screen.targets(...SIZE).classes[key], before, key);
  }
  screen.showNotice("a notice");
  show();
  assert.deepEqual(readTooSoon, []);
});

test("heroes and panels that are shown stay, however much has come since their files", async (t) => {
  let received = 0;
  Object.assign(globalThis, { StreamFS: { stats: () => ({ received }) } });
  t.after(() => Reflect.deleteProperty(globalThis, "StreamFS"));
  const { shell, show, letCome } = visit();
  shell.screen = SCREEN.CREATE;
  const questLog = questLogFiles(1);
  const shown = () => {
    show();
    return [
      Object.keys(shell.frontEnd.charCreate.object?.targets(...SIZE).classes ?? {}).length,
      mayDraw(shell, questLog),
    ];
  };
  while (!shown().every(Boolean)) await letCome();
  received = 1e9;
  assert.deepEqual(shown(), [CLASSES.length, true]);
});
