/** The hero's things on the player's path: inventory, stash and cube, and that nothing is lost or doubled. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { createRandom } from "../engine/server/random.ts";
import { give, newPlayer } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { codeText } from "../site/engine/item-code.ts";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { BODY_LOC, ITEM_FLAG, ITEM_MODE, ITEM_PAGE, ITEM_QUALITY } from "../site/engine/values.ts";
import { useBrowser } from "./browser.ts";
import {
  AS_PLAYER,
  ask,
  assertNoFrameErrors,
  click,
  clickAt,
  clickUntil,
  importHero,
  openStash,
  playSavedHero,
  pointAt,
  saveAndExit,
  targetOf,
  waitFor,
  waitTicks,
} from "./player.ts";

const { open } = useBrowser();
const data = await sampleGameData();

const GOLD = 900;
const TRANSMUTE = [240, 335];
const CUBE_CELLS = [
  [212, 213],
  [241, 213],
] as const;
/** On the half that the inventory leaves free. */
const OPEN_GROUND = [300, 400];

async function startGame(): Promise<Page> {
  const server = sampleServer(data);
  const player = newPlayer(server, "Ulf");
  for (const code of ["jrk", "hp1", "mp1", "bts", "bow", "rng"]) give(server, player, code);
  give(server, player, "cap", { flags: 0, quality: ITEM_QUALITY.magic, prefix: 1 });
  give(server, player, "wsd", { flags: ITEM_FLAG.identified | ITEM_FLAG.ethereal });
  player.hero.stats.set(STAT.gold, GOLD);
  const page = await open({ ...AS_PLAYER, query: "?as=player&seed=7", watchReads: true });
  await importHero(page, server.saveHero(player.hero));
  await playSavedHero(page, "Ulf");
  return page;
}

const allItems = async (page: Page) =>
  (await ask(page, (shell) => shell.snapshot!.items)).map((item) => ({ ...item, code: codeText(item.code) }));

/** Of two with the code, the one that isn't in the belt. */
const itemOf = async (page: Page, code: string) =>
  (await allItems(page)).find((item) => item.code === code && item.mode !== ITEM_MODE.belt)!;

async function pointOf(page: Page, code: string) {
  const { invPage, gridX, gridY } = await itemOf(page, code);
  return targetOf(page, invPage === ITEM_PAGE.stash ? "stashGrid" : "inventoryGrid", `${gridX},${gridY}`);
}

const waitForItem = (page: Page, id: number, wanted: Record<string, number>) =>
  waitFor(
    page,
    (shell, { id, wanted }) =>
      shell.snapshot!.items.some(
        (item) => item.id === id && Object.entries(wanted).every(([key, value]) => Reflect.get(item, key) === value),
      ),
    { id, wanted },
  );

async function lift(page: Page, code: string): Promise<number> {
  const { id } = await itemOf(page, code);
  await clickAt(page, await pointOf(page, code));
  await waitForItem(page, id, { mode: ITEM_MODE.cursor });
  return id;
}

const waitForTooltip = (page: Page, id: number) =>
  waitFor(page, (shell, id) => shell.inventoryPanelEvidence?.tooltip?.id === id, id);

async function tooltipOf(page: Page, code: string) {
  await pointAt(page, await pointOf(page, code));
  await waitForTooltip(page, (await itemOf(page, code)).id);
  return ask(page, (shell) => shell.inventoryPanelEvidence!.tooltip!);
}

const waitForGold = (page: Page, amount: number) =>
  waitFor(page, (shell, amount) => shell.inventoryPanelEvidence?.gold.amount === amount, amount);

/** All items and gold that the page shows: on the hero, in the stash and on the ground. */
async function shownWealth(page: Page) {
  await waitTicks(page, 5);
  const items = await allItems(page);
  const piles = items.filter(({ code }) => code === "gld");
  const onServer = await page.evaluate(
    (stats) => stats.map((stat) => window.Module!._q9_session_player_stat!(stat, 0)),
    [STAT.gold, STAT.stashGold],
  );
  return {
    items: items.flatMap(({ code }) => (code === "gld" ? [] : [code])).sort(),
    gold: [...onServer, ...piles.map(({ goldAmount = 0 }) => goldAmount)].reduce((sum, amount) => sum + amount),
  };
}

test("a hero identifies, equips, drops and loots, stashes an item and gold, and uses the cube", async () => {
  const page = await startGame();
  await page.keyboard.press("i");

  const unknown = await tooltipOf(page, "cap");
  await clickAt(page, await pointOf(page, "ids"), "right");
  await waitFor(page, (shell) => shell.snapshot!.items.some(({ itemFlags }) => itemFlags & 0x4));
  await clickAt(page, await pointOf(page, "cap"));
  await waitFor(page, (shell, name) => shell.inventoryPanelEvidence?.tooltip?.lines[0] !== name, unknown.lines[0]);
  assert.match((await tooltipOf(page, "cap")).lines[0]!, /^\S+ Iron Cap/);

  const cap = await lift(page, "cap");
  await click(page, "inventorySlots", String(BODY_LOC.head));
  await waitForItem(page, cap, { mode: ITEM_MODE.worn, bodyLoc: BODY_LOC.head });

  const boots = await lift(page, "bts");
  await clickAt(page, OPEN_GROUND);
  await waitForItem(page, boots, { mode: ITEM_MODE.ground });
  await page.keyboard.press("i");
  await clickUntil(
    page,
    (shell, id) => shell.snapshot!.items.filter((item) => item.id === id),
    (shell, id) => shell.carriedItems.some((item) => item.id === id),
    boots,
  );

  await openStash(page);
  const jerkin = await lift(page, "jrk");
  await pointAt(page, await targetOf(page, "stashGrid", "4,4"));
  await click(page, "stashGrid", "4,4");
  await waitForItem(page, jerkin, { mode: ITEM_MODE.stored, invPage: ITEM_PAGE.stash });
  await waitForTooltip(page, jerkin);
  await click(page, "stashGold", "deposit");
  await click(page, "stashGold", "submit");
  await waitForGold(page, 0);
  await click(page, "stashGold", "withdraw");
  await page.keyboard.type("99999");
  await page.keyboard.press("Backspace");
  await page.keyboard.press("Enter");
  await waitForGold(page, GOLD / 10);

  const cube = await lift(page, "box");
  await click(page, "inventoryGrid", "9,3");
  await waitForItem(page, cube, { mode: ITEM_MODE.stored, invPage: ITEM_PAGE.inventory });
  await page.keyboard.press("Escape");
  await page.keyboard.press("i");
  await clickAt(page, await pointOf(page, "box"), "right");
  await waitFor(page, (shell) => shell.cubeEvidence.drawn && !shell.stashEvidence.open);
  for (const [i, code] of ["hp1", "mp1"].entries()) {
    const potion = await lift(page, code);
    await clickAt(page, CUBE_CELLS[i]!);
    await waitForItem(page, potion, { mode: ITEM_MODE.stored, invPage: ITEM_PAGE.cube });
    await waitForTooltip(page, potion);
  }
  await clickAt(page, TRANSMUTE);
  await waitFor(page, (shell) => shell.cubeEvidence.drawn?.items.length === 1);
  assert.equal((await itemOf(page, "rvs")).invPage, ITEM_PAGE.cube);

  const before = await shownWealth(page);
  assert.equal(before.gold, GOLD);
  await lift(page, "rng");
  await saveAndExit(page);
  await playSavedHero(page, "Ulf");
  assert.deepEqual(await shownWealth(page), before, "the ring on the cursor is saved too");
  await assertNoFrameErrors(page);
});

test("random clicks and keys on the stash and the inventory neither lose nor double anything", async () => {
  const page = await startGame();
  await openStash(page);
  const before = await shownWealth(page);
  const placesBefore = await allItems(page);
  const groups = await ask(page, (shell) => {
    const { inventoryGrid, inventorySlots, stashGrid } = shell.uiTargets();
    return [inventoryGrid, inventoryGrid, inventorySlots, stashGrid].map((group) => Object.values(group as object));
  });
  const random = createRandom(11);
  for (let step = 0; step < 250; step++) {
    if (step % 25 === 0) {
      await click(page, "stashGold", random.pick(["deposit", "withdraw"]));
      await page.keyboard.type(`${random.between(0, 2 * GOLD)}\n`);
    }
    const target = random.pick(random.pick(groups));
    await clickAt(page, target);
    if (random.chance(0.2)) await clickAt(page, target);
    if (random.chance(0.05)) await page.keyboard.press("w");
  }
  assert.deepEqual(await shownWealth(page), before);
  assert.notDeepEqual(await allItems(page), placesBefore);

  await saveAndExit(page);
  await playSavedHero(page, "Ulf");
  assert.deepEqual(await shownWealth(page), before, "the server held what the page showed");
  await assertNoFrameErrors(page);
});
