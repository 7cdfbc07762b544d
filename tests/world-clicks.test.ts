import assert from "node:assert/strict";
import { test } from "node:test";
import { ITEM_MODE } from "../site/engine/values.ts";
import { FULLER_ENGINE, useBrowser } from "./browser.ts";

const browser = useBrowser();

test("clicks use an object, take the stairs out of the crypt, kill and pick up", async () => {
  const page = await browser.open({ query: "?play=1&seed=7&class=4&level=3", engine: FULLER_ENGINE });
  await page.waitForFunction(() => window.__q9Shell?.fromPackets && !window.__q9Shell.sessionEntering);
  // The test runner's compiler wraps named functions in this helper.
  await page.evaluate("window.__name = (fn) => fn");

  // All in one task, so that the page's own clock adds no ticks in between.
  const result = await page.evaluate((ground) => {
    const shell = window.__q9Shell!;
    const sent = new Set<string | undefined>();
    const lying = () => shell.snapshot!.items.filter(({ mode }) => mode === ground);

    /** Clicks on the nearest target, or towards it while it is off screen, twice a second until `done`. */
    function clickUntil(targets: () => readonly { x: number; y: number }[], done: () => boolean): boolean {
      for (let clicks = 0; clicks < 120 && !done(); clicks++) {
        shell.renderNow();
        const { player } = shell.snapshot!;
        const offsets = targets().map(({ x, y }) => [x - player.x, y - player.y] as const);
        const [dx, dy] = offsets.sort((a, b) => Math.hypot(...a) - Math.hypot(...b))[0] ?? [1, 0];
        const share = Math.min(1, 14 / Math.hypot(dx, dy));
        const [x, y] = shell.project(player.x + dx * share, player.y + dy * share);
        shell.input.pointer(x, y - 8);
        for (let tick = 0; tick < 12; tick++) {
          shell.step();
          shell.refreshView();
          sent.add(shell.realmInputEvidence?.last?.what);
        }
      }
      return done();
    }

    const objects = () => shell.snapshot!.objects.filter(({ selectable }) => selectable);
    const enemies = () => shell.snapshot!.entities.filter(({ hostile, hp }) => hostile && hp > 0);
    const exits = () => shell.snapshot!.warps.filter(({ enabled }) => enabled);
    const used = clickUntil(objects, () => sent.has("object"));
    // Before the fight: a wounded hero might not get back to the stairs.
    const left = clickUntil(exits, () => sent.has("warp") && shell.snapshot!.level === 2);
    const dropped = clickUntil(enemies, () => sent.has("left-skill-unit") && lying().length > 0);
    const loot = lying().map(({ id }) => id);
    const picked = clickUntil(
      lying,
      () => sent.has("pickup") && loot.some((id) => !lying().some((item) => item.id === id)),
    );
    return { used, left, dropped, picked, frameErrors: shell.frameErrors };
  }, ITEM_MODE.ground);
  await page.close();
  assert.deepEqual(result, { used: true, left: true, dropped: true, picked: true, frameErrors: 0 });
});
