/** The HUD on the player's path: its buttons and texts, the belt, the ground labels, and death. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { inBelt, moveItem, wornAt } from "../engine/server/items/inventory.ts";
import { give, newPlayer } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { BODY_LOC, ITEM_MODE, PLAYER_MODE } from "../site/engine/values.ts";
import { useBrowser } from "./browser.ts";
import {
  AS_PLAYER,
  ask,
  assertNoFrameErrors,
  clickAt,
  clickUntil,
  importHero,
  type Point,
  playSavedHero,
  pointAt,
  saveAndExit,
  waitFor,
  waitTicks,
} from "./player.ts";

const { open } = useBrowser();
const data = await sampleGameData();

/** He wears a sash, has a stat point to spend, and falls at the first blow. */
function frailHero(): Uint8Array {
  const server = sampleServer(data);
  const player = newPlayer(server, "Ulf");
  moveItem(server.game, player.hero, give(server, player, "lbl"), wornAt(BODY_LOC.belt));
  for (const slot of [2, 3]) moveItem(server.game, player.hero, give(server, player, "hp1"), inBelt(slot));
  player.hero.stats.set(STAT.lifeMax, 256).set(STAT.life, 256).set(STAT.statPoints, 1).set(STAT.gold, 500);
  return server.saveHero(player.hero);
}

async function play({ fixedSize = false } = {}): Promise<Page> {
  const page = await open({
    ...AS_PLAYER,
    watchReads: true,
    query: "?as=player&seed=7",
    prepare: (page) => page.addInitScript(fixedSize ? 'localStorage["ashloom.video.resolution"] = "0"' : ""),
  });
  await importHero(page, frailHero());
  await playSavedHero(page, "Ulf");
  await waitFor(page, (shell) => shell.beltEvidence?.ops.some(({ op }) => op === "item"));
  return page;
}

/** The canvas point of a point of the HUD's 800 × 600 frame. */
async function hudPoint(page: Page, x: number, y: number): Promise<Point> {
  const origin = await waitFor(page, (shell) => shell.beltEvidence?.origin);
  return [origin.x + x * origin.scale, origin.y + y * origin.scale];
}

const beltBox = (page: Page, slot: number) => hudPoint(page, 437 + 31 * (slot % 4), 576 - 32 * (slot >> 2));

const beltHolds = (page: Page, slots: readonly number[]) =>
  waitFor(
    page,
    (shell, { belt, slots }) => {
      const filled = shell.snapshot!.items.filter(({ mode }) => mode === belt).map(({ gridX }) => gridX);
      return filled.sort().join() === slots;
    },
    { belt: ITEM_MODE.belt, slots: slots.join() },
  );

const wears = (page: Page, count: number) =>
  waitFor(
    page,
    (shell, { worn, count }) => shell.snapshot!.items.filter(({ mode }) => mode === worn).length === count,
    { worn: ITEM_MODE.worn, count },
  );

test("at 640 × 480 the buttons, the belt and the ground labels are hit where they are drawn", async () => {
  const page = await play({ fixedSize: true });
  const clickHud = async (x: number, y: number) => clickAt(page, await hudPoint(page, x, y));

  for (const [x, y, bar] of [
    [300, 562, "experience"],
    [300, 582, "stamina"],
    [220, 578, "stats"],
  ] as const) {
    await pointAt(page, await hudPoint(page, x, y));
    const text = await waitFor(page, (shell, bar) => shell.hudTip?.bar === bar && shell.hudTip.text, bar);
    assert.match(`${text}`, /^[A-Z][^%]+$/);
  }
  await clickHud(70, 555);
  await clickHud(263, 580);
  await waitFor(page, (shell) => shell.controlPanelEvidence?.hud.runButton?.frame === 2);
  assert.match(await waitFor(page, (shell) => shell.orbReadoutEvidence[0]?.text), /1 \/ 1/);
  await clickHud(357, 541);
  await waitFor(page, (shell) => shell.controlPanelEvidence?.hud.miniPanel?.offsetX === -128);
  await clickHud(357 - 128, 541);
  await clickHud(399, 572);
  await waitFor(page, (shell) => shell.controlPanelEvidence?.hud.miniPanel === null && !shell.inventoryVisible);

  await beltHolds(page, [0, 1, 2, 3]);
  await page.keyboard.press("1");
  await beltHolds(page, [1, 2, 3]);
  await pointAt(page, await beltBox(page, 1));
  await waitFor(page, (shell) => shell.beltEvidence?.open && shell.beltTooltipEvidence);
  await clickAt(page, await beltBox(page, 1), "right");
  await beltHolds(page, [2, 3]);
  await clickAt(page, await beltBox(page, 2));
  await beltHolds(page, [3]);
  await clickAt(page, await beltBox(page, 7));
  await beltHolds(page, [3, 7]);

  await clickAt(page, await beltBox(page, 7));
  await beltHolds(page, [3]);
  await clickHud(300, 250);
  await page.keyboard.down("Alt");
  const { box } = await waitFor(page, (shell) => shell.heldControlEvidence.shownItems[0]);
  await clickAt(page, [box.x + 3, box.y + 3]);
  await beltHolds(page, [3, 7]);
  await page.keyboard.up("Alt");

  await clickHud(743, 422);
  await waitFor(page, (shell) => shell.helpVisible && shell.helpMenuSeen && !shell.hudHelpEvidence);
  await assertNoFrameErrors(page);
});

/** Runs out of the town's gate. */
const leaveTown = (page: Page) =>
  clickUntil(
    page,
    (shell) => [{ x: shell.snapshot!.player.x + 200, y: shell.snapshot!.player.y - 2 }],
    (shell) => shell.snapshot!.entities.some(({ hostile }) => hostile) && shell.snapshot!.level !== 1,
  );

/** Lets the monsters kill the hero, and brings him back to town without his equipment. Returns where he fell. */
async function dieInTheField(page: Page) {
  await wears(page, 2);
  await page.keyboard.press("r");
  await leaveTown(page);
  // He walks about among the monsters without aiming at one.
  await clickUntil(
    page,
    (shell) =>
      shell
        .snapshot!.entities.filter(({ hostile, hp }) => hostile && hp > 0)
        .map(({ x, y }) => ({ x: x + 4, y: y + 4 })),
    (shell) => shell.deathScreenEvidence.lines,
  );
  await waitFor(page, (shell, dead) => shell.snapshot!.mode === dead, PLAYER_MODE.DD);
  assert.match(await waitFor(page, (shell) => shell.deathScreenEvidence.lines?.[2]?.text), /\b[1-9]\d*\b/);
  const { x, y } = await ask(page, (shell) => shell.snapshot!.player);
  await page.keyboard.press("Escape");
  await waitFor(page, (shell) => !shell.deathScreenEvidence.lines && shell.snapshot!.level === 1);
  await wears(page, 0);
  return { x, y };
}

test("a hero dies, reads what it cost, gets up in town, and finds his corpse there in the next game", async () => {
  const page = await play();
  await dieInTheField(page);
  await saveAndExit(page);
  await playSavedHero(page, "Ulf");
  await waitTicks(page, 10);
  const corpse = (await waitFor(page, (shell) => shell.corpseEvidence)) as { x: number; y: number };
  await clickAt(page, [corpse.x, corpse.y]);
  await wears(page, 2);
  await assertNoFrameErrors(page);
});

test("in the same game he runs back to his corpse and takes his equipment", async () => {
  const page = await play();
  const corpse = await dieInTheField(page);
  // Whatever waits at the corpse, he survives it and kills it at one blow.
  await page.evaluate(({ lifeMax, life, strength }) => {
    for (const stat of [lifeMax, life]) window.Module!._q9_session_set_stat!(stat, 30_000 * 256);
    window.Module!._q9_session_set_stat!(strength, 5000);
  }, STAT);
  await leaveTown(page);
  await clickUntil(
    page,
    (_, { corpse }) => [corpse],
    (shell, { worn }) => shell.snapshot!.items.some(({ mode }) => mode === worn),
    { corpse, worn: ITEM_MODE.worn },
  );
  await wears(page, 2);
  await waitFor(page, (shell) => !shell.corpseEvidence);
  await assertNoFrameErrors(page);
});
