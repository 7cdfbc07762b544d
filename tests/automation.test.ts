import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import type { EngineModule } from "../site/engine/engine.ts";
import { useBrowser } from "./browser.ts";
import { ask, assertNoFrameErrors, inGame, waitFor } from "./player.ts";

const browser = useBrowser();

const open = (switches: string) => browser.open({ query: `?play=1&seed=7&${switches}` });

/** The developer's bar is hidden, so its lists can't be clicked. */
const choose = (page: Page, list: string, value: string) => page.selectOption(list, value, { force: true });

/** Waits for a joined game of this class in this level, and checks that its map is drawn and its hero can walk. */
async function expectGame(page: Page, game: { level: number; playerClass: number }): Promise<void> {
  await waitFor(
    page,
    ({ sessionError, sessionEntering, fromPackets, snapshot }, { level, playerClass }) =>
      sessionError ||
      (!sessionEntering && fromPackets && snapshot?.level === level && snapshot.playerClass === playerClass),
    game,
  );
  await inGame(page);
  await waitFor(page, (shell) => shell.terrainEvidence.drawn > 0);
  const missed = await ask(page, (shell) => {
    const { x, y } = shell.snapshot!.player;
    shell.walkTo(x + 4, y, 0);
    shell.stepN(60);
    shell.refreshView();
    return [shell.snapshot!.player.x - x - 4, shell.snapshot!.player.y - y];
  });
  assert.deepEqual(missed, [0, 0]);
  await assertNoFrameErrors(page);
}

test("the running game is swapped by the two lists and by a script that makes a new one", async () => {
  const page = await open("class=1");
  await inGame(page);
  await choose(page, "#act-select", "1");
  await expectGame(page, { level: 40, playerClass: 1 });

  // The second change arrives while the first is still joining.
  await page.evaluate(() => {
    const select = document.getElementById("class-select") as HTMLSelectElement;
    for (const value of ["2", "4"]) Object.assign(select, { value }).dispatchEvent(new Event("change"));
  });
  await expectGame(page, { level: 40, playerClass: 4 });

  // This change arrives while a new entry is running.
  const world = await ask(page, (shell) => {
    shell.leaveGame();
    void shell.startLocalGameForScenario();
    Object.assign(document.getElementById("class-select")!, { value: "6" }).dispatchEvent(new Event("change"));
    return (document.getElementById("act-select") as HTMLSelectElement).value;
  });
  assert.equal(world, "0");
  await expectGame(page, { level: 1, playerClass: 6 });

  await page.evaluate(() => (window.Module as EngineModule)._q9_session_create_class?.(3, 0, 0, 1, 5));
  await expectGame(page, { level: 1, playerClass: 5 });

  await page.evaluate(() => Reflect.set(window.Module!, "_q9_session_create_class", () => 0));
  await choose(page, "#act-select", "0");
  assert.equal(await waitFor(page, (shell) => shell.sessionError), "unable to create Act 1 session");
  assert.equal(await ask(page, (shell) => shell.frameErrors), 0);
  await page.close();
});

test("with its ticks on the worker, a script walks to a distant person and talks", async () => {
  const page = await open("worker=2");
  await inGame(page);
  await waitFor(page, () => window.__q9Worker?.active);
  const selfTests = await page.evaluate(() => Promise.all([0, 1, 2, 3, 4].map(window.__q9Worker!.selftest)));
  assert.deepEqual(selfTests, [true, true, true, true, false]);

  const armed = await ask(page, (shell) => [shell.talkTo(-1), shell.talkToNearestNpc(999), shell.talkToNearestNpc(12)]);
  assert.deepEqual(armed, [false, false, true]);
  await waitFor(page, (shell) => shell.stepN(10) ?? shell.npcPanelEvidence.open);
  assert.ok(await ask(page, (shell) => shell.walkHops > 0 && !shell.walkEvidence.active));
  assert.ok(await page.evaluate(() => window.__q9Worker!.callWhileOwned > 0));
  await assertNoFrameErrors(page);
  await page.close();
});

test("every value of the scripting surface can be read, before a game and in one", async () => {
  const page = await browser.open();
  const failures = () =>
    ask(page, (shell) =>
      Object.keys(shell).flatMap((name) => {
        try {
          return Reflect.get(shell, name) === undefined ? [`${name} is undefined`] : [];
        } catch (error) {
          return [`${name}: ${error}`];
        }
      }),
    );
  await waitFor(page, () => window.__q9?.ready);
  assert.deepEqual(await failures(), []);
  await ask(page, (shell) => shell.startLocalGameForScenario());
  await inGame(page);
  assert.deepEqual(await failures(), []);

  const { name, lines } = await ask(page, (shell) => {
    const { id, code, name } = shell.carriedItems[0]!;
    return { name, ...shell.tooltipSpec(id, 250, code) };
  });
  assert.equal(lines[0], name);
  assert.match(lines.at(-1)!, /\D250$/);
  await page.keyboard.press("1");
  assert.deepEqual(await waitFor(page, (shell) => shell.lastBeltCommand), { slot: 0, merc: false, sent: true });
  await page.close();
});
