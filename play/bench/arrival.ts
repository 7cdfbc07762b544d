/** The longest task on the way into a level whose files are as large as the game's own, and were not read ahead. */
import { CRYPT, WAYPOINT } from "../../engine/testing/sample-ids.ts";
import { assertNoFrameErrors, click, clickUntil, waitFor, waitTicks } from "../../tests/player.ts";
import type { Benchmark } from "./benchmark.ts";
import { enterGame, ms, openSelection } from "./game-page.ts";
import { gameWithLargeLevel } from "./large-game.ts";
import { serveSite } from "./page.ts";
import { startSlowLine } from "./slow-line.ts";
import { longestTaskOf } from "./task-times.ts";

const MEGABITS = 10_000;
const HAVEN = 40;
const TICKS_THERE = 50;

interface Goal {
  readonly level: number;
  readonly library: string;
  /** Where the waypoint menu has it. */
  readonly tab: string;
  readonly row: string;
}

const arrival = (name: string, { level, library, tab, row }: Goal): Benchmark => ({
  name,
  unit: "ms, longest task",
  aim: 100,
  async measure() {
    const line = await startSlowLine((await serveSite()).address, MEGABITS, gameWithLargeLevel(library));
    try {
      const page = await openSelection(undefined, line.address);
      await enterGame(page);
      await clickUntil(
        page,
        (shell, waypoint) => shell.snapshot!.objects.filter(({ classId }) => classId === waypoint),
        (shell) => shell.waypointEvidence.open,
        WAYPOINT,
      );
      await click(page, "waypoint", tab);
      let took = 0;
      const value = await longestTaskOf(page, async () => {
        const began = performance.now();
        await click(page, "waypoint", row);
        await waitFor(
          page,
          (shell, level) => shell.snapshot?.level === level && shell.realmSceneEvidence?.playerDrawn,
          level,
        );
        took = performance.now() - began;
        await waitTicks(page, TICKS_THERE);
      });
      await assertNoFrameErrors(page);
      return { value, remark: `${ms(took)} from the click to the first frame there` };
    } finally {
      line.close();
    }
  },
});

export const arrivals: readonly Benchmark[] = [
  arrival("arrival by waypoint", { level: CRYPT, library: "ACT1/CRYPT/cave.dt1", tab: "tab1", row: "row1" }),
  arrival("arrival in another act", { level: HAVEN, library: "ACT2/Town/port.dt1", tab: "tab2", row: "row0" }),
];
