/** Presses that land on what their player has not seen yet: each does nothing. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { newPlayer } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { SMITH } from "../engine/testing/sample-ids.ts";
import { useBrowser } from "./browser.ts";
import { assertFingersStay } from "./finger-survey.ts";
import { chatLineWith, playOnline, signUp } from "./online-player.ts";
import {
  AS_PLAYER,
  ask,
  click,
  clickAt,
  doubleClickAt,
  importHero,
  inGame,
  type Point,
  pointAt,
  talkTo,
  targetOf,
  untilLifted,
  waitFor,
  windowPoint,
} from "./player.ts";

const browser = useBrowser();
const data = await sampleGameData();

const doubleClick = async (page: Page, ...path: readonly string[]): Promise<void> =>
  doubleClickAt(page, await targetOf(page, ...path));

/** The hand that is on its way then arrives at once, on however busy a machine. */
const whenTradeCloses = (page: Page, act: (at: Point) => void, at: Point = []): Promise<void> =>
  page.evaluate(`(async () => {
    while (window.__q9Shell.uiTargets().trade) await new Promise((go) => setTimeout(go));
    (${act})(${JSON.stringify(at)});
  })()`);

test("a double click is one click, on a menu, a townsperson and a hero's card", async () => {
  const page = await browser.open(AS_PLAYER);
  const server = sampleServer(data);
  await importHero(page, server.saveHero(newPlayer(server, "Ilka", { expansion: false }).hero));

  await click(page, "select", "rows", "Ilka");
  await doubleClick(page, "select", "CONVERT TO EXPANSION");
  await waitFor(page, (shell) => shell.charSelectEvidence.characters?.[0]?.expansion);
  assert.equal(await page.getByRole("alert").isVisible(), false);
  await click(page, "select", "OK");
  await inGame(page);

  await page.keyboard.press("Escape");
  await click(page, "gameMenu", "OPTIONS");
  const volume = await ask(page, (shell) => shell.gameMenuEvidence.options?.state);
  await doubleClick(page, "gameMenu", "SOUND OPTIONS");
  assert.deepEqual(
    await ask(page, (shell) => [shell.gameMenuEvidence.subpage, shell.gameMenuEvidence.options?.state]),
    ["sound", volume],
  );
  while (await ask(page, (shell) => shell.gameMenuEvidence.open)) await page.keyboard.press("Escape");

  await talkTo(page, SMITH, (shell) => shell.npcPanelEvidence.mode === "menu");
  await doubleClick(page, "npcMenu", "talk");
  assert.equal(await ask(page, (shell) => shell.npcPanelEvidence.mode), "talk");
});

test("what another player changes takes no press and no key that was meant for what he has closed", async () => {
  const service = await browser.service();
  const [anna, bert] = await Promise.all([browser.open(AS_PLAYER), browser.open(AS_PLAYER)]);
  await Promise.all([signUp(anna, "wilma", "sorceress", "Ysolde"), signUp(bert, "otto", "barbarian", "Ulf")]);
  await doubleClick(anna, "skarLobby", "chat");
  await chatLineWith(anna, "You have joined channel");
  assert.equal(await ask(anna, (shell) => shell.skarLobbyEvidence.panel), null);
  await playOnline(anna, "create", "cellar");
  await playOnline(bert, "join", "cellar");
  const ysolde = [...service.world().games.find("cellar")!.server.game.heroes].find(({ name }) => name === "Ysolde")!;

  await anna.keyboard.press("p");
  await doubleClick(anna, "party", "Ulf loot");
  const flags = () => ask(anna, (shell) => shell.partyView().rows[0]?.flags);
  const mayLoot = await flags();
  await doubleClick(anna, "party", "Ulf loot");
  // Each double click turns it once. The server's late word on the first may undo the second for a moment.
  await waitFor(anna, (shell, before) => shell.partyView().rows[0]?.flags !== before, mayLoot);
  await click(anna, "party", "close");

  /** Nobody may ask twice within a few seconds. */
  async function trade(asker: Page, asked: Page, partner: string): Promise<void> {
    const seen = await waitFor(
      asker,
      (shell, partner) =>
        shell.realmSceneEvidence?.players.filter((player) => "anchorX" in player).find(({ name }) => name === partner),
      partner,
    );
    await pointAt(asker, [seen.anchorX, seen.anchorY - 30]);
    await clickAt(asker, [seen.anchorX, seen.anchorY - 30]);
    await click(asked, "tradeRequest", "yes");
    for (const page of [anna, bert]) await waitFor(page, (shell) => shell.tradeEvidence.drawn?.panel);
  }

  await trade(anna, bert, "Ulf");
  await click(bert, "stashGold", "deposit");
  await bert.keyboard.press("1");
  const typed = whenTradeCloses(bert, () => {
    for (const digit of "1234") {
      window.dispatchEvent(new KeyboardEvent("keydown", { code: `Digit${digit}`, key: digit, bubbles: true }));
    }
  });
  await click(anna, "trade", "cancel");
  await typed;
  assert.equal(await ask(bert, (shell) => shell.lastBeltCommand), null);

  await trade(bert, anna, "Ysolde");
  await assertFingersStay(anna, "trade");
  const gift = [...ysolde.items.values()].find(({ bits }) => bits.code === "tps")!;
  const cell = await targetOf(anna, "inventoryGrid", `${gift.bits.x},${gift.bits.y}`);
  await clickAt(anna, cell);
  await untilLifted(anna);
  const { x, y } = await windowPoint(anna, cell);
  const pressed = whenTradeCloses(
    anna,
    ([clientX = 0, clientY = 0]) => {
      const press = { clientX, clientY, buttons: 1, bubbles: true };
      for (const type of ["pointerdown", "pointerup"]) {
        document.getElementById("game")!.dispatchEvent(new PointerEvent(type, press));
      }
    },
    [x, y],
  );
  await click(bert, "trade", "cancel");
  await pressed;
  assert.equal(await ask(anna, (shell) => shell.clickDispatchEvidence().last.at(-1)?.spent), "unseen");
  assert.ok(ysolde.items.has(gift.guid), "she still has it");
});
