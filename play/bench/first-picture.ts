/** How long a new visitor waits for the first picture of the first film, and how smoothly a long one plays. */
import type { Page } from "playwright-core";
import type { Benchmark } from "./benchmark.ts";
import { longFilmArchive } from "./long-film.ts";
import { serveSite } from "./page.ts";
import { startSlowLine } from "./slow-line.ts";
import { longestTaskOf } from "./task-times.ts";

const MEGABITS = 10;
/** 300 MB. */
const LONG_FILM = { seconds: 1000, megabits: 2.4 };
const WATCHED_MS = 20_000;

/** Opens the page over a line, and measures once the first film has a picture. `films` takes the place of its archive. */
async function visit<T>(megabits: number, films: Blob | null, measure: (page: Page, sentBytes: number) => Promise<T>) {
  const { browser, address } = await serveSite();
  const line = await startSlowLine(address, megabits, new Map(films ? [["/retail/q9video.mpq", films]] : []));
  try {
    const page = await (await browser.newContext()).newPage();
    await page.goto(`${line.address}?as=player`, { waitUntil: "commit" });
    await page.waitForFunction(() => window.__q9Shell?.cinematicsEvidence.startedAt, undefined, {
      polling: 50,
      timeout: 0,
    });
    return await measure(page, line.sentBytes());
  } finally {
    line.close();
  }
}

const firstPicture = (name: string, filmsOf: () => Promise<Blob | null>): Benchmark => ({
  name,
  unit: `s at ${MEGABITS} Mbit/s`,
  aim: 10,
  measure: async () =>
    visit(MEGABITS, await filmsOf(), async (page, sentBytes) => ({
      value: (await page.evaluate(() => window.__q9Shell!.cinematicsEvidence.startedAt!)) / 1000,
      remark: `${(sentBytes / 1e6).toFixed(1)} MB sent`,
    })),
});

const longestTask: Benchmark = {
  name: "longest task under that film",
  unit: "ms",
  aim: 100,
  measure: async () =>
    visit(1000, await longFilmArchive(LONG_FILM), async (page) => {
      const value = await longestTaskOf(page, () => page.waitForTimeout(WATCHED_MS));
      const { waitedMs } = await page.evaluate(() => window.__q9Shell!.cinematicsEvidence);
      return { value, remark: `the film waited ${waitedMs} ms` };
    }),
};

export const firstPictures: readonly Benchmark[] = [
  firstPicture("first picture of a visit", async () => null),
  firstPicture("first picture of 300 MB", () => longFilmArchive(LONG_FILM)),
  longestTask,
];
