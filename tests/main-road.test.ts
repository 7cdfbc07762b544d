/** The whole way that every player takes: from the menu to a hero who fights, and back to him on the next visit. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import type { UnitSoundPlayer } from "../site/audio/unit-sound-player.ts";
import { ITEM_MODE } from "../site/engine/values.ts";
import { CLASSES } from "../site/front-end/creation/classes.ts";
import { ENGINES, FULLER_ENGINE, useBrowser } from "./browser.ts";
import {
  AS_PLAYER,
  ask,
  assertNoFrameErrors,
  click,
  clickUntil,
  createHero,
  leaveTown,
  type Probe,
  playSavedHero,
  saveAndExit,
  startNewHero,
  toMenu,
  waitFor,
} from "./player.ts";

const { open } = useBrowser();

const belongings = (page: Page) =>
  ask(
    page,
    (shell, ground) => ({
      gold: window.Module!._q9_session_player_gold!(),
      experience: window.Module!._q9_session_player_stat!(13, 0),
      items: shell
        .snapshot!.items.filter(({ mode }) => mode !== ground)
        .map(({ code }) => code)
        .sort(),
    }),
    ITEM_MODE.ground,
  );

/** Whether the engine's own list of sounds has begun one that was then played. */
function hearsEngineList() {
  const canvas = document.getElementById("game") as HTMLCanvasElement & { readonly __q9UnitSound: UnitSoundPlayer };
  return canvas.__q9UnitSound.starts.entries.some((sound) => "started" in sound && sound.started);
}

for (const [what, engine] of Object.entries(ENGINES)) {
  test(`with ${what}, a new hero leaves town, kills, picks up, is saved, and is there again after a reload`, async () => {
    const page = await open({ ...AS_PLAYER, query: "?as=player&seed=7", engine, sound: true, watchReads: true });
    await startNewHero(page, "barbarian", "Ulf");
    const atStart = await belongings(page);
    await page.keyboard.press("r");

    const east = await leaveTown(page);
    const fightUntil = (done: Probe<{ ground: number }, boolean>) =>
      clickUntil(
        page,
        (shell, { east }) => [...shell.snapshot!.entities.filter(({ hostile, hp }) => hostile && hp > 0), east],
        done,
        { east, ground: ITEM_MODE.ground },
      );
    await fightUntil(
      (shell, { ground }) =>
        window.Module!._q9_session_player_stat!(13, 0) > 0 && shell.snapshot!.items.some(({ mode }) => mode === ground),
    );
    await clickUntil(
      page,
      (shell, { ground }) => shell.snapshot!.items.filter(({ mode }) => mode === ground),
      (shell, { ground, gold, items }) =>
        window.Module!._q9_session_player_gold!() > gold ||
        shell.snapshot!.items.filter(({ mode }) => mode !== ground).length > items.length,
      { ...atStart, ground: ITEM_MODE.ground },
    );
    // The first blows are silent when their files come too late. He fights on until one is heard, which may lead him far away.
    if (engine === FULLER_ENGINE) await fightUntil(hearsEngineList);
    else assert.ok(!(await page.evaluate(hearsEngineList)));

    // The open menu stops the game, so that nothing changes between this look and the save.
    await page.keyboard.press("Escape");
    await ask(page, (shell) => shell.refreshView());
    const atExit = await belongings(page);
    await saveAndExit(page);
    await assertNoFrameErrors(page);

    await page.reload();
    await toMenu(page);
    await click(page, "title", "SINGLE PLAYER");
    await playSavedHero(page, "Ulf");
    assert.deepEqual(await belongings(page), atExit);
    await assertNoFrameErrors(page);
  });
}

test("a hero of each class is made, enters and walks; a name that is taken is refused", async () => {
  const page = await open(AS_PLAYER);
  await toMenu(page);
  await click(page, "title", "SINGLE PLAYER");
  for (const { key, label, playerClass } of CLASSES) {
    await createHero(page, key, label);
    const start = await ask(page, (shell) => ({ ...shell.snapshot!.player, playerClass: shell.snapshot!.playerClass }));
    assert.equal(start.playerClass, playerClass);
    await clickUntil(
      page,
      (_, { x, y }) => [{ x: x + 4, y }],
      (shell, { x }) => shell.snapshot!.player.x > x + 2,
      start,
    );
    assert.equal(await ask(page, (shell) => shell.realmSceneEvidence?.playerRenderError), "");
    await saveAndExit(page);
    await click(page, "select", "CREATE NEW CHARACTER");
  }
  await click(page, "create", "classes", "amazon");
  await page.keyboard.type("Druid\n");
  const notice = await waitFor(page, (shell) => shell.charCreateEvidence.popup);
  assert.deepEqual(notice, { kind: "notice", text: "a character named Druid already exists" });
  await assertNoFrameErrors(page);
});
