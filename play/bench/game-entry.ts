/** The longest task between OK on the character screen and the first frame of the world. */
import type { Benchmark } from "./benchmark.ts";
import { enterGame, ms, openSelection } from "./game-page.ts";
import { gameWithLargeTables } from "./large-game.ts";
import { serveSite } from "./page.ts";
import { startSlowLine } from "./slow-line.ts";

/** The browser reports no task that is shorter. */
const SHORTEST_REPORTED_MS = 50;
const MEGABITS = 10_000;

async function longestTask(host?: string) {
  const page = await openSelection(undefined, host);
  const watch = await page.evaluateHandle(() => {
    const seen = { clickedAt: 0, tasks: [] as PerformanceEntry[] };
    addEventListener("pointerup", ({ timeStamp }) => Object.assign(seen, { clickedAt: timeStamp }), true);
    new PerformanceObserver((list) => seen.tasks.push(...list.getEntries())).observe({ type: "longtask" });
    return seen;
  });
  await enterGame(page);
  // A task is reported after it has ended.
  await page.waitForFunction(() => window.benchTimes.frames.length > 5);
  const { total, tasks } = await watch.evaluate(({ clickedAt, tasks }) => {
    const end = window.benchTimes.firstEnd!;
    const during = tasks.filter(({ startTime, duration }) => startTime + duration > clickedAt && startTime < end);
    return { total: end - clickedAt, tasks: during.map(({ duration }) => duration) };
  });
  return {
    value: Math.max(SHORTEST_REPORTED_MS, ...tasks),
    remark: `${ms(total)} in all; tasks over ${SHORTEST_REPORTED_MS} ms: ${tasks.join(", ") || "none"}`,
  };
}

export const gameEntries: readonly Benchmark[] = [
  { name: "game entry, longest task", unit: "ms", aim: 100, measure: () => longestTask() },
  {
    name: "game entry with large tables",
    unit: "ms, longest task",
    aim: 100,
    async measure() {
      const line = await startSlowLine((await serveSite()).address, MEGABITS, gameWithLargeTables());
      return longestTask(line.address).finally(line.close);
    },
  },
];
