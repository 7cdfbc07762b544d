/** One tick with four players among 300 monsters: the server, its packets and every player's client state. */
import { createCrowd } from "../../engine/testing/crowd.ts";
import { sampleGameData } from "../../engine/testing/sample-game.ts";
import { TICK_MS } from "../../site/lib/game-tick.ts";
import type { Benchmark } from "./benchmark.ts";
import { millisecondsOf, ROUNDS } from "./stopwatch.ts";

export const crowdedGame: Benchmark = {
  name: "game tick in a crowd",
  unit: "% of its 40 ms",
  aim: 5,
  async measure() {
    const crowd = createCrowd(await sampleGameData(), { players: 4, monsters: 300 });
    let best = Infinity;
    for (let round = 0; round < ROUNDS; round++) best = Math.min(best, await millisecondsOf(crowd.tick, 100));
    return (100 * best) / TICK_MS;
  },
};
