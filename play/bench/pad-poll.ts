/** What one poll of the gamepad layer costs at 1920 × 1080 with the inventory and the stash open, and without a pad. */

import { STASH } from "../../engine/testing/sample-ids.ts";
import { STEP } from "../../site/lib/game-clock.ts";
import { padWith } from "../../site/pad/testing/pads.ts";
import { clickUntil, inGame } from "../../tests/player.ts";
import type { Benchmark } from "./benchmark.ts";
import { openPage } from "./page.ts";

const POLLS = 500;

async function shareOfFrame(withPad: boolean): Promise<number> {
  const page = await openPage("?play=1&seed=7&fill=1", { width: 1920, height: 1080 });
  await inGame(page);
  await clickUntil(
    page,
    (shell, stash) => shell.snapshot!.objects.filter(({ classId }) => classId === stash),
    (shell) => shell.uiTargets().stashGrid && shell.uiTargets().inventoryGrid,
    STASH,
  );
  const milliseconds = await page.evaluate(
    ({ pad, polls }) => {
      if (pad) navigator.getGamepads = () => [pad as Gamepad];
      const controller = window.__q9Controller!;
      const start = performance.now();
      for (let i = 0; i < polls; i++) controller.poll();
      const elapsed = performance.now() - start;
      if (pad && controller.evidence.mode !== "panel") throw new Error("the pad is not in the panels");
      return elapsed / polls;
    },
    { pad: withPad ? padWith([]) : null, polls: POLLS },
  );
  return (100 * milliseconds) / STEP;
}

const unit = "% of a 60 Hz frame";

export const padPolls: readonly Benchmark[] = [
  { name: "pad poll", unit, aim: 25, measure: () => shareOfFrame(true) },
  { name: "pad poll without a pad", unit, aim: 0.1, measure: () => shareOfFrame(false) },
];
