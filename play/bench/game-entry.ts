/** The longest task between OK on the character screen and the first frame of the world. */
import { MEGABITS } from "./arrival.ts";
import type { Benchmark } from "./benchmark.ts";
import { enterGame, ms, openSelection } from "./game-page.ts";
import { gameWithLargeTables } from "./large-game.ts";
import { serveSite } from "./page.ts";
import { startSlowLine } from "./slow-line.ts";
import { longestTaskOf } from "./task-times.ts";

async function longestTask(host?: string) {
  const page = await openSelection(undefined, host);
  let took = 0;
  const value = await longestTaskOf(page, async () => {
    const began = performance.now();
    await enterGame(page);
    took = performance.now() - began;
  });
  return { value, remark: `${ms(took)} in all` };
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
