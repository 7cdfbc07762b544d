/** Two visitors in one online game: they talk, form a party and trade. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { give } from "../engine/testing/player.ts";
import { injectModule } from "../play/bench/page.ts";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { ITEM_PAGE } from "../site/engine/values.ts";
import { useBrowser } from "./browser.ts";
import { untilSeen } from "./hands.ts";
import { playOnline, signUp } from "./online-player.ts";
import {
  AS_PLAYER,
  ask,
  assertNoFrameErrors,
  click,
  clickAt,
  pointAt,
  targetOf,
  waitFor,
  windowPoint,
} from "./player.ts";

const browser = useBrowser();

/** In a trade, item actions lie a quarter of a second apart. */
const UPDATES_BETWEEN_ITEMS = 16;

/** Lets a page's game server answer only at `deliver`, once `isHeld` is set. */
function heldAnswers() {
  const answers: (() => void)[] = [];
  const line = {
    isHeld: false,
    answers,
    deliver: () => answers.splice(0).forEach((send) => send()),
    prepare: (page: Page) =>
      page.routeWebSocket(/q9gs$/, (socket) => {
        socket.connectToServer().onMessage((answer) => {
          answers.push(() => socket.send(answer));
          if (!line.isHeld) line.deliver();
        });
      }),
  };
  return line;
}

test("two players see each other, chat, form a party, and trade an item for gold", async () => {
  const service = await browser.service();
  const line = heldAnswers();
  const [anna, bert] = await Promise.all([
    browser.open({ ...AS_PLAYER, prepare: line.prepare }),
    browser.open(AS_PLAYER),
  ]);
  await Promise.all([signUp(anna, "anna", "sorceress", "Ysolde"), signUp(bert, "bert", "barbarian", "Ulf")]);
  await playOnline(anna, "create", "forge");
  await playOnline(bert, "join", "forge");
  const { server } = service.world().games.find("forge")!;
  const heroes = [...server.game.heroes];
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

  const gifts = ["hp1", "hp1", "hp1"].map((code) => give(server, { hero: ysolde! }, code));
  await waitFor(anna, (shell, last) => shell.carriedItems.some(({ id }) => id === last), gifts.at(-1)!.guid);
  const clicks: { x: number; y: number }[] = [];
  for (const [column, { bits }] of gifts.entries()) {
    clicks.push(await windowPoint(anna, await targetOf(anna, "inventoryGrid", `${bits.x},${bits.y}`)));
    clicks.push(await windowPoint(anna, await targetOf(anna, "tradeGrid", `${2 * column},1`)));
  }
  // From here on her time passes only as the test asks for it: on a machine that stands still, her page would take a late
  // answer for a refusal.
  await injectModule(anna, "play/soak/in-page/clock.ts");
  await anna.evaluate(() => window.holdClock!());
  await untilSeen(anna);
  line.isHeld = true;
  for (const point of clicks) {
    await anna.evaluate(({ x, y }) => {
      const press = { clientX: x, clientY: y, buttons: 1, bubbles: true };
      for (const type of ["pointerdown", "pointerup"]) {
        document.getElementById("game")!.dispatchEvent(new PointerEvent(type, press));
      }
    }, point);
    await anna.evaluate((updates) => window.heldClock!.pass(updates), UPDATES_BETWEEN_ITEMS);
  }
  line.isHeld = false;
  line.deliver();
  await waitFor(
    bert,
    (shell, [page, count]) => shell.carriedItems.filter(({ invPage }) => invPage === page).length === count,
    [ITEM_PAGE.partnerOffer, gifts.length],
  );
  const offered = await waitFor(bert, (shell) => shell.tradeEvidence.drawn?.panel?.theirs.items[0]);
  await pointAt(bert, [offered.left + 5, offered.top + 5]);
  for (const page of [anna, bert]) {
    await waitFor(page, (shell) => shell.inventoryPanelEvidence?.tooltip?.lines[0] === "Healing Draught");
  }
  await click(bert, "stashGold", "deposit");
  await bert.keyboard.type("120\n");
  await waitFor(anna, (shell) => shell.tradeEvidence.drawn?.theirGold === 120);
  await click(anna, "trade", "accept");
  const takers = await ask(anna, (shell) => shell.clickDispatchEvidence().by);
  assert.equal(takers.trade, 1, "a press with a sound of its own makes no click");
  // Her accept outlasts a look at the message log.
  await anna.keyboard.press("m");
  await click(anna, "messageLog", "close");
  await waitFor(bert, (shell) => shell.tradeEvidence.drawn?.panel?.marks.theirs.tint);
  await click(bert, "trade", "accept");

  for (const page of [anna, bert]) {
    await waitFor(page, (shell) => !shell.tradeEvidence.drawn);
    await assertNoFrameErrors(page);
  }
  assert.deepEqual(
    gifts.map(({ guid }) => [ysolde!.items.has(guid), ulf!.items.has(guid)]),
    gifts.map(() => [false, true]),
  );
  assert.deepEqual([ysolde!.stats.get(STAT.gold), ulf!.stats.get(STAT.gold)], [120, 180]);
});
