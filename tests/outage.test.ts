/** What happens under a game: its network fails for a while, or its host gets other archives. */
import assert from "node:assert/strict";
import { cpSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { SMITH } from "../engine/testing/sample-ids.ts";
import { scratchFolder } from "../play/scratch-folder.ts";
import { startServer } from "../play/server.ts";
import { makeSampleFiles } from "../sample/make.ts";
import { cutArchives, restoreArchives } from "./archive-line.ts";
import { useBrowser } from "./browser.ts";
import {
  AS_PLAYER,
  ask,
  click,
  clickUntil,
  leaveTown,
  playSavedHero,
  roadEast,
  startNewHero,
  talkTo,
  toMenu,
  waitFor,
} from "./player.ts";

const { open, folders } = useBrowser();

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

test("no piece of an archive that has changed comes into a running game, whose hero plays on after a reload", async (t) => {
  const own = scratchFolder();
  cpSync(join(await makeSampleFiles(), "retail"), join(own, "retail"), { recursive: true });
  const { server, address } = await startServer({ folders: [own, ...folders()], host: "127.0.0.1", port: 0 });
  t.after(() => server.close());
  const archive = join(own, "retail/q9data.mpq");
  const content = readFileSync(archive);
  const replace = (bytes: Uint8Array) => {
    writeFileSync(join(own, "new"), bytes);
    renameSync(join(own, "new"), archive);
  };
  const page = await open({ ...AS_PLAYER, host: address });
  await startNewHero(page);

  replace(new Uint8Array(content.length));
  const refused = await page.evaluate(async (size) => {
    const path = "/retail/q9data.mpq";
    const errors: string[] = [];
    for (let at = 0; at < size; at += 500_000) {
      const error = await StreamFS.fetched(path, at, 1000).catch(({ message }: Error) => message);
      if (error) errors.push(error);
      else if (StreamFS.readAt(path, at, 1000).every((byte) => byte === 0)) errors.push(`mixed at ${at}`);
    }
    return [...new Set(errors)];
  }, content.length);
  assert.deepEqual(refused, [
    "streamfs: read failed retail/q9data.mpq (the file has moved or changed; reload the page)",
  ]);
  const alert = "q9data.mpq can't be read: it has moved or changed. Reload the page.";
  await waitFor(page, (_, text) => document.getElementById("frontdoor-error")!.textContent === text, alert);

  replace(content);
  await page.reload();
  await toMenu(page);
  await click(page, "title", "SINGLE PLAYER");
  await playSavedHero(page, "Ulf");
});
