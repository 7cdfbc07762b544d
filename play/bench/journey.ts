/** How even the frames are on a run from the town through the field into the crypt, with all its art still unread. */
import assert from "node:assert/strict";
import { findUnit } from "../../engine/testing/player.ts";
import { routeBetween } from "../../engine/testing/routes.ts";
import { CRYPT } from "../../engine/testing/sample-ids.ts";
import { assertNoFrameErrors, clickUntil, waitTicks } from "../../tests/player.ts";
import type { Benchmark } from "./benchmark.ts";
import { enterGame, heroInTown, median, ms, openSelection, percentile } from "./game-page.ts";

/** The hero clicks this many subtiles ahead on her route. */
const LOOK_AHEAD = 14;
const TICKS_IN_CRYPT = 50;

async function routeToCrypt() {
  const { server, hero } = await heroInTown();
  const stair = findUnit(server, "exit", ({ destination }) => destination === CRYPT);
  const route = routeBetween(server.game.ground, hero.at, stair.at);
  assert.ok(route.length > 0, "no route leads to the crypt");
  return [...route, stair.at];
}

async function runToCrypt(): Promise<readonly number[]> {
  const route = await routeToCrypt();
  const page = await openSelection();
  await enterGame(page);
  await page.keyboard.press("r");
  await page.evaluate(() => window.benchRecord(false));
  await clickUntil(
    page,
    (shell, { route, ahead }) => {
      const hero = shell.snapshot!.player;
      const distances = route.map(({ x, y }) => Math.hypot(x - hero.x, y - hero.y));
      const nearest = distances.indexOf(Math.min(...distances));
      return [route[Math.min(nearest + ahead, route.length - 1)]!];
    },
    (shell, { level }) => shell.snapshot?.level === level,
    { route, ahead: LOOK_AHEAD, level: CRYPT },
  );
  await waitTicks(page, TICKS_IN_CRYPT);
  await assertNoFrameErrors(page);
  return page.evaluate(() => window.benchTimes.frames);
}

let run: Promise<readonly number[]> | undefined;

/** One run serves both benchmarks. */
function frameTimes(): Promise<readonly number[]> {
  run ??= runToCrypt();
  return run;
}

export const journey: readonly Benchmark[] = [
  {
    name: "journey, 99th percentile",
    unit: "median frames",
    aim: 3,
    async measure() {
      const frames = await frameTimes();
      const [slow, usual] = [percentile(frames, 0.99), median(frames)];
      return { value: slow / usual, remark: `${ms(slow)} against ${ms(usual)}, ${frames.length} frames` };
    },
  },
  { name: "journey, longest frame", unit: "ms", aim: 100, measure: async () => Math.max(...(await frameTimes())) },
];
