/** A visit to every townsperson on the player's path: talk, trade, repair, gamble, hire and travel. */

import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { QUEST } from "../engine/rules/house-rules.ts";
import { setQuestStage } from "../engine/server/quest-record.ts";
import { give, newPlayer } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { PLAYER_MODE } from "../site/engine/values.ts";
import type { ProbeSurface } from "../site/shell/probes/probe-surface.ts";
import { FULLER_ENGINE, useBrowser } from "./browser.ts";
import {
  AS_PLAYER,
  ask,
  assertNoFrameErrors,
  click,
  clickAt,
  clickUntil,
  importHero,
  inGame,
  playSavedHero,
  untilLifted,
  waitFor,
  waitTicks,
} from "./player.ts";

const { open } = useBrowser();
const data = await sampleGameData();

const CLASS = { warden: 146, gambler: 147, smith: 154, carter: 155, captain: 198 };
const IDOL = 30;
const SAVINGS = 100;
const START_GOLD = SAVINGS + QUEST.reward.gold;

/** A hero who has slain the first quest's foe and carries a worn axe. */
function traveller(): Uint8Array {
  const server = sampleServer(data);
  const player = newPlayer(server, "Ilka");
  player.hero.stats.set(STAT.gold, SAVINGS);
  give(server, player, "gax", { durability: 1 });
  setQuestStage(server.game, player.hero, "slain");
  return server.saveHero(player.hero);
}

/** Where the smith has no offer. */
const FREE_SHELF = [360, 380] as const;

const gold = (page: Page) => ask(page, (shell) => shell.npcPanelEvidence.gold);
const goldBelow = (page: Page, amount: number) =>
  waitFor(page, (shell, amount) => shell.npcPanelEvidence.gold < amount, amount);
const modeIs = (page: Page, mode: string) => waitFor(page, (shell, mode) => shell.npcPanelEvidence.mode === mode, mode);

/** Ticks in which a hero reaches a person in sight, and the server opens the conversation. */
const TICKS_TO_TALK = 75;

/** Walks into sight of a person and clicks on him until he talks. People stroll, so a click can miss. */
async function approach(page: Page, classId: number): Promise<void> {
  const people = (shell: ProbeSurface, classId: number) =>
    shell.snapshot!.entities.filter((unit) => unit.classId === classId);
  // The conversation before this one must be over, or it would be taken for this one.
  await modeIs(page, "");
  for (let attempt = 0; attempt < 8; attempt++) {
    await clickUntil(
      page,
      people,
      ({ snapshot }, classId) => {
        const { player, entities } = snapshot!;
        return entities.some(
          (unit) => unit.classId === classId && Math.hypot(unit.x - player.x, unit.y - player.y) < 14,
        );
      },
      classId,
    );
    await waitFor(page, (shell, standing) => standing.includes(shell.snapshot!.mode), [
      PLAYER_MODE.NU,
      PLAYER_MODE.TN,
    ] as number[]);
    await waitTicks(page, 8);
    // A second click would end what the walk's last one has opened.
    if (await ask(page, (shell, classId) => shell.npcPanelEvidence.classId === classId, classId)) return;
    const [person] = await ask(page, people, classId);
    await clickAt(page, await ask(page, (shell, { x, y }) => shell.project(x, y), { x: person!.x, y: person!.y }));
    const end = (await ask(page, (shell) => shell.snapshot!.tick)) + TICKS_TO_TALK;
    const outcome = await waitFor(
      page,
      (shell, { classId, end }) => (shell.npcPanelEvidence.classId === classId ? "talks" : shell.snapshot!.tick > end),
      { classId, end },
    );
    if (outcome === "talks") return;
  }
  assert.fail(`person ${classId} never talked`);
}

async function talkTo(page: Page, classId: number, row: string): Promise<void> {
  await approach(page, classId);
  await click(page, "npcMenu", row);
}

async function clickCarried(page: Page, code: string): Promise<void> {
  const cell = await ask(
    page,
    (shell, code) => {
      const { id } = shell.carriedItems.find((item) => item.code === code)!;
      const { gridX, gridY } = shell.snapshot!.items.find((item) => item.id === id)!;
      return `${gridX},${gridY}`;
    },
    code,
  );
  await click(page, "inventoryGrid", cell);
}

async function firstOffer(page: Page) {
  await waitFor(page, (shell) => shell.npcPanelEvidence.items > 0);
  return waitFor(page, (shell) => Object.values(shell.uiTargets().shop ?? {})[0]?.at);
}

test("a hero talks, trades, repairs, gambles, hires and travels to the second act", async () => {
  const page = await open({ ...AS_PLAYER, engine: FULLER_ENGINE, watchReads: true });
  await importHero(page, traveller());
  await playSavedHero(page, "Ilka");

  // The warden has news: his thanks, which bring the reward and open the road.
  await waitFor(page, (shell) => shell.npcSpeechAlerts.pending.length === 1);
  await approach(page, CLASS.warden);
  await waitFor(page, (shell, line) => shell.npcPanelEvidence.speech === line, QUEST.lines.thanks);
  await waitTicks(page, 5);
  await clickAt(page, [10, 10]);
  await click(page, "npcMenu", "cancel");
  await waitFor(page, (shell, amount) => shell.npcPanelEvidence.gold === amount, START_GOLD);

  await talkTo(page, CLASS.smith, "talk");
  await click(page, "npcMenu", "intro");
  await waitFor(page, (shell) => shell.npcPanelEvidence.speech === 13);
  await waitTicks(page, 5);
  await page.keyboard.press("Escape");
  await modeIs(page, "talk");
  await click(page, "npcMenu", "cancel");

  await talkTo(page, CLASS.smith, "trade");
  await clickAt(page, await firstOffer(page));
  await click(page, "repairConfirm", "no");
  assert.equal(await gold(page), START_GOLD);
  await clickAt(page, await firstOffer(page));
  await page.keyboard.press("Enter");
  await goldBelow(page, START_GOLD);

  const beforeRepair = await gold(page);
  await clickCarried(page, "gax");
  const axe = await untilLifted(page);
  await click(page, "shopButtons", "repair");
  await clickAt(page, FREE_SHELF);
  await click(page, "repairConfirm", "no");
  assert.deepEqual([await gold(page), await ask(page, (shell) => shell.cursorItem)], [beforeRepair, axe]);
  await click(page, "inventoryGrid", "8,0");
  await waitFor(page, (shell) => !shell.cursorItem);

  await click(page, "shopButtons", "repair");
  await clickCarried(page, "gax");
  await click(page, "repairConfirm", "yes");
  await goldBelow(page, beforeRepair);

  const beforeSale = await gold(page);
  await click(page, "shopButtons", "sell");
  await clickCarried(page, "gax");
  await waitFor(page, (shell, amount) => shell.npcPanelEvidence.gold > amount, beforeSale);
  await click(page, "shopButtons", "exit");
  await modeIs(page, "");
  await page.keyboard.press("Escape");

  const beforeHire = await gold(page);
  await talkTo(page, CLASS.captain, "hire");
  await click(page, "npcHire", "0");
  await goldBelow(page, beforeHire);
  await modeIs(page, "");

  // Gambling goes on until the gold runs out.
  await talkTo(page, CLASS.gambler, "gamble");
  for (;;) {
    const before = await gold(page);
    await clickAt(page, await firstOffer(page));
    await click(page, "repairConfirm", "yes");
    await waitFor(
      page,
      (shell, amount) => shell.npcPanelEvidence.gold < amount || shell.npcMenuEvidence.labels,
      before,
    );
    if ((await gold(page)) === before) break;
  }
  assert.deepEqual(await ask(page, (shell) => shell.npcMenuEvidence.labels), ["You have too little gold.", "Continue"]);
  await click(page, "repairConfirm", "continue");
  await page.keyboard.press("i");
  await modeIs(page, "");

  await clickUntil(
    page,
    (shell, classId) => shell.snapshot!.objects.filter((object) => object.classId === classId),
    (shell) => shell.objectSpeech?.text.includes("The stone is warm"),
    IDOL,
  );
  await page.keyboard.press("Escape");
  assert.deepEqual(await ask(page, (shell) => [shell.objectSpeech, shell.gameMenuEvidence.open]), [null, false]);

  await approach(page, CLASS.carter);
  await click(page, "npcMenu", "other");
  await waitFor(page, (shell) => shell.screen === "cinematics" && shell.cinematicsScreenEvidence.film);
  const underFilm = await ask(page, (shell) => shell.entryBannerEvidence.tick);
  await page.keyboard.press("Escape");
  await waitFor(page, (shell) => shell.screen === "game" && shell.snapshot?.level === 40);
  await inGame(page);
  const arrivedAt = await waitFor(page, ({ entryBannerEvidence: banner }) =>
    banner.level === 40 ? banner.arrivedAt : null,
  );
  assert.ok(arrivedAt > underFilm, "the level's name is shown after the film");
  const { played, unmapped } = await ask(page, (shell) => shell.inGameMovieEvidence);
  assert.deepEqual([played.map(({ index }) => index), unmapped], [[2], []]);
  await assertNoFrameErrors(page);
});
