/** How long the tasks of a page's thread take, by their processor time, which other programs hardly lengthen. */
import type { Page } from "playwright-core";

interface TraceEvent {
  readonly name: string;
  readonly pid: number;
  readonly tid: number;
  readonly args: { readonly name?: string };
  /** When it began, and its processor time, in microseconds. */
  readonly ts: number;
  readonly tdur?: number;
}

/** The recording itself begins with a long task. */
const LEAD_MS = 1000;

/** The longest task while `act` runs, in milliseconds. */
export async function longestTaskOf(page: Page, act: () => Promise<unknown>): Promise<number> {
  const browser = page.context().browser()!;
  await browser.startTracing(page, { categories: ["toplevel"] });
  await page.waitForTimeout(LEAD_MS);
  await act();
  const { traceEvents }: { traceEvents: TraceEvent[] } = JSON.parse((await browser.stopTracing()).toString());
  const threads = traceEvents
    .filter(({ name, args }) => name === "thread_name" && args.name === "CrRendererMain")
    .map(({ pid, tid }) => `${pid} ${tid}`);
  const all = traceEvents.filter(({ name, pid, tid }) => name.endsWith("RunTask") && threads.includes(`${pid} ${tid}`));
  const began = Math.min(...all.map(({ ts }) => ts));
  const tasks = all.filter(({ ts }) => ts > began + 1000 * LEAD_MS);
  if (tasks.length === 0) throw new Error("the browser has recorded no task");
  return tasks.reduce((longest, { tdur = 0 }) => Math.max(longest, tdur / 1000), 0);
}
