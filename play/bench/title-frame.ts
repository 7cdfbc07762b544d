/** One frame of the title menu as players see it, against one full read-back and write of its canvas. */
import type { Benchmark } from "./benchmark.ts";
import { openPage } from "./page.ts";

export const titleFrame: Benchmark = {
  name: "title frame",
  unit: "read-backs and writes",
  aim: 3,
  async measure() {
    const page = await openPage("?as=player");
    await page.waitForFunction(() => window.__q9Shell?.titleEvidence.boxes);
    return page.evaluate(async () => {
      const shell = window.__q9Shell!;
      shell.titlePhase = "menu";
      // The first frames fill the caches and are not counted.
      for (let i = 0; i < 300; i++) {
        if (i === 60) shell.perfEnable();
        await new Promise(requestAnimationFrame);
      }
      const { update, render } = shell.perfReport().passes;
      shell.perfDisable();

      const canvas = document.getElementById("game") as HTMLCanvasElement;
      const context = canvas.getContext("2d")!;
      const times: number[] = [];
      for (let i = 0; i < 60; i++) {
        const start = performance.now();
        context.putImageData(context.getImageData(0, 0, canvas.width, canvas.height), 0, 0);
        times.push(performance.now() - start);
      }
      times.sort((a, b) => a - b);
      return (update!.p50 + render!.p50) / times[30]!;
    });
  },
};
