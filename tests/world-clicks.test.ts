import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { useBrowser } from "./browser.ts";

const browser = useBrowser();

const GROUND = 3;
const MOST_CLICKS = 60;

type Target = "monster" | "object" | "item" | "exit";

/** Clicks on the nearest target of a kind, or towards it while it is off screen, and lets a second pass. */
const clickNearest = (page: Page, kind: Target) =>
  page.evaluate(
    ([kind, ground]) => {
      const shell = window.__q9Shell!;
      shell.renderNow();
      const { player, entities, objects, items, warps } = shell.snapshot!;
      const targets = {
        monster: entities.filter(({ hostile, hp }) => hostile && hp > 0),
        object: objects.filter(({ selectable }) => selectable),
        item: items.filter(({ mode }) => mode === ground),
        exit: warps.filter(({ enabled }) => enabled),
      }[kind].map(({ x, y }) => ({ x, y, distance: Math.hypot(x - player.x, y - player.y) }));
      const target = targets.sort((a, b) => a.distance - b.distance)[0];
      if (!target) throw new Error(`no ${kind} in sight`);
      const share = Math.min(1, 14 / target.distance);
      const [x, y] = shell.project(player.x + (target.x - player.x) * share, player.y + (target.y - player.y) * share);
      shell.input.pointer(x, y - 8);
      const sent: string[] = [];
      for (let tick = 0; tick < 25; tick++) {
        shell.step();
        shell.refreshView();
        sent.push(shell.realmInputEvidence?.last?.what ?? "");
      }
      return sent;
    },
    [kind, GROUND] as const,
  );

async function clickUntil(page: Page, kind: Target, done: (sent: string[]) => Promise<boolean> | boolean) {
  for (let clicks = 0; !(await done(await clickNearest(page, kind))); clicks++) {
    assert.ok(clicks < MOST_CLICKS, `clicks on the ${kind} have no effect`);
  }
}

test("clicks in the crypt use an object, kill, pick up and take the stairs", async () => {
  const page = await browser.open({ query: "?play=1&seed=7&class=4&level=3" });
  await page.waitForFunction(() => window.__q9Shell?.fromPackets && !window.__q9Shell.sessionEntering);
  const snapshot = () => page.evaluate(() => window.__q9Shell!.snapshot!);
  const lying = async () => (await snapshot()).items.filter(({ mode }) => mode === GROUND).length;

  await clickUntil(page, "object", (sent) => sent.includes("object"));
  await clickUntil(page, "monster", async () => (await lying()) > 0);
  const before = await lying();
  await clickUntil(page, "item", async (sent) => sent.includes("pickup") && (await lying()) < before);
  await clickUntil(page, "exit", async () => (await snapshot()).level !== 3);
  assert.equal(await page.evaluate(() => window.__q9Shell!.frameErrors), 0);
});
