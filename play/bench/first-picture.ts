/** How long a new visitor waits for the first picture of the first film, and how smoothly a long one plays. */
import type { Page } from "playwright-core";
import type { Benchmark } from "./benchmark.ts";
import { longFilmArchive } from "./long-film.ts";
import { serveSite } from "./page.ts";
import { startSlowLine } from "./slow-line.ts";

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

interface TraceEvent {
  readonly name: string;
  readonly pid: number;
  readonly tid: number;
  readonly args: { readonly name?: string };
  /** When it began, and its processor time, in microseconds. */
  readonly ts: number;
  readonly tdur?: number;
}

/** The longest task of the page's thread, by its processor time, which other programs don't lengthen. */
async function longestTaskOf(page: Page): Promise<number> {
  const browser = page.context().browser()!;
  await browser.startTracing(page, { categories: ["toplevel"] });
  await page.waitForTimeout(WATCHED_MS);
  const { traceEvents }: { traceEvents: TraceEvent[] } = JSON.parse((await browser.stopTracing()).toString());
  const threads = traceEvents
    .filter(({ name, args }) => name === "thread_name" && args.name === "CrRendererMain")
    .map(({ pid, tid }) => `${pid} ${tid}`);
  const all = traceEvents.filter(({ name, pid, tid }) => name.endsWith("RunTask") && threads.includes(`${pid} ${tid}`));
  // The recording itself begins with a long task.
  const began = Math.min(...all.map(({ ts }) => ts));
  const tasks = all.filter(({ ts }) => ts > began + 1e6);
  if (tasks.length === 0) throw new Error("the browser has recorded no task");
  return tasks.reduce((longest, { tdur = 0 }) => Math.max(longest, tdur / 1000), 0);
}

const longestTask: Benchmark = {
  name: "longest task under that film",
  unit: "ms",
  aim: 100,
  measure: async () =>
    visit(1000, await longFilmArchive(LONG_FILM), async (page) => {
      const value = await longestTaskOf(page);
      const { waitedMs } = await page.evaluate(() => window.__q9Shell!.cinematicsEvidence);
      return { value, remark: `the film waited ${waitedMs} ms` };
    }),
};

export const firstPictures: readonly Benchmark[] = [
  firstPicture("first picture of a visit", async () => null),
  firstPicture("first picture of 300 MB", () => longFilmArchive(LONG_FILM)),
  longestTask,
];
