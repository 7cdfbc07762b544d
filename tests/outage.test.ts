/** What happens under a game: its network fails for a while, or its host gets other files. */
import assert from "node:assert/strict";
import { appendFileSync, cpSync, readdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import type { OutgoingHttpHeaders, ServerResponse } from "node:http";
import { join } from "node:path";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { RANGE_ADDRESSES } from "../engine/streamfs/protocol.ts";
import { scratchFolder } from "../play/scratch-folder.ts";
import { startServer } from "../play/server.ts";
import { makeSampleFiles } from "../sample/make.ts";
import { NEEDED_FILES } from "../site/files/archive-roles.ts";
import { SKAR_CONFIG_URL } from "../site/online/skar-servers.ts";
import { cutArchives, FAILURES, restoreArchives } from "./archive-line.ts";
import { useBrowser } from "./browser.ts";
import {
  AS_PLAYER,
  ask,
  assertNoFrameErrors,
  click,
  clickAt,
  clickUntil,
  playSavedHero,
  roadEast,
  startNewHero,
  targetOf,
  toMenu,
  waitFor,
} from "./player.ts";

const { open, folders } = useBrowser();

const untilAlert = (page: Page, text: string) =>
  waitFor(page, (_, text) => document.getElementById("frontdoor-error")!.textContent === text, text);

const ticksAndLife = (page: Page) => ask(page, (shell) => [shell.engineTicks, shell.snapshot!.player.hp]);

/** Runs along the road until the hero has to stop, since a picture of him isn't there. */
async function runUntilStill(page: Page): Promise<void> {
  await page.keyboard.press("r");
  for (
    let before: number[] = [], now = await ticksAndLife(page);
    before[0] !== now[0];
    now = await ticksAndLife(page)
  ) {
    before = now;
    const ahead = await ask(page, ({ snapshot, project }) => project(snapshot!.player.x + 12, snapshot!.player.y));
    // A click lasts for several ticks.
    await clickAt(page, ahead);
  }
}

for (const failure of FAILURES) {
  test(`a game stands still while its files meet with ${failure}, and goes on when they come`, async () => {
    const page = await open({ ...AS_PLAYER, query: "?as=player&seed=7" });
    await startNewHero(page, "barbarian", "Ulf");
    const east = await roadEast(page);
    await cutArchives(page, failure);
    await runUntilStill(page);
    const before = await ticksAndLife(page);
    const alert = "The game's files can't be fetched: ";
    await waitFor(page, (_, text) => document.getElementById("frontdoor-error")!.textContent!.startsWith(text), alert);

    // The way out is open.
    await page.keyboard.press("Escape");
    await targetOf(page, "gameMenu", "SAVE AND EXIT GAME");
    await page.keyboard.press("Escape");
    assert.deepEqual(await ticksAndLife(page), before);
    assert.equal(await page.evaluate(() => StreamFS.stats().stallMs), 0, "the page itself never stands still");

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
    while (!(await ask(page, (shell) => shell.gameMenuEvidence.open))) await page.keyboard.press("Escape");
    await click(page, "gameMenu", "OPTIONS");
    await click(page, "gameMenu", "CONFIGURE CONTROLS");
    await waitFor(page, (shell) => shell.configureControlsEvidence.open);
    await assertNoFrameErrors(page);
  });
}

/** The original has long runs of zeros, and of no other byte. */
const CHANGED = 0xee;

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

  replace(new Uint8Array(content.length).fill(CHANGED));
  const refused = await page.evaluate(
    async ([size, changed]) => {
      const path = "/retail/q9data.mpq";
      const errors: string[] = [];
      for (let at = 0; at < size; at += 500_000) {
        const error = await StreamFS.fetched(path, at, 1000).catch(({ message }: Error) => message);
        if (error) errors.push(error);
        else if (StreamFS.readAt(path, at, 1000).every((byte) => byte === changed)) errors.push(`mixed at ${at}`);
      }
      return [...new Set(errors)];
    },
    [content.length, CHANGED] as const,
  );
  assert.deepEqual(refused, [
    "streamfs: read failed retail/q9data.mpq (the file has moved or changed; reload the page)",
  ]);
  await untilAlert(page, "q9data.mpq can't be read: it has moved or changed. Reload the page.");

  replace(content);
  await page.reload();
  await toMenu(page);
  await click(page, "title", "SINGLE PLAYER");
  await playSavedHero(page, "Ulf");
});

test("an open page says that its site was updated, and after a reload its visitor plays the new version", async (t) => {
  const site = scratchFolder();
  for (const folder of [...folders()].reverse()) cpSync(folder, site, { recursive: true });
  const region = { region: "Local", host: "nobody", ws: "ws://127.0.0.1:1/skrn" };
  writeFileSync(join(site, SKAR_CONFIG_URL), JSON.stringify({ servers: [region] }));
  const { server, address } = await startServer({ folders: [site], host: "127.0.0.1", port: 0 });
  t.after(() => server.close());
  // Like most hosts, it doesn't tell browsers to ask again for what they have kept.
  server.prependListener("request", (_, answer: ServerResponse) => {
    const writeHead = answer.writeHead.bind(answer);
    answer.writeHead = (status: number, headers?: unknown) => {
      const { "cache-control": _, [RANGE_ADDRESSES]: __, ...others } = headers as OutgoingHttpHeaders;
      return writeHead(status, { ...others, "last-modified": new Date(0).toUTCString() });
    };
  });
  const page = await open({ ...AS_PLAYER, host: address });
  await toMenu(page);
  await targetOf(page, "title", "GATEWAY");

  const [version] = readdirSync(join(site, "scripts")) as [string];
  renameSync(join(site, "scripts", version), join(site, "scripts/next"));
  const index = join(site, "index.html");
  writeFileSync(index, readFileSync(index, "utf8").replaceAll(version, "next"));

  await click(page, "title", "SKARNHOLD");
  await untilAlert(page, "This site has been updated. Reload the page.");
  for (const name of NEEDED_FILES) appendFileSync(join(site, "retail", name), "more");
  await page.reload();
  await startNewHero(page);
  await untilAlert(page, "");
});
