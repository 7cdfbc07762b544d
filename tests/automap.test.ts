/** The automap, the messages and the Help screen on the player's path. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { FIELD } from "../engine/testing/sample-ids.ts";
import { MA0_CELL, MA0_CHUNK, MA0_FILE } from "../site/engine/records/engine-files.ts";
import { joinBytes } from "../site/lib/record.ts";
import { automapAuxKey } from "../site/saves/side-keys.ts";
import { useBrowser } from "./browser.ts";
import {
  AS_PLAYER,
  ask,
  assertNoFrameErrors,
  click,
  clickAt,
  createHero,
  playSavedHero,
  pointAt,
  saveAndExit,
  startNewHero,
  toMenu,
  waitFor,
} from "./player.ts";

const { open } = useBrowser();
const OLD_CELLS = 20_000;

/** The file of a hero who has explored a lot, in a layer that the test never reaches. */
function longExploredMap(): number[] {
  const cells = Array.from({ length: OLD_CELLS }, (_, i) =>
    MA0_CELL.bytes({ frame: 1, x: 8 * (i % 200), y: 4 * Math.floor(i / 200) }),
  );
  const head = MA0_FILE.bytes({ layers: [...Array(50).fill(0), MA0_FILE.size] });
  return [...joinBytes([head, MA0_CHUNK.bytes({ floorBytes: cells.length * MA0_CELL.size }), ...cells])];
}

async function mapCells(page: Page): Promise<Set<string>> {
  const numbers = await ask(page, (shell) => shell.automapCells());
  return new Set(Array.from({ length: numbers.length / 5 }, (_, i) => numbers.slice(5 * i, 5 * i + 5).join()));
}

async function pointBesideHero(page: Page, dx: number, dy: number): Promise<void> {
  const point = await ask(
    page,
    (shell, [dx, dy]) => shell.project(shell.cameraCentreEvidence.x + dx, shell.cameraCentreEvidence.y + dy),
    [dx, dy] as const,
  );
  await pointAt(page, point);
}

test("a long-explored map comes back whole after Save and Exit and a reload", async () => {
  const page = await open(AS_PLAYER);
  await toMenu(page);
  await click(page, "title", "SINGLE PLAYER");
  await ask(page, (shell, { key, bytes }) => shell.putAuxRaw(key, Uint8Array.from(bytes)), {
    key: automapAuxKey("Ulf"),
    bytes: longExploredMap(),
  });
  await createHero(page, "barbarian", "Ulf");
  const inTown = await mapCells(page);
  assert.ok(inTown.size > OLD_CELLS);

  await pointBesideHero(page, 0, -3);
  await page.mouse.down();
  await pointBesideHero(page, 8, -0.5);
  await waitFor(page, (shell, field) => shell.snapshot!.level === field, FIELD);
  await page.mouse.up();
  await waitFor(page, (shell) => shell.entryBannerEvidence.drawn?.blits.length);
  await page.keyboard.press("Tab");
  await waitFor(page, (shell) => shell.automapEvidence.drawn?.cells && shell.areaNameEvidence.drawn);
  const explored = await mapCells(page);
  assert.ok(explored.size > inTown.size);
  await saveAndExit(page);

  await page.reload();
  await toMenu(page);
  await click(page, "title", "SINGLE PLAYER");
  await playSavedHero(page, "Ulf");
  const loaded = await mapCells(page);
  assert.deepEqual(
    [...explored].filter((cell) => !loaded.has(cell)),
    [],
  );
  await assertNoFrameErrors(page);
  await page.close();
});

test("typed lines reach the log, which scrolls and closes like the Help screen without moving the hero", async () => {
  const page = await open(AS_PLAYER);
  await startNewHero(page);
  await page.keyboard.type(`\nhim\n${"\nx\n".repeat(23)}`);
  assert.equal(await ask(page, (shell) => shell.messageLines[0]), "ÿc4Ulfÿc0: him");
  await waitFor(page, (shell) => shell.postedEvidence);

  await page.keyboard.press("m");
  await clickAt(page, [775, 447]);
  await waitFor(page, (shell) => shell.messageScroll === 1);
  await click(page, "messageLog", "close");
  await page.keyboard.press("n");
  assert.deepEqual(await ask(page, (shell) => [shell.messageVisible, shell.messageLines]), [false, []]);

  await page.keyboard.press("h");
  await waitFor(page, (shell) => shell.helpEvidence);
  await clickAt(page, [300, 300]);
  await click(page, "help", "close");
  assert.equal(await ask(page, (shell) => shell.helpVisible), false);
  const owners = await ask(page, (shell) => shell.clickDispatchEvidence().last.map(({ spent }) => spent));
  assert.deepEqual(owners.slice(-4), ["message-log", "message-log", "help", "help-close"]);
  await assertNoFrameErrors(page);
  await page.close();
});
