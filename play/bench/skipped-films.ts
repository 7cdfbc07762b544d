/** The longest task on the way to the title menu, for a visitor who skips the films before its art is made. */
import type { Benchmark } from "./benchmark.ts";
import { openPage, serveSite } from "./page.ts";
import { longestTaskOf } from "./task-times.ts";

export const skippedFilms: Benchmark = {
  name: "title after skipped films",
  unit: "ms, longest task",
  aim: 100,
  async measure() {
    const page = await openPage("manifest.webmanifest");
    return longestTaskOf(page, async () => {
      await page.goto(`${(await serveSite()).address}?as=player`);
      await page.waitForFunction(() => window.__q9Shell);
      while ((await page.evaluate(() => window.__q9Shell!.titlePhase)) !== "menu") await page.mouse.click(400, 300);
      await page.waitForFunction(() => window.__q9Shell!.titleEvidence.boxes);
    });
  },
};
