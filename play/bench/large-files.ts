/** What files as large as the game's cost: monsters of 16 layers, and songs of four minutes. */
import type { Page } from "playwright-core";
import { CRYPT, FIELD, HAVEN } from "../../engine/testing/sample-ids.ts";
import { waitTicks } from "../../tests/player.ts";
import { MEGABITS, openWaypoint, TICKS_THERE, travel } from "./arrival.ts";
import type { Benchmark } from "./benchmark.ts";
import { enterGame, median, ms, openSelection } from "./game-page.ts";
import { gameWithLargeLevels, LIBRARIES_IN_USE } from "./large-game.ts";
import { keepNoCopies, openModule, processMegabytes, serveSite } from "./page.ts";
import { startSlowLine } from "./slow-line.ts";
import { longestTaskOf } from "./task-times.ts";

const withMonsters = () => openModule("play/bench/large-monsters-in-page.ts");

/** The large levels of two acts, 22 MB of tiles each, and the way through them from the first town. */
const LEVELS = ["ACT1/OUTDOORS/field.dt1", "ACT1/CRYPT/cave.dt1", "ACT2/Town/port.dt1"];
const JOURNEY = [
  { level: FIELD, tab: "tab1", row: "row0" },
  { level: CRYPT, tab: "tab1", row: "row1" },
  { level: HAVEN, tab: "tab2", row: "row0" },
];

async function megabytesOf(page: Page, work: () => Promise<void>): Promise<number> {
  const before = await processMegabytes(page);
  await page.evaluate(work);
  return (await processMegabytes(page)) - before;
}

export const largeFiles: readonly Benchmark[] = [
  {
    name: "walk among 60 large monsters",
    unit: "ms, longest task",
    aim: 100,
    async measure() {
      const page = await withMonsters();
      let frames: readonly number[] = [];
      const value = await longestTaskOf(page, async () => {
        frames = await page.evaluate(() => window.benchPack());
      });
      return { value, remark: `${ms(median(frames))} a frame` };
    },
  },
  {
    name: "735 large monsters",
    unit: "MB",
    aim: 250,
    measure: async () => megabytesOf(await withMonsters(), () => window.benchAllMonsters()),
  },
  {
    name: "twelve songs",
    unit: "MB",
    aim: 60,
    measure: async () => megabytesOf(await openModule("play/bench/songs-in-page.ts"), () => window.benchSongs()),
  },
  {
    name: "an evening",
    unit: "MB",
    aim: 500,
    async measure() {
      const line = await startSlowLine(
        (await serveSite()).address,
        MEGABITS,
        gameWithLargeLevels(LEVELS, LIBRARIES_IN_USE),
      );
      try {
        const scripts = { "gameplay-shell.js": "play/bench/evening-in-page.ts" };
        const page = await openSelection(undefined, line.address, scripts);
        await keepNoCopies(page);
        await enterGame(page);
        const first = await processMegabytes(page);
        for (const goal of JOURNEY) {
          await openWaypoint(page, goal);
          await travel(page, goal);
          await waitTicks(page, TICKS_THERE);
        }
        const travelled = await processMegabytes(page);
        await page.evaluate(() => window.benchAllMonsters());
        await page.evaluate(() => window.benchSongs());
        const remark = `${first.toFixed(0)} MB in the first town, ${travelled.toFixed(0)} MB after all levels`;
        return { value: await processMegabytes(page), remark };
      } finally {
        line.close();
      }
    },
  },
];
