/** Presses that land on what their player has not seen yet: each does nothing. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { newPlayer } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { SMITH } from "../engine/testing/sample-ids.ts";
import { useBrowser } from "./browser.ts";
import { blindly } from "./hands.ts";
import { chatLineWith, playOnline, signUp } from "./online-player.ts";
import {
  AS_PLAYER,
  ask,
  click,
  clickAt,
  clickUntil,
  doubleClickAt,
  importHero,
  inGame,
  pointAt,
  targetOf,
  untilLifted,
  waitFor,
} from "./player.ts";

const browser = useBrowser();
const data = await sampleGameData();

const doubleClick = async (page: Page, ...path: readonly string[]): Promise<void> =>
  doubleClickAt(page, await targetOf(page, ...path));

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

  await clickUntil(
    page,
    (shell, smith) => shell.snapshot!.entities.filter(({ classId }) => classId === smith),
    (shell) => shell.npcPanelEvidence.mode === "menu",
    SMITH,
  );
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
  assert.notEqual(await flags(), mayLoot, "each double click turns it once");
  await click(anna, "party", "close");

  async function trade(): Promise<void> {
    const seen = await waitFor(anna, (shell) =>
      shell.realmSceneEvidence?.players.filter((player) => "anchorX" in player).find(({ name }) => name === "Ulf"),
    );
    await pointAt(anna, [seen.anchorX, seen.anchorY - 30]);
    await clickAt(anna, [seen.anchorX, seen.anchorY - 30]);
    await click(bert, "tradeRequest", "yes");
    for (const page of [anna, bert]) await waitFor(page, (shell) => shell.tradeEvidence.drawn?.panel);
  }
  const untilClosed = (page: Page) => waitFor(page, (shell) => !shell.tradeEvidence.drawn);

  await trade();
  await click(bert, "stashGold", "deposit");
  await bert.keyboard.press("1");
  await click(anna, "trade", "cancel");
  await untilClosed(bert);
  await blindly(bert, () => bert.keyboard.type("1234", { delay: 150 }));
  assert.equal(await ask(bert, (shell) => shell.lastBeltCommand), null);

  await trade();
  const gift = [...ysolde.items.values()].find(({ bits }) => bits.code === "tps")!;
  const cell = await targetOf(anna, "inventoryGrid", `${gift.bits.x},${gift.bits.y}`);
  await clickAt(anna, cell);
  await untilLifted(anna);
  await click(bert, "trade", "cancel");
  await untilClosed(anna);
  await blindly(anna, () => clickAt(anna, cell));
  assert.equal(await ask(anna, (shell) => shell.clickDispatchEvidence().last.at(-1)?.spent), "unseen");
  assert.ok(ysolde.items.has(gift.guid), "she still has it");
});
