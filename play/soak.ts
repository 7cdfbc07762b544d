/**
 * Plays an hour of game time with random input, as fast as it goes: `npm run soak`, or `npm run soak 20 3` for twenty
 * minutes with the seed 3. Between its games, others are left while they load. It fails on a frame error, when memory
 * still grows after the first ten minutes, and when something leaves the hero without an event that takes it.
 */
import { servePage } from "./browser.ts";
import { assertFlat, startDriver, TICKS_PER_MINUTE, type Usage } from "./soak/driver.ts";
import type { ServerLook } from "./soak/in-page/item-play.ts";
import { eventsOfLosses } from "./soak/item-checks.ts";

const WARM_UP_MINUTES = 10;
const MINUTES_PER_ROW = 5;
/** While they load. */
const GAMES_LEFT_PER_ROW = 5;
/** Room for the caches of decoded art, which still take in the odd new animation, tile or glyph after the warm-up. */
const ALLOWANCE = { heapKB: 4096, buffersKB: 16_384, nodes: 500, listeners: 20, engineKB: 1024 };

const [minutes = 60, seed = 1] = process.argv.slice(2).map(Number);
const served = await servePage();
try {
  const { run, measure } = await startDriver(served, seed);
  const usages: Usage[] = [];
  let lastLook: readonly ServerLook[] = [];
  for (let minute = MINUTES_PER_ROW; minute <= minutes; minute += MINUTES_PER_ROW) {
    for (let left = 0; left < GAMES_LEFT_PER_ROW; left++) await run("leaveLoadingGame");
    await run("enterGame");
    const { looks, ...played } = await run("play", MINUTES_PER_ROW * TICKS_PER_MINUTE);
    const lostBy = new Set(eventsOfLosses([...lastLook, ...looks]));
    lastLook = looks.slice(-1);
    const usage = await measure();
    const row = Object.entries({ minute, ...played, lostBy: [...lostBy], ...usage }).map((pair) => pair.join(" "));
    console.log(row.join("  "));
    if (minute >= WARM_UP_MINUTES) usages.push(usage);
    await run("saveAndExit");
  }
  assertFlat(usages, ALLOWANCE);
  console.log("No frame error, nothing lost without an event, and memory stayed flat.");
} finally {
  await served.close();
}
