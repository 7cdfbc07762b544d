/** Plays a game through the page's shell, without a browser. Its server's answers come late, by a clock that the test moves. */
import type { Hero } from "../../../engine/server/game.ts";
import type { GameServer } from "../../../engine/server/server.ts";
import type { EngineModule } from "../../engine/engine.ts";
import { SAVE_FLAG } from "../../engine/records/engine-files.ts";
import { STEP } from "../../lib/game-clock.ts";
import { TICK_MS } from "../../lib/game-tick.ts";
import { canvasDocument, contextOf, testCanvas } from "../../lib/testing/canvas.ts";
import { q9gsJoin } from "../../online/game-join.ts";
import { bindEngineProtocol } from "../../online/protocol/engine-protocol.ts";
import { loopbackTransport } from "../../online/transport.ts";
import { keyDown, keyUp } from "../input/keyboard.ts";
import { pointerPressed } from "../input/press.ts";
import { releasedAnywhere, releasedOnCanvas } from "../input/release.ts";
import { installItemRules } from "../items/engine-rules.ts";
import { syncInventoryLayout } from "../items/layouts.ts";
import { openGame } from "../joined/connection/open-game.ts";
import { stopGameTimers } from "../joined/connection/release.ts";
import { createClientViews } from "../joined/joined-view.ts";
import { refreshRealmView } from "../joined/refresh-view.ts";
import { update } from "../loop/update.ts";
import { rememberSurfaces } from "../picking/recently-shown.ts";
import { createShell, type Shell } from "../state/shell.ts";
import { beginFlow, pumpLocalGame } from "../state/slices/connection-state.ts";
import { fakePage } from "./fake-shell.ts";

const SIZE = [800, 600] as const;
/** How long a button stays down. */
const CLICK_MS = 50;
/** From an hour on, so that nothing seems to have happened just now. */
const START_MS = 3_600_000;

interface LateGameOptions {
  readonly module: EngineModule;
  readonly server: GameServer;
  readonly hero: Hero;
  /** Null for a game on this machine. */
  readonly answerMs: number | null;
}

/** A page without a picture, whose clock stands still. */
function openPage(module: EngineModule) {
  const clock = { now: START_MS };
  const canvas = Object.assign(testCanvas(...SIZE), { focus() {}, setPointerCapture() {} });
  const document = Object.assign(canvasDocument, { body: {} });
  Object.assign(globalThis, { window: globalThis, document });
  const page = fakePage({
    ...{ canvas, context: contextOf(canvas), document, status: {} },
    engineModule: () => module,
    now: () => clock.now,
  });
  const shell: Shell = createShell(page as never, { redraw() {}, clientViews: () => views } as never);
  const views = createClientViews(shell);
  installItemRules(shell);
  return { shell, clock };
}

export async function playLate({ module, server, hero, answerMs }: LateGameOptions) {
  const { shell, clock } = openPage(module);
  const connection = server.connect(() => hero);
  const answers: { readonly at: number; readonly bytes: Uint8Array }[] = [];
  const line = loopbackTransport((packet) => void connection.receive(packet.slice()));
  let lateness = 0;
  function deliver(): void {
    for (let bytes = connection.take(); bytes.length > 0; bytes = connection.take()) {
      answers.push({ at: clock.now + lateness, bytes: bytes.slice() });
    }
    while (answers[0] && answers[0].at <= clock.now) line.serverSay(answers.shift()?.bytes);
  }

  const { name, playerClass: charClass, expansion } = hero;
  const joined = {
    character: { name, charClass, flags: expansion ? SAVE_FLAG.expansion : 0 },
    game: { difficulty: 0 },
    ticket: { token: 0, hash: 0 },
  };
  const protocol = bindEngineProtocol(module);
  const local = answerMs === null && { local: { pump: () => 0, gameTick: () => null } };
  const flow = beginFlow(shell, {
    server: { region: "", host: "" },
    protocol,
    skrn: null,
    mcp: null,
    q9gs: line,
    ...local,
  } as never);
  const joining = q9gsJoin(line, protocol, { character: name, charClass, gameToken: 0, gameHash: 0, expansion });
  let join: Awaited<typeof joining> | undefined;
  void joining.then((done) => (join = done));
  while (!join) {
    server.tick();
    deliver();
    await new Promise(setImmediate);
  }
  openGame(shell, { flow, protocol, transport: line, joined, join } as never);

  async function step(): Promise<void> {
    const ticks = Math.floor(clock.now / TICK_MS);
    clock.now += STEP;
    if (Math.floor(clock.now / TICK_MS) > ticks) server.tick();
    deliver();
    pumpLocalGame(shell);
    await new Promise(setImmediate);
    update(shell);
    if (!shell.joined.realmSceneActive) return;
    refreshRealmView(shell);
    syncInventoryLayout(shell);
    rememberSurfaces(shell);
  }
  async function pass(ms: number): Promise<void> {
    for (const end = clock.now + ms; clock.now < end; ) await step();
  }
  while (!shell.joined.realmSceneActive) await step();
  await pass(500);
  lateness = answerMs ?? 0;

  const event = (values: object) => {
    const made = Object.assign(new Event("made", { cancelable: true }), { getModifierState: () => false, ...values });
    return Object.defineProperty(made, "timeStamp", { value: clock.now }) as never;
  };
  return {
    shell,
    pass,
    async click([x, y]: readonly [number, number], button = 0, keys: object = {}): Promise<void> {
      const at = () => ({ x, y, event: event({ pointerId: 1, pointerType: "mouse", button, ...keys }) });
      pointerPressed(shell, at());
      await pass(CLICK_MS);
      releasedOnCanvas(shell, at());
      releasedAnywhere(shell, at());
    },
    key(code: string): void {
      for (const handle of [keyDown, keyUp]) handle(shell, event({ code, key: code, repeat: false }));
    },
    end(): void {
      stopGameTimers(flow);
      shell.connection.realmFlow?.q9gsReceiver?.stop();
      connection.close();
    },
  };
}
