/** A game whose server has other habits than ours: its hero arrives wherever he travels, and sees whom he meets. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { hurtHero } from "../engine/server/combat/combat.ts";
import { sendQuests } from "../engine/server/quests.ts";
import { travel as bringTo } from "../engine/server/travel.ts";
import { createOtherHabits } from "../engine/testing/other-habits.ts";
import { newPlayer } from "../engine/testing/player.ts";
import { CRYPT, FIELD, HAVEN, TOWN } from "../engine/testing/sample-ids.ts";
import { type Goal, openWaypoint, travel } from "../play/bench/arrival.ts";
import { chooseHero, makeTraveller } from "../play/bench/game-page.ts";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { PLAYER_MODE } from "../site/engine/values.ts";
import { useBrowser } from "./browser.ts";
import { playOnline, signUp } from "./online-player.ts";
import { AS_PLAYER, ask, assertNoFrameErrors, click, clickUntil, roadEast, waitFor } from "./player.ts";

const browser = useBrowser();

const IN_HAVEN = { level: HAVEN, tab: "tab2", row: "row0" };
const IN_FIELD = { level: FIELD, tab: "tab1", row: "row1" };
const IN_CRYPT = { level: CRYPT, tab: "tab1", row: "row2" };

/** Of the field's monsters. */
const LAIR = { x: 4328, y: 4141 };

/** Waits until the ground around the hero is drawn in this level. */
const arriveIn = (page: Page, level: number) =>
  waitFor(
    page,
    ({ screen, snapshot, terrainEvidence, realmSceneEvidence }, level) =>
      screen === "game" &&
      snapshot!.level === level &&
      realmSceneEvidence?.playerDrawn &&
      terrainEvidence.drawn > 100 &&
      terrainEvidence.missing === 0,
    level,
  );

async function takeStairs(page: Page, level: number): Promise<void> {
  await clickUntil(
    page,
    (shell, level) => shell.snapshot!.warps.filter(({ destinationLevel }) => destinationLevel === level),
    (shell, level) => shell.snapshot?.level === level,
    level,
  );
  await arriveIn(page, level);
}

async function takeWaypoint(page: Page, goal: Goal): Promise<void> {
  await openWaypoint(page, goal);
  await travel(page, goal);
  await arriveIn(page, goal.level);
}

/** From the town into another act, back into the crypt, up its stairs and down again, and into the field. */
async function travelAround(page: Page): Promise<void> {
  await arriveIn(page, TOWN);
  await takeWaypoint(page, IN_HAVEN);
  await takeWaypoint(page, IN_CRYPT);
  await takeStairs(page, FIELD);
  await takeStairs(page, CRYPT);
  await takeWaypoint(page, IN_FIELD);
}

async function getUp(page: Page): Promise<void> {
  await waitFor(page, (shell, lies) => shell.snapshot!.mode === lies, PLAYER_MODE.DD);
  await page.keyboard.press("Escape");
  await arriveIn(page, TOWN);
}

test("alone, a hero takes waypoints and stairs, changes acts, dies and gets up", async () => {
  const page = await browser.open({ ...AS_PLAYER, engine: "engine/testing/other-server-engine.ts" });
  await chooseHero(page);
  await click(page, "select", "OK");
  const entered = await waitFor(page, ({ gameStarted, sessionEntering, fromPackets }) =>
    gameStarted && !sessionEntering ? { fromPackets } : null,
  );
  assert.ok(entered.fromPackets, "the loading screen stays until his world has come");
  await travelAround(page);
  await page.evaluate(({ lifeMax, life }) => {
    for (const stat of [lifeMax, life]) window.Module!._q9_session_set_stat!(stat, 256);
  }, STAT);
  await clickUntil(
    page,
    (_, lair) => [lair],
    (shell) => shell.deathScreenEvidence.lines,
    LAIR,
  );
  await getUp(page);
  await assertNoFrameErrors(page);
});

/** Shorter than a tick: a journey has fifty deliveries. */
const DELIVERY_MS = 10;

/** For `prepare` of the browser's `open`. */
const withOtherHabits = (page: Page) =>
  page.routeWebSocket(/q9gs$/, (line) => {
    const habits = createOtherHabits();
    line.connectToServer().onMessage((sent) => habits.take(sent as Buffer));
    const ticks = setInterval(() => {
      const delivery = habits.next();
      if (delivery.length > 0) line.send(Buffer.from(delivery));
    }, DELIVERY_MS);
    page.once("close", () => clearInterval(ticks));
  });

test("online, too, and he sees a friend at the town's gate", async () => {
  const service = await browser.service();
  const page = await browser.open({ ...AS_PLAYER, prepare: withOtherHabits });
  await signUp(page, "anna", "sorceress", "Ysolde");
  await playOnline(page, "create", "forge");
  const { server } = service.world().games.find("forge")!;
  const [hero] = server.game.heroes;
  assert.ok(hero);
  makeTraveller(hero);
  sendQuests(server.game, hero);
  await travelAround(page);
  hurtHero(server.game, hero, 1e6, 0, 0);
  await getUp(page);

  const friend = newPlayer(server, "Runa");
  const east = await roadEast(page);
  await clickUntil(
    page,
    (_, east) => [east],
    ({ snapshot, realmSceneEvidence }) => realmSceneEvidence!.world!.level !== snapshot!.level,
    east,
  );
  bringTo(server.game, friend.hero, server.game.ground.levels.get(TOWN)!, hero.at);
  await waitFor(page, (shell) => shell.realmSceneEvidence?.players.some(({ name }) => name === "Runa"));
  assert.equal(await ask(page, (shell) => shell.snapshot!.level), TOWN);
  await assertNoFrameErrors(page);
});
