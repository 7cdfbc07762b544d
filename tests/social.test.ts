/** Two visitors in one online game: they talk, form a party and trade. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { ITEM_PAGE } from "../site/engine/values.ts";
import { useBrowser } from "./browser.ts";
import { playOnline, signUp } from "./online-player.ts";
import { AS_PLAYER, ask, assertNoFrameErrors, click, clickAt, pointAt, untilLifted, waitFor } from "./player.ts";

const browser = useBrowser();

test("two players see each other, chat, form a party, and trade an item for gold", async () => {
  const service = await browser.service();
  const [anna, bert] = await Promise.all([browser.open(AS_PLAYER), browser.open(AS_PLAYER)]);
  await Promise.all([signUp(anna, "anna", "sorceress", "Ysolde"), signUp(bert, "bert", "barbarian", "Ulf")]);
  await playOnline(anna, "create", "forge");
  await playOnline(bert, "join", "forge");
  const heroes = [...service.world().games.find("forge")!.server.game.heroes];
  const [ysolde, ulf] = ["Ysolde", "Ulf"].map((name) => heroes.find((hero) => hero.name === name)!);
  ulf!.stats.set(STAT.gold, 300);
  ysolde!.stats.set(STAT.gold, 0);

  await anna.keyboard.type("\nwell met\n");
  await waitFor(bert, (shell) => shell.messageLines.some((line) => /Ysolde.*well met/.test(line)));

  for (const page of [anna, bert]) await page.keyboard.press("p");
  await click(anna, "party", "Ulf party");
  await waitFor(bert, (shell) => shell.partyView().rows[0]?.relation);
  await click(bert, "party", "Ysolde party");
  await waitFor(anna, (shell) => shell.uiTargets().party?.leave);
  await click(anna, "party", "Ulf loot");
  for (const page of [anna, bert]) await click(page, "party", "close");

  const seen = await waitFor(anna, (shell) =>
    shell.realmSceneEvidence?.players.filter((player) => "anchorX" in player).find(({ name }) => name === "Ulf"),
  );
  await pointAt(anna, [seen.anchorX, seen.anchorY - 30]);
  await clickAt(anna, [seen.anchorX, seen.anchorY - 30]);
  await waitFor(bert, (shell) => shell.uiTargets().tradeRequest);
  await click(bert, "tradeRequest", "yes");
  await waitFor(anna, (shell) => shell.tradeEvidence.drawn?.panel);

  const gift = [...ysolde!.items.values()].find(({ bits }) => bits.code === "tps")!;
  await click(anna, "inventoryGrid", `${gift.bits.x},${gift.bits.y}`);
  await untilLifted(anna);
  await click(anna, "tradeGrid", "2,1");
  await waitFor(
    bert,
    (shell, page) => shell.carriedItems.some(({ invPage }) => invPage === page),
    ITEM_PAGE.partnerOffer,
  );
  const offered = await waitFor(bert, (shell) => shell.tradeEvidence.drawn?.panel?.theirs.items[0]);
  await pointAt(bert, [offered.left + 5, offered.top + 5]);
  for (const page of [anna, bert]) {
    await waitFor(page, (shell) => shell.inventoryPanelEvidence?.tooltip?.lines[0] === "Scroll of Townportal");
  }
  await click(bert, "stashGold", "deposit");
  await bert.keyboard.type("120\n");
  await waitFor(anna, (shell) => shell.tradeEvidence.drawn?.theirGold === 120);
  await click(anna, "trade", "accept");
  await waitFor(bert, (shell) => shell.tradeEvidence.drawn?.panel?.marks.theirs.tint);
  await click(bert, "trade", "accept");

  for (const page of [anna, bert]) {
    await waitFor(page, (shell) => !shell.tradeEvidence.drawn);
    await assertNoFrameErrors(page);
  }
  const scrolls = (page: Page) => ask(page, (shell) => shell.carriedItems.filter(({ code }) => code === "tps").length);
  assert.deepEqual([await scrolls(anna), await scrolls(bert)], [0, 2]);
  assert.deepEqual([ysolde!.stats.get(STAT.gold), ulf!.stats.get(STAT.gold)], [120, 180]);
});
