/** The longest task on the way into a level whose files are as large as the game's own, and were not read ahead. */
import type { Page } from "playwright-core";
import { CRYPT, HAVEN, WAYPOINT } from "../../engine/testing/sample-ids.ts";
import { assertNoFrameErrors, click, clickAt, clickUntil, inGame, waitFor, waitTicks } from "../../tests/player.ts";
import type { Benchmark } from "./benchmark.ts";
import { enterGame, ms, openSelection } from "./game-page.ts";
import { gameWithLargeLevels } from "./large-game.ts";
import { serveSite } from "./page.ts";
import { startSlowLine } from "./slow-line.ts";
import { longestTaskOf } from "./task-times.ts";

export const MEGABITS = 10_000;
export const TICKS_THERE = 50;

export interface Goal {
  readonly level: number;
  /** Where the waypoint menu has it. */
  readonly tab: string;
  readonly row: string;
}

/** Opens the waypoint of the hero's level at the goal's act. */
export async function openWaypoint(page: Page, { tab }: Goal): Promise<void> {
  await clickUntil(
    page,
    (shell, waypoint) => shell.snapshot!.objects.filter(({ classId }) => classId === waypoint),
    (shell) => shell.waypointEvidence.open,
    WAYPOINT,
  );
  await click(page, "waypoint", tab);
}

/** Returns the milliseconds until the first picture there. If it is a film's, that is then skipped. */
export async function travel(page: Page, { level, row }: Goal): Promise<number> {
  const began = performance.now();
  await click(page, "waypoint", row);
  const screen = await waitFor(
    page,
    (shell, level) =>
      shell.snapshot?.level === level &&
      (shell.screen === "cinematics" || (shell.screen === "game" && shell.realmSceneEvidence?.playerDrawn)) &&
      shell.screen,
    level,
  );
  const took = performance.now() - began;
  if (screen === "cinematics") await clickAt(page, [400, 300]);
  await inGame(page);
  return took;
}

const arrival = (name: string, library: string, goal: Goal): Benchmark => ({
  name,
  unit: "ms, longest task",
  aim: 100,
  async measure() {
    const line = await startSlowLine((await serveSite()).address, MEGABITS, gameWithLargeLevels([library]));
    try {
      const page = await openSelection(undefined, line.address);
      await enterGame(page);
      await openWaypoint(page, goal);
      let took = 0;
      const value = await longestTaskOf(page, async () => {
        took = await travel(page, goal);
        await waitTicks(page, TICKS_THERE);
      });
      await assertNoFrameErrors(page);
      return { value, remark: `${ms(took)} from the click to the first picture there` };
    } finally {
      line.close();
    }
  },
});

export const arrivals: readonly Benchmark[] = [
  arrival("arrival by waypoint", "ACT1/CRYPT/cave.dt1", { level: CRYPT, tab: "tab1", row: "row1" }),
  arrival("arrival in another act", "ACT2/Town/port.dt1", { level: HAVEN, tab: "tab2", row: "row0" }),
];
