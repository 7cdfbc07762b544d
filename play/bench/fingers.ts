/** What the touch layer costs in a game at 1920 × 1080: the longest search for one finger, and an update without any. */
import type { Page } from "playwright-core";
import { STEP } from "../../site/lib/game-clock.ts";
import type { Benchmark } from "./benchmark.ts";
import { openPage } from "./page.ts";

const UNIT = "% of a 60 Hz frame";

async function openField(): Promise<Page> {
  const page = await openPage("?play=1&seed=7&level=2&fill=1", { width: 1920, height: 1080 });
  await page.waitForFunction(() => window.__q9Shell?.realmSceneEvidence?.playerDrawn, undefined, { timeout: 0 });
  return page;
}

/** A second finger on empty ground: no rule claims it, and all 80 points of the wide search miss. */
export const fingerSearch: Benchmark = {
  name: "one finger's search",
  unit: UNIT,
  aim: 25,
  async measure() {
    const page = await openField();
    const milliseconds = await page.evaluate(() => {
      const { canvas, aim } = window.__q9TouchInput!;
      const box = canvas.getBoundingClientRect();
      const [x, y] = [canvas.width / 2, canvas.height / 2 + 60];
      if (window.__q9Shell!.touchPickAt(...aim(x, y))) throw new Error("the ground is not empty");
      const place = { clientX: (x * box.width) / canvas.width, clientY: (y * box.height) / canvas.height };
      const times: number[] = [];
      for (let i = 0; i < 41; i++) {
        const finger = { ...place, bubbles: true, pointerType: "touch" };
        canvas.dispatchEvent(new PointerEvent("pointerdown", { ...finger, pointerId: 2, isPrimary: true }));
        const start = performance.now();
        canvas.dispatchEvent(new PointerEvent("pointerdown", { ...finger, pointerId: 3 }));
        times.push(performance.now() - start);
      }
      return times.sort((a, b) => a - b)[20]!;
    });
    return (100 * milliseconds) / STEP;
  },
};

export const noFinger: Benchmark = {
  name: "touch layer without a finger",
  unit: UNIT,
  aim: 0.1,
  async measure() {
    const page = await openField();
    const milliseconds = await page.evaluate((updates) => {
      const start = performance.now();
      for (let i = 0; i < updates; i++) window.__q9TouchInput!.flush();
      return (performance.now() - start) / updates;
    }, 10_000);
    return (100 * milliseconds) / STEP;
  },
};
