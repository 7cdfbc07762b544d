/** A finger that hits a control stays on it: in every panel, on the smallest phones. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { CDPSession, Page } from "playwright-core";
import { hire, makeOffers } from "../engine/server/hirelings.ts";
import { give, newPlayer } from "../engine/testing/player.ts";
import { sampleGameData, sampleServer } from "../engine/testing/sample-game.ts";
import { SMITH, WAYPOINT } from "../engine/testing/sample-ids.ts";
import { STAT } from "../site/engine/packets/server-packets.ts";
import { useBrowser } from "./browser.ts";
import {
  ask,
  assertNoFrameErrors,
  click,
  clickUntil,
  importHero,
  openStash,
  playSavedHero,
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

const PHONES = [
  [812, 375],
  [667, 375],
] as const;

async function turnTo(page: Page, phone: CDPSession, [width, height]: (typeof PHONES)[number]): Promise<void> {
  await phone.send("Emulation.setDeviceMetricsOverride", { width, height, deviceScaleFactor: 2, mobile: true });
  await waitFor(page, (_, wide) => window.__q9TouchInput!.canvas.getBoundingClientRect().width === wide, width);
  await ask(page, (shell) => shell.renderNow());
}

/** Looks at the whole canvas, point by point, and at the middle of each control that a controller goes to. */
const surveyFingers = (page: Page) =>
  ask(page, (shell) => {
    const { aim, canvas } = window.__q9TouchInput!;
    const pointsIn = (value: unknown): (readonly [number, number])[] => {
      if (typeof value !== "object" || value === null) return [];
      const isPoint = Array.isArray(value) && value.length === 2 && typeof value[0] === "number";
      return isPoint ? [value as unknown as [number, number]] : Object.values(value).flatMap(pointsIn);
    };
    const { skillSelect, ...targets } = shell.uiTargets();
    const isDialogUp = shell.coverAt(0, 0) === "modal";
    const middles = pointsIn(isDialogUp ? targets : { skillSelect, targets });
    const hits: (readonly [number, number])[] = [];
    for (let y = 2; y < canvas.height; y += 5) {
      for (let x = 2; x < canvas.width; x += 5) if (shell.isOnPressTarget(x, y)) hits.push([x, y]);
    }
    return {
      hits: hits.length,
      moved: hits.filter(([x, y]) => aim(x, y).join() !== [x, y].join()),
      unknown: middles.filter(([x, y]) => !shell.isOnPressTarget(x, y)),
    };
  });

/** The keys that open each view; Escape closes it. */
const VIEWS = [["c", "i"], ["q", "t"], ["o"], ["p"], ["h"], ["Escape"]];

test("a finger on a control stays there", async () => {
  const page = await open({ ...PHONE, query: "?as=player&seed=7" });
  const phone = await page.context().newCDPSession(page);
  async function survey(view: string): Promise<void> {
    for (const size of PHONES) {
      await turnTo(page, phone, size);
      const { hits, ...faults } = await surveyFingers(page);
      assert.ok(hits > 0, view);
      assert.deepEqual(faults, { moved: [], unknown: [] }, `${view} at ${size.join(" × ")}`);
    }
  }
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
  await page.keyboard.press("Space");
  await clickUntil(
    page,
    (shell, id) => shell.snapshot!.objects.filter(({ classId }) => classId === id),
    (shell) => shell.waypointEvidence.open,
    WAYPOINT,
  );
  await survey("waypoint");
  await page.keyboard.press("Space");
  await clickUntil(
    page,
    (shell, id) => shell.snapshot!.entities.filter(({ classId }) => classId === id),
    (shell) => shell.npcPanelEvidence.open,
    SMITH,
  );
  await survey("conversation");
  await click(page, "npcMenu", "trade");
  await waitFor(page, (shell) => Object.values(shell.uiTargets().shop ?? {})[0]);
  await survey("shop");
  await assertNoFrameErrors(page);
});
