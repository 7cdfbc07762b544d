import assert from "node:assert/strict";
import { test } from "node:test";
import { engineWithSampleGame } from "../../../engine/testing/engine.ts";
import { canvasDocument } from "../../lib/testing/canvas.ts";
import { NPC_SPEECH_MODE } from "../../npc/npc-speech-setting.ts";
import { ensureScreen } from "../front-end/front-end-screen.ts";
import { realmNpcScreen } from "../npc/build-npc-screen.ts";
import { lazy } from "../state/lazy.ts";
import { createShell, readerOf, type Shell } from "../state/shell.ts";
import { fakePage, fetcherWithAll, playing } from "../testing/fake-shell.ts";
import { ensureConfigureControls } from "./configure-controls.ts";
import { ensureGameMenu } from "./game-menu.ts";

const SIZE = [800, 600] as const;
const { module } = await engineWithSampleGame();

test("the sound options reach their settings, and the next visit finds them", () => {
  const stored = new Map<string, string>();
  const page = fakePage({
    storage: { getItem: (key: string) => stored.get(key) ?? null, setItem: stored.set.bind(stored) },
    document: canvasDocument,
    engineModule: () => module,
  });
  const visit = () => createShell(page as never, { redraw() {} } as never);
  const menu = ensureGameMenu(visit())!;
  const point = (name: string) => menu.targets(...SIZE)[name]!;
  const click = (...names: string[]) => names.forEach((name) => menu.click(...point(name), ...SIZE));

  menu.toggle();
  click("OPTIONS", "SOUND OPTIONS", "sound", "npcspeech");
  menu.click(SIZE[0] - 200, point("music")[1], ...SIZE);
  click("previous", "AUTOMAP OPTIONS", "PREVIOUS", "PREVIOUS MENU", "RETURN TO GAME");
  assert.equal(menu.open, false);

  const { audio, menus } = visit();
  assert.deepEqual(audio.volume.values, { sound: 0.2, music: 0.95 });
  assert.equal(menus.npcSpeechSetting.mode, NPC_SPEECH_MODE.textOnly);
});

test("a click or a key that opens something waits for no file of it", () => {
  const openers = [
    ensureGameMenu,
    ensureConfigureControls,
    realmNpcScreen,
    (shell: Shell) => ensureScreen(shell, lazy(), [], () => readerOf(shell)("font.dc6")),
  ];
  for (const open of openers) {
    const { shell, called } = playing();
    const never = () => new Promise<boolean>(() => {});
    Object.assign(shell.page, { automated: false });
    shell.files.fetcher.object = Object.assign(never, fetcherWithAll(), { holds: () => false });
    open(shell);
    assert.ok(shell.files.arrivals.size > 0, "its files are fetched");
    assert.ok(!called().includes("q9_asset_read"));
  }
});
