/** The extra stash pages: turning them, and that no way of ending a game loses or doubles an item or gold. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { give, newPlayer } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { codeText } from "../site/engine/item-code.ts";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { ITEM_MODE, ITEM_PAGE } from "../site/engine/values.ts";
import { BTN } from "../site/items/coffrel-stash-ui.ts";
import { SHARED_STASH_KEY, stashPagesKey } from "../site/saves/side-keys.ts";
import { useBrowser } from "./browser.ts";
import {
  AS_PLAYER,
  ask,
  assertNoFrameErrors,
  click,
  clickAt,
  importHero,
  openStash,
  playSavedHero,
  saveAndExit,
  toMenu,
  waitFor,
  waitTicks,
} from "./player.ts";

const { open } = useBrowser();
const data = await sampleGameData();
const GOLD = 900;

function heroFile(name: string): Uint8Array {
  const server = sampleServer(data);
  const player = newPlayer(server, name);
  for (const code of ["rng", "cap"]) give(server, player, code);
  player.hero.stats.set(STAT.gold, GOLD);
  return server.saveHero(player.hero);
}

async function play(page: Page, name: string): Promise<void> {
  await playSavedHero(page, name);
  await waitFor(page, ({ coffrelStash }) => coffrelStash.ready && coffrelStash.artReady);
}

async function comeBack(page: Page): Promise<void> {
  await page.reload();
  await toMenu(page);
  await ask(page, (shell) => shell.enterCharacterSelect());
  await play(page, "Ulf");
}

const press = (page: Page, name: keyof typeof BTN) => clickAt(page, [BTN[name].x + 16, BTN[name].y + 16]);

async function itemsOn(page: Page, where: number) {
  await waitTicks(page, 3);
  const items = await ask(page, (shell) => shell.snapshot!.items);
  return items
    .filter(({ mode, invPage }) => mode === ITEM_MODE.stored && invPage === where)
    .map((item) => ({ ...item, code: codeText(item.code) }));
}

/** Moves an item from the inventory to the stash, or back. */
async function move(page: Page, code: string, to: "stashGrid" | "inventoryGrid", cell: string): Promise<void> {
  const toStash = to === "stashGrid";
  const { id, gridX, gridY } = (await itemsOn(page, toStash ? ITEM_PAGE.inventory : ITEM_PAGE.stash)).find(
    (item) => item.code === code,
  )!;
  const reaches = (mode: number) =>
    waitFor(page, (shell, [id, mode]) => shell.snapshot!.items.some((item) => item.id === id && item.mode === mode), [
      id,
      mode,
    ]);
  await click(page, toStash ? "inventoryGrid" : "stashGrid", `${gridX},${gridY}`);
  await reaches(ITEM_MODE.cursor);
  await click(page, to, cell);
  await reaches(ITEM_MODE.stored);
}

/** The page that is showing with its items, the test's items in the inventory, and the carried and the shared gold. */
async function shown(page: Page): Promise<string> {
  const codes = async (where: number) => (await itemsOn(page, where)).map(({ code }) => code).sort();
  const stash = await codes(ITEM_PAGE.stash);
  const carried = (await codes(ITEM_PAGE.inventory)).filter((code) => ["cap", "rng"].includes(code));
  const { live, gold } = await ask(page, ({ coffrelStash: { live, gold } }) => ({ live: live!, gold }));
  const own = await page.evaluate(() => window.Module!._q9_session_player_gold!());
  return `${live.shared ? "shared" : "personal"} ${live.page} [${stash}] carried [${carried}] gold ${own}+${gold}`;
}

const storedFiles = (page: Page) =>
  ask(page, (shell, keys) => Promise.all(keys.map(async (key) => [...(await shell.getAuxRaw(key))!])), [
    stashPagesKey("Ulf"),
    SHARED_STASH_KEY,
  ]);

/** Until the next reload, the storage refuses the database's shared file, and perhaps the journal too. */
const refuseWrites = (page: Page, journal: boolean) =>
  page.evaluate(
    ({ key, journal }) => {
      const { put } = IDBObjectStore.prototype;
      IDBObjectStore.prototype.put = function (record) {
        if (record.name === key) throw new DOMException("full", "QuotaExceededError");
        return put.call(this, record);
      };
      if (!journal) return;
      Storage.prototype.setItem = () => {
        throw new DOMException("full", "QuotaExceededError");
      };
    },
    { key: SHARED_STASH_KEY, journal },
  );

test("pages and shared gold outlive reloads and a storage that refuses, and belong to one tab at a time", async () => {
  const page = await open({ ...AS_PLAYER, query: "?as=player&seed=7&coffrel=1" });
  await importHero(page, heroFile("Ulf"));
  await play(page, "Ulf");
  await openStash(page);
  await press(page, "nextIndex");
  await move(page, "cap", "stashGrid", "7,7");
  await press(page, "shared");
  await press(page, "next");
  await press(page, "putGold");
  await move(page, "rng", "stashGrid", "9,9");
  const stashed = "shared 1 [rng] carried [] gold 0+900";
  assert.equal(await shown(page), stashed);

  await comeBack(page);
  assert.equal(await shown(page), stashed);
  const files = await storedFiles(page);
  await openStash(page);
  await press(page, "shared");
  assert.equal(await shown(page), "personal 9 [cap] carried [] gold 0+900");
  assert.ok(await ask(page, (shell) => shell.coffrelSwapTo(0)));
  assert.equal(await shown(page), "personal 0 [box] carried [] gold 0+900");
  await page.keyboard.down("Shift");
  await press(page, "next");
  await page.keyboard.up("Shift");
  await press(page, "shared");
  assert.ok(await ask(page, (shell) => shell.coffrelStash.settle()));
  assert.deepEqual(await storedFiles(page), files, "all pages went through the engine and came back the same");

  const taken = "shared 1 [] carried [rng] gold 900+0";
  for (const [journalRefuses, expected] of [
    [true, stashed],
    [false, taken],
  ] as const) {
    await openStash(page);
    await refuseWrites(page, journalRefuses);
    await move(page, "rng", "inventoryGrid", "9,3");
    await press(page, "takeGold");
    assert.equal(await shown(page), taken);
    assert.equal(await ask(page, (shell) => shell.coffrelStash.settle()), false);
    await comeBack(page);
    assert.equal(await shown(page), expected);
  }

  assert.ok(await ask(page, (shell) => shell.coffrelStash.moveGold("put")));
  const other = await page.context().newPage();
  await other.goto(page.url());
  await importHero(other, heroFile("Eir"));
  await play(other, "Eir");
  const takeShared = () => ask(other, (shell) => [shell.coffrelSwapTo(0, true), shell.coffrelStash.moveGold("take")]);
  assert.deepEqual(await takeShared(), [false, false]);
  await assertNoFrameErrors(page);
  await page.close();
  await saveAndExit(other);
  await play(other, "Eir");
  assert.deepEqual(await takeShared(), [true, true]);
  assert.equal(await shown(other), "shared 0 [] carried [cap,rng] gold 1800+0");
});
