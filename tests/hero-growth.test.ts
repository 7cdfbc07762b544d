/** A hero grows on the player's path: a quest, a waypoint, a level, its points, a hotkey, and keys of his own. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { hire, makeOffers } from "../engine/server/hirelings.ts";
import { setQuestStage } from "../engine/server/quest-record.ts";
import { newPlayer } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { ATTACK, CINDER_DART, FIELD, WARDEN, WAYPOINT } from "../engine/testing/sample-ids.ts";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { PLAYER_CLASS } from "../site/engine/values.ts";
import { CONFIGURE_CONTROLS_LAYOUT, lineY } from "../site/panels/controls/controls-layout.ts";
import { useBrowser } from "./browser.ts";
import {
  AS_PLAYER,
  ask,
  assertNoFrameErrors,
  click,
  clickAt,
  clickUntil,
  importHero,
  playSavedHero,
  pointAt,
  talkTo,
  targetOf,
  toMenu,
  waitFor,
  waitTicks,
} from "./player.ts";

const { open } = useBrowser();
const data = await sampleGameData();

/** A sorceress with a hireling and the field's waypoint, who has slain the quest's foe and is one kill short of level 2. */
function apprentice(): Uint8Array {
  const server = sampleServer(data);
  const { hero } = newPlayer(server, "Ilka", { playerClass: PLAYER_CLASS.Sorceress });
  hero.stats.set(STAT.experience, 499).set(STAT.gold, 5000);
  hero.stats.set(STAT.lifeMax, 900 << 8).set(STAT.life, 900 << 8);
  hero.waypoints[0]![0]! |= 0b11;
  hire(server.game, hero, makeOffers(server.game, hero)[0]);
  setQuestStage(server.game, hero, "slain");
  return server.saveHero(hero);
}

async function finishQuest(page: Page): Promise<void> {
  await page.keyboard.press("q");
  const before = await waitFor(page, (shell) => shell.questEvidence);
  assert.deepEqual([before.statuses[0], before.selected, before.tabs], ["progress", 1, [1]]);
  assert.ok(before.text?.name && before.text.lines.length > 0);
  await click(page, "quest", "close");
  await waitFor(page, (shell) => !shell.questEvidence);

  await talkTo(page, WARDEN, (shell, classId) => shell.npcPanelEvidence.classId === classId);
  while ((await ask(page, (shell) => shell.npcPanelEvidence.classId)) === WARDEN) {
    await page.keyboard.press("Escape");
    await waitTicks(page, 3);
  }
  await page.keyboard.press("q");
  await waitFor(page, (shell) => shell.questEvidence?.statuses[0] === "done");
  await click(page, "quest", "tab2");
  await waitFor(page, (shell) => shell.questEvidence?.act === 2);
  await page.keyboard.press("Escape");
}

async function travelToField(page: Page): Promise<void> {
  await clickUntil(
    page,
    (shell, classId) => shell.snapshot!.objects.filter((object) => object.classId === classId),
    (shell) => shell.waypointEvidence.open,
    WAYPOINT,
  );
  await click(page, "waypoint", "row0");
  await waitFor(page, (shell, level) => shell.snapshot!.level === level && !shell.waypointEvidence.open, FIELD);
}

async function spendStatPoints(page: Page): Promise<void> {
  const before = await waitFor(page, (shell) => shell.advancement);
  await page.keyboard.press("c");
  await click(page, "character", String(STAT.strength));
  await waitFor(page, (shell, strength) => shell.advancement?.strength === strength, before.strength + 1);
  await page.keyboard.down("Shift");
  await click(page, "character", String(STAT.energy));
  await page.keyboard.up("Shift");
  const { texts, buttons } = await waitFor(page, ({ characterPanelEvidence: drawn }) =>
    drawn?.statPoints === 0 ? drawn : null,
  );
  assert.equal(texts.find(({ key }) => key === "energy")?.text, String(before.energy + before.statPoints - 1));
  assert.deepEqual(buttons, []);
  await page.keyboard.press("c");
}

async function learnAndCast(page: Page): Promise<void> {
  const rightHandHolds = (id: number) =>
    waitFor(page, (shell, id) => shell.skillSelectEvidence.selected?.right === id, id);
  await page.keyboard.press("t");
  await click(page, "skills", String(CINDER_DART));
  await rightHandHolds(CINDER_DART);
  // The plate follows the point although the pointer hasn't moved.
  await waitFor(
    page,
    (shell) => shell.skillPanelEvidence?.plate?.lines.filter(({ kind }) => kind === "header").length === 2,
  );
  await page.keyboard.press("t");

  await click(page, "skillSelect", "right");
  await pointAt(page, await targetOf(page, "skillSelect", "skills", String(CINDER_DART)));
  await page.keyboard.press("F1");
  await waitFor(page, (shell) =>
    shell.skillSelectEvidence.icons?.some(({ labels }) => labels.some(({ text }) => text === "F1")),
  );
  await click(page, "skillSelect", "skills", String(ATTACK));
  await rightHandHolds(ATTACK);
  await page.keyboard.press("F1");
  await rightHandHolds(CINDER_DART);
  await clickAt(page, [600, 200], "right");
  await waitFor(page, (shell) => shell.snapshot!.player.mana < shell.snapshot!.player.manaMax);
}

async function openOptions(page: Page, entry: string): Promise<void> {
  await page.keyboard.press("Escape");
  await click(page, "gameMenu", "OPTIONS");
  await click(page, "gameMenu", entry);
}

async function rebindCharacterScreen(page: Page, key: string): Promise<void> {
  const { columns, buttons, buttonY } = CONFIGURE_CONTROLS_LAYOUT;
  await openOptions(page, "CONFIGURE CONTROLS");
  await waitFor(page, (shell) => shell.configureControlsEvidence.open);
  await clickAt(page, [columns[1] + 20, lineY(0) - 8]);
  await page.keyboard.press(key);
  await clickAt(page, [buttons.Accept, buttonY]);
}

test("a hero finishes a quest, travels, levels up, spends his points, casts by a hotkey and sets up his game", async () => {
  const page = await open({ ...AS_PLAYER, watchReads: true });
  await importHero(page, apprentice());
  await playSavedHero(page, "Ilka");
  await page.keyboard.press("r");
  await finishQuest(page);
  await travelToField(page);
  await clickUntil(
    page,
    (shell) => shell.snapshot!.entities.filter(({ hostile, hp }) => hostile && hp > 0),
    (shell) => shell.advancement?.level === 2,
  );
  await spendStatPoints(page);
  await learnAndCast(page);

  await page.keyboard.press("o");
  const { records } = await waitFor(page, (shell) => shell.hirelingPanelEvidence);
  const [hireling] = await ask(page, (shell) => shell.hirelingRoster);
  assert.ok(records.some((record) => "text" in record && record.text === hireling?.name));
  await page.keyboard.press("Escape");

  await rebindCharacterScreen(page, "j");
  await assertNoFrameErrors(page);
  await page.reload();
  await toMenu(page);
  await click(page, "title", "SINGLE PLAYER");
  await playSavedHero(page, "Ilka");
  await openOptions(page, "VIDEO OPTIONS");
  await click(page, "gameMenu", "resolution");
  await page.waitForFunction(() => (document.getElementById("game") as HTMLCanvasElement).width === 640);
  while (await ask(page, (shell) => shell.gameMenuEvidence.open)) await page.keyboard.press("Escape");
  await page.keyboard.press("j");
  const { scale } = await waitFor(page, (shell) => shell.characterPanelEvidence);
  assert.equal(scale, 0.8);
  await assertNoFrameErrors(page);
});
