/** An impatient player: he leaves a game that still loads, at any moment, and plays another hero. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { newPlayer } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { CRYPT, WAYPOINT } from "../engine/testing/sample-ids.ts";
import { PLAYER_CLASS } from "../site/engine/values.ts";
import { BUTTON } from "../site/pad/buttons.ts";
import { ARCHIVES, forgetArchives, restoreArchives } from "./archive-line.ts";
import { useBrowser } from "./browser.ts";
import { boxOfPicture } from "./drawn.ts";
import { plugInPad, setPad } from "./pad-player.ts";
import {
  AS_PLAYER,
  ask,
  assertNoFrameErrors,
  click,
  clickAt,
  clickUntil,
  importHero,
  playSavedHero,
  playWithFingers,
  saveAndExit,
  startNewHero,
  targetOf,
  waitFor,
  waitTicks,
} from "./player.ts";

const { open } = useBrowser();
const data = await sampleGameData();

const SECOND_ACT = 1;
const MOMENTS = 20;
const MIDDLE = [400, 300];
/** For the moments in this order: an archive that is gone, then all of them slow, then a good line. */
const FAILING = 3;
const SLOW = 10;
const SLOW_MS = 40;

declare global {
  interface Window {
    /** Holds up the entry into a game at its task with the number `stopAt`. */
    entryTasks: { count: number; stopAt: number; readonly held: (() => void)[] };
  }
}

/** Runs in the page, whose tasks follow one another by message. */
function watchEntry(): void {
  const tasks: Window["entryTasks"] = { count: 0, stopAt: Number.POSITIVE_INFINITY, held: [] };
  window.entryTasks = tasks;
  const { postMessage } = MessagePort.prototype;
  MessagePort.prototype.postMessage = function (this: MessagePort, ...args: unknown[]) {
    const send = () => Reflect.apply(postMessage, this, args);
    if (window.__q9Shell?.sessionEntering && ++tasks.count >= tasks.stopAt) tasks.held.push(send);
    else send();
  };
}

function heroFile(name: string, playerClass: number, act = 0): Uint8Array {
  const server = sampleServer(data);
  const { hero } = newPlayer(server, name, { playerClass });
  for (const flags of hero.waypoints) flags.fill(0xff);
  hero.acts[0] = act;
  return server.saveHero(hero);
}

const storedFile = (page: Page, name: string) =>
  ask(page, async (shell, name) => String(await shell.getSavedRaw(name)), name);

async function pressEverything(page: Page): Promise<void> {
  for (const key of ["h", "i", "Enter", "Enter", "1"]) await page.keyboard.press(key);
  await setPad(page, { down: [BUTTON.START] }, {}, { down: [BUTTON.A] }, {});
  for (const _ of [1, 2]) await clickAt(page, MIDDLE);
}

async function disturbLine(page: Page, moment: number): Promise<void> {
  await restoreArchives(page);
  if (moment >= SLOW) return;
  await forgetArchives(page);
  await page.context().route(ARCHIVES, async (route) => {
    if (moment < FAILING && route.request().url().includes("q9data")) return route.fulfill({ status: 404 });
    await new Promise((resolve) => setTimeout(resolve, SLOW_MS));
    // Meanwhile the next moment may have come, with another line.
    await route.continue().catch(() => {});
  });
}

const misses = (page: Page) => page.evaluate(() => StreamFS.stats().misses);

test("no frame waits for the network: a panel opens at once, and its pictures follow", async () => {
  const page = await open(AS_PLAYER);
  await importHero(page, heroFile("Ulf", PLAYER_CLASS.Barbarian));
  await playSavedHero(page, "Ulf");
  const before = await misses(page);
  let letCome = () => {};
  const come = new Promise<void>((resolve) => {
    letCome = resolve;
  });
  await page.context().route(ARCHIVES, async (route) => {
    await come;
    await route.continue();
  });
  await page.keyboard.press("i");
  await waitFor(page, (shell) => shell.inventoryPanelEvidence);
  letCome();
  await boxOfPicture(page, "inv_armor");
  assert.equal(await misses(page), before);
  await assertNoFrameErrors(page);
});

test("a new hero comes into his game without a wait for the network", async () => {
  await startNewHero(await open({ ...AS_PLAYER, watchReads: true }));
});

test("neither the way into a game nor a journey waits for the network", async () => {
  const page = await open({ ...AS_PLAYER, watchReads: true });
  await importHero(page, heroFile("Ulf", PLAYER_CLASS.Barbarian, SECOND_ACT));
  await playSavedHero(page, "Ulf");
  await clickUntil(
    page,
    (shell, waypoint) => shell.snapshot!.objects.filter(({ classId }) => classId === waypoint),
    (shell) => shell.waypointEvidence.open,
    WAYPOINT,
  );
  await click(page, "waypoint", "tab1");
  await click(page, "waypoint", "row2");
  await waitFor(
    page,
    (shell, crypt) => shell.snapshot?.level === crypt && shell.realmSceneEvidence?.playerDrawn,
    CRYPT,
  );
  await waitTicks(page, 25);
  await assertNoFrameErrors(page);
});

test("a game can be left at any moment while it loads, and leaves no trace on any hero", async () => {
  const prepare = (page: Page) => Promise.all([plugInPad(page), page.addInitScript(watchEntry)]);
  const page = await open({ ...AS_PLAYER, hasTouch: true, prepare });
  await importHero(page, heroFile("Ulf", PLAYER_CLASS.Barbarian));
  await playSavedHero(page, "Ulf");
  const taskCount = await page.evaluate(() => window.entryTasks.count);
  await saveAndExit(page);
  const ulf = await storedFile(page, "Ulf");
  await click(page, "select", "EXIT");
  await importHero(page, heroFile("Tova", PLAYER_CLASS.Sorceress));
  await targetOf(page, "select", "rows", "Tova");
  const tova = await storedFile(page, "Tova");

  // Tova is the first in the list, and Ulf stays chosen.
  await click(page, "select", "rows", "Ulf");
  for (let moment = 0; moment < MOMENTS; moment++) {
    if (moment === MOMENTS / 2) await playWithFingers(page);
    const stopAt = Math.ceil((taskCount * (moment + 1)) / (MOMENTS + 2));
    await page.evaluate((stopAt) => Object.assign(window.entryTasks, { count: 0, stopAt }), stopAt);
    await disturbLine(page, moment);
    await click(page, "select", "OK");
    await waitFor(
      page,
      (shell) =>
        window.entryTasks.held.length > 0 ||
        (shell.gameStarted && !shell.sessionEntering) ||
        // Character selection can still show the last moment's.
        (shell.sessionEntering && document.getElementById("frontdoor-error")!.textContent!.includes("HTTP 404")),
    );
    await pressEverything(page);
    const state = await ask(page, (shell) => [
      shell.chosenCharacter?.name,
      shell.screen,
      shell.sessionEntering,
      shell.gameMenuEvidence.open,
    ]);
    assert.deepEqual(state, ["Ulf", "game", true, false], `moment ${moment}`);
    await page.keyboard.press("Escape");
    await waitFor(page, (shell) => shell.screen === "select" && shell.uiTargets().select);
    await page.evaluate(() => {
      for (const goOn of window.entryTasks.held.splice(0)) goOn();
    });
    assert.deepEqual([await storedFile(page, "Ulf"), await storedFile(page, "Tova")], [ulf, tova], `moment ${moment}`);
  }

  await restoreArchives(page);
  await page.evaluate(() => Object.assign(window.entryTasks, { stopAt: Number.POSITIVE_INFINITY }));
  await playSavedHero(page, "Tova");
  assert.equal(await storedFile(page, "Ulf"), ulf);
  assert.deepEqual(await ask(page, (shell) => [shell.screen, shell.snapshot?.playerClass, shell.inventoryVisible]), [
    "game",
    PLAYER_CLASS.Sorceress,
    false,
  ]);
  assert.equal(await page.evaluate(() => localStorage.getItem("q9.helpMenu")), null);
  await saveAndExit(page);
  const heroes = await ask(page, async (shell) =>
    (await shell.listSavedCharacters()).map(({ name, playerClass }) => [name, playerClass]),
  );
  assert.deepEqual(heroes, [
    ["Tova", PLAYER_CLASS.Sorceress],
    ["Ulf", PLAYER_CLASS.Barbarian],
  ]);
  assert.equal(await storedFile(page, "Ulf"), ulf);
  await assertNoFrameErrors(page);
});
