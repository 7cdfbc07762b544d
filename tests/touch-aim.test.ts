/** A finger that hits a control stays on it: in every panel, on the smallest phones. */
import { test } from "node:test";
import { hire, makeOffers } from "../engine/server/hirelings.ts";
import { give, newPlayer } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { SMITH, WAYPOINT } from "../engine/testing/sample-ids.ts";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { useBrowser } from "./browser.ts";
import { assertFingersStay } from "./finger-survey.ts";
import {
  ask,
  assertNoFrameErrors,
  click,
  clickAt,
  clickUntil,
  importHero,
  openStash,
  playSavedHero,
  talkTo,
  targetOf,
  waitFor,
} from "./player.ts";

const { open } = useBrowser();
const data = await sampleGameData();

const PHONE = { viewport: { width: 812, height: 375 }, deviceScaleFactor: 2, hasTouch: true, isMobile: true };

/** With points to spend, a hireling, and the cube in his inventory. */
function owner(): Uint8Array {
  const server = sampleServer(data);
  const player = newPlayer(server, "Ilka");
  player.hero.stats.set(STAT.gold, 5000).set(STAT.statPoints, 5).set(STAT.skillPoints, 5);
  hire(server.game, player.hero, makeOffers(server.game, player.hero)[0]);
  give(server, player, "box");
  return server.saveHero(player.hero);
}

/** The keys that open each view; Escape closes it. */
const VIEWS = [["c", "i"], ["q", "t"], ["o"], ["p"], ["m"], ["h"], ["Escape"]];

test("a finger on a control stays there", async () => {
  const page = await open({ ...PHONE, query: "?as=player&seed=7" });
  const survey = (view: string) => assertFingersStay(page, view);
  await importHero(page, owner());
  await waitFor(page, (shell) => shell.uiTargets().select);
  await survey("character selection");
  await playSavedHero(page, "Ilka");
  await survey("world");
  for (const keys of VIEWS) {
    for (const key of keys) await page.keyboard.press(key);
    await survey(`after ${keys.join(" and ")}`);
    await page.keyboard.press("Escape");
  }
  await openStash(page);
  await survey("stash");
  await click(page, "stashGold", "deposit");
  await survey("an amount of gold");
  await page.keyboard.press("Escape");
  const box = await ask(page, (shell) => {
    const { id } = shell.carriedItems.find(({ code }) => code === "box")!;
    const { gridX, gridY } = shell.snapshot!.items.find((item) => item.id === id)!;
    return `${gridX},${gridY}`;
  });
  await clickAt(page, await targetOf(page, "inventoryGrid", box), "right");
  await waitFor(page, (shell) => shell.cubeEvidence.drawn);
  await survey("cube");
  await page.keyboard.press("Space");
  await clickUntil(
    page,
    (shell, id) => shell.snapshot!.objects.filter(({ classId }) => classId === id),
    (shell) => shell.waypointEvidence.open,
    WAYPOINT,
  );
  await survey("waypoint");
  await page.keyboard.press("Space");
  await talkTo(page, SMITH);
  await survey("conversation");
  await click(page, "npcMenu", "trade");
  await waitFor(page, (shell) => Object.values(shell.uiTargets().shop ?? {})[0]);
  await survey("shop");
  await assertNoFrameErrors(page);
});
