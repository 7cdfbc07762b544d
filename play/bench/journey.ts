/** How even the frames are on a run from the town through the field into the crypt, with all its art still unread. */
import assert from "node:assert/strict";
import { findUnit } from "../../engine/testing/player.ts";
import { routeBetween } from "../../engine/testing/routes.ts";
import { CRYPT } from "../../engine/testing/sample-ids.ts";
import { ask, assertNoFrameErrors, clickUntil, waitFor, waitTicks } from "../../tests/player.ts";
import type { Benchmark } from "./benchmark.ts";
import { enterGame, heroInTown, median, ms, openSelection, percentile } from "./game-page.ts";

/** The hero clicks at most this many subtiles ahead on her route. */
const LOOK_AHEAD = 12;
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
  while ((await ask(page, (shell) => shell.snapshot!.level)) !== CRYPT) {
    await clickUntil(
      page,
      (shell, { route, ahead }) => {
        const hero = shell.snapshot!.player;
        const distances = route.map(({ x, y }) => Math.hypot(x - hero.x, y - hero.y));
        const nearest = distances.indexOf(Math.min(...distances));
        const next = route.slice(nearest, nearest + ahead + 1);
        // On the way she clicks the ground alone, and nothing that would keep her; the stair is the route's end.
        const target =
          nearest + ahead < route.length ? next.findLast(({ x, y }) => shell.isGroundAt(...shell.project(x, y))) : null;
        return [target ?? next.at(-1)!];
      },
      (shell, { level }) => shell.snapshot?.level === level || shell.waypointEvidence.open,
      { route, ahead: LOOK_AHEAD, level: CRYPT },
    );
    // She ran while the mouse was on its way, and it hit a waypoint after all.
    if (await ask(page, (shell) => shell.waypointEvidence.open)) {
      await page.keyboard.press("Escape");
      await waitFor(page, (shell) => !shell.waypointEvidence.open);
    }
  }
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
