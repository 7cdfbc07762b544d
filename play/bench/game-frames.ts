/** The median frame of a game in a crowded town, with HUD and sound, against a read-back and write of its canvas. */
import assert from "node:assert/strict";
import type { Page } from "playwright-core";
import { CINDER_DART } from "../../engine/testing/sample-ids.ts";
import { untilSeen } from "../../tests/hands.ts";
import { ask, assertNoFrameErrors, openStash, pointAt, targetOf, waitFor, waitTicks } from "../../tests/player.ts";
import type { Benchmark } from "./benchmark.ts";
import { enterGame, median, ms, openSelection } from "./game-page.ts";

const UNITS = 60;
const ITEMS = 120;
const WARM_UP_FRAMES = 40;
const FRAMES = 120;
/** How far the hero walks from her start before she turns round, in subtiles. */
const PACE = 4;

interface Scene {
  readonly name: string;
  readonly aim: number;
  readonly viewport: { readonly width: number; readonly height: number };
  /** Sets the scene up, and returns one step of what the player does while the frames are timed. */
  begin(page: Page): Promise<() => Promise<void>>;
}

async function addPeople(page: Page): Promise<void> {
  await page.evaluate((count) => window.benchAddPeople(count), UNITS);
  await waitFor(page, (shell, count) => shell.snapshot!.entities.length >= count, UNITS);
}

async function walk(page: Page) {
  await addPeople(page);
  const start = await ask(page, (shell) => shell.snapshot!.player);
  let side = 1;
  return async () => {
    side = -side;
    // A click would land on one of the people and start a conversation.
    await ask(page, (shell, { x, y }) => shell.walkTo(x, y, 1), { x: start.x + side * PACE, y: start.y });
    await waitTicks(page, 15);
    const drawn = await ask(page, (shell) => shell.unitDrawEvidence.filter(({ celWidth }) => celWidth).length);
    assert.ok(drawn >= UNITS, `only ${drawn} units are in view`);
  };
}

async function browseItems(page: Page) {
  await openStash(page);
  await addPeople(page);
  await page.keyboard.press("Tab");
  await pointAt(page, await targetOf(page, "inventoryGrid", "4,1"));
  return async () => {
    await waitTicks(page, 15);
    await waitFor(
      page,
      (shell) => shell.stashEvidence.drawn && shell.automapEvidence.drawn && shell.inventoryPanelEvidence?.tooltip,
    );
  };
}

async function browseSkills(page: Page) {
  await addPeople(page);
  await page.keyboard.press("c");
  await page.keyboard.press("t");
  await pointAt(page, await targetOf(page, "skills", String(CINDER_DART)));
  return async () => {
    await waitTicks(page, 15);
    await waitFor(page, (shell) => shell.characterPanelEvidence && shell.skillPanelEvidence?.plate);
  };
}

async function showItems(page: Page) {
  await page.evaluate((count) => window.benchDropItems(count), ITEMS);
  // A key does nothing before its player has seen the game.
  await untilSeen(page);
  await page.keyboard.down("Alt");
  return async () => {
    await waitTicks(page, 15);
    await waitFor(page, (shell) => shell.heldControlEvidence.shownItems.length > 0);
  };
}

const SMALL = { width: 800, height: 600 };

const SCENES: readonly Scene[] = [
  { name: "town frame, 800 × 600", aim: 6, viewport: SMALL, begin: walk },
  { name: "town frame, 1920 × 1080", aim: 6, viewport: { width: 1920, height: 1080 }, begin: walk },
  { name: "frame with stash and automap", aim: 9, viewport: SMALL, begin: browseItems },
  { name: "frame with skill tree", aim: 9, viewport: SMALL, begin: browseSkills },
  { name: "frame with 120 item names", aim: 2.5, viewport: SMALL, begin: showItems },
];

async function timeFrames(page: Page, step: () => Promise<void>, count: number) {
  await page.evaluate(() => window.benchRecord(true));
  while ((await page.evaluate(() => window.benchTimes.frames.length)) < count) await step();
  return page.evaluate(() => window.benchTimes);
}

export const gameFrames: readonly Benchmark[] = SCENES.map(({ name, aim, viewport, begin }) => ({
  name,
  unit: "read-backs and writes",
  aim,
  async measure() {
    const page = await openSelection(viewport);
    await enterGame(page);
    const step = await begin(page);
    await timeFrames(page, step, WARM_UP_FRAMES);
    const { frames, baselines } = await timeFrames(page, step, FRAMES);
    await assertNoFrameErrors(page);
    const [frame, baseline] = [median(frames), median(baselines)];
    const size = await page.$eval("canvas#game", ({ width, height }: HTMLCanvasElement) => `${width} × ${height}`);
    return { value: frame / baseline, remark: `${ms(frame)} against ${ms(baseline)}, canvas ${size}` };
  },
}));
