/** What files as large as the game's cost: monsters of 16 layers, and songs of four minutes. */
import type { Page } from "playwright-core";
import type { Benchmark } from "./benchmark.ts";
import { enterGame, median, ms, openSelection } from "./game-page.ts";
import { injectModule, openPage, processMegabytes } from "./page.ts";
import { longestTaskOf } from "./task-times.ts";

async function withMonsters(page: Page): Promise<Page> {
  await injectModule(page, "play/bench/large-monsters-in-page.ts");
  return page;
}

async function withSongs(page: Page): Promise<Page> {
  await injectModule(page, "play/bench/songs-in-page.ts");
  return page;
}

const emptyPage = () => openPage("manifest.webmanifest");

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
      const page = await withMonsters(await emptyPage());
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
    measure: async () => megabytesOf(await withMonsters(await emptyPage()), () => window.benchAllMonsters()),
  },
  {
    name: "twelve songs",
    unit: "MB",
    aim: 120,
    measure: async () => megabytesOf(await withSongs(await emptyPage()), () => window.benchSongs()),
  },
  {
    name: "a game after all of these",
    unit: "MB",
    aim: 500,
    async measure() {
      const page = await openSelection();
      await enterGame(page);
      const before = await processMegabytes(page);
      await withSongs(await withMonsters(page));
      await page.evaluate(() => window.benchAllMonsters());
      await page.evaluate(() => window.benchSongs());
      return { value: await processMegabytes(page), remark: `${before.toFixed(0)} MB before them` };
    },
  },
];
