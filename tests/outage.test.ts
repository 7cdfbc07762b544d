/** A network that fails for a while: what the player was about to use works afterwards, without a reload. */
import assert from "node:assert/strict";
import { test } from "node:test";
import { SMITH } from "../engine/testing/sample-ids.ts";
import { cutArchives, restoreArchives } from "./archive-line.ts";
import { useBrowser } from "./browser.ts";
import { AS_PLAYER, ask, click, clickUntil, leaveTown, roadEast, startNewHero, talkTo, waitFor } from "./player.ts";

const { open } = useBrowser();

test("what is first used without a network is there once the network is back", async () => {
  const page = await open({ ...AS_PLAYER, realTime: true, query: "?as=player&seed=7" });
  await startNewHero(page, "barbarian", "Ulf");
  const east = await roadEast(page);
  await page.keyboard.press("r");
  await cutArchives(page);

  // The pictures of the menu and of the townspeople's boxes came with the game.
  await page.keyboard.press("Escape");
  await waitFor(page, (shell) => shell.gameMenuEvidence.open);
  while (await ask(page, (shell) => shell.gameMenuEvidence.open)) await page.keyboard.press("Escape");
  await talkTo(page, SMITH, (shell) => shell.uiTargets().npcMenu);
  await click(page, "npcMenu", "cancel");

  const stalled = () => page.evaluate(() => StreamFS.stats().stallMs);
  const before = await stalled();
  await leaveTown(page, east);
  const stillMs = (await stalled()) - before;
  await restoreArchives(page);

  await clickUntil(
    page,
    (shell, east) => [...shell.snapshot!.entities.filter(({ hostile }) => hostile), east],
    ({ terrainEvidence: { drawn, missing }, snapshot, unitDrawEvidence }) =>
      drawn > 100 &&
      missing === 0 &&
      unitDrawEvidence.some(
        (unit) => unit.drawn && snapshot!.entities.some(({ id, hostile }) => hostile && id === unit.id),
      ),
    east,
  );
  assert.ok(stillMs < 20_000, `the page stood still for ${stillMs} ms`);
  while (!(await ask(page, (shell) => shell.gameMenuEvidence.open))) await page.keyboard.press("Escape");
  await click(page, "gameMenu", "OPTIONS");
  await click(page, "gameMenu", "CONFIGURE CONTROLS");
  await waitFor(page, (shell) => shell.configureControlsEvidence.open);
});
