/** How long a new visitor on an ordinary line waits for the first picture of the first film. */
import type { Benchmark } from "./benchmark.ts";
import { serveSite } from "./page.ts";
import { startSlowLine } from "./slow-line.ts";

const MEGABITS = 10;

export const firstPicture: Benchmark = {
  name: "first picture of a visit",
  unit: `s at ${MEGABITS} Mbit/s`,
  aim: 10,
  async measure() {
    const { browser, address } = await serveSite();
    const line = await startSlowLine(address, MEGABITS);
    try {
      const page = await (await browser.newContext()).newPage();
      await page.goto(`${line.address}?as=player`, { waitUntil: "commit" });
      const shownAt = await page.waitForFunction(
        () => (window.__q9Shell?.cinematicsEvidence.drawnIndex ?? -1) >= 0 && performance.now(),
        undefined,
        { polling: 50, timeout: 0 },
      );
      const megabytes = line.sentBytes() / 1e6;
      return { value: Number(await shownAt.jsonValue()) / 1000, remark: `${megabytes.toFixed(1)} MB sent` };
    } finally {
      line.close();
    }
  },
};
