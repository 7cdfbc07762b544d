/*
 * Checks how the game's picture gets its brightness when a second canvas over the game's own one
 * has to supply it. Both tests hide the browser's user agent data before the page loads and go
 * straight to the menu. The first compares the two canvases byte by byte through the shell's ramp,
 * then checks that they cover the window alike. The second destroys the layer's WebGL context and
 * waits for the game's canvas to show brightened pixels itself.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { useBrowser } from "./browser.ts";

const { open } = useBrowser();

/** A browser whose compositor isn't known to be exact. */
const otherBrowser = (page: Page) => page.addInitScript("delete Navigator.prototype.userAgentData");

/**
 * The phase is set by hand once the title has its boxes, which spares the tests the phases before
 * the menu.
 */
const untilMenu = async (page: Page) => {
  await page.waitForFunction(() => window.__q9Shell?.titleEvidence.boxes);
  await page.evaluate(() => {
    window.__q9Shell!.titlePhase = "menu";
  });
};

test("where the compositor can't brighten the frame, a layer does, exactly", async () => {
  const page = await open({ query: "?as=player", prepare: otherBrowser, viewport: { width: 1000, height: 650 } });
  await untilMenu(page);
  // Gives the number of wrong bytes, or a sentence when there was nothing to compare, so a failed
  // assertion against 0 shows which it was.
  const wrong = await page.evaluate(async () => {
    const [canvas, layer] = document.querySelectorAll<HTMLCanvasElement>("#viewport > canvas");
    if (!canvas || !layer) return "there is no layer";
    const copy = document.createElement("canvas");
    const { width, height } = Object.assign(copy, { width: canvas.width, height: canvas.height });
    const context = copy.getContext("2d")!;
    const ramp = window.__q9Shell!.displayRamp;
    // A layer can be read only in the turn that has drawn it, and not every turn does.
    for (let i = 0; i < 100; i++) {
      await new Promise(requestAnimationFrame);
      context.clearRect(0, 0, width, height);
      context.drawImage(layer, 0, 0);
      const shown = context.getImageData(0, 0, width, height).data;
      if (shown.every((value, at) => at % 4 === 3 || value === 0)) continue;
      // Read with no await since the layer was copied, so the game can't draw another frame
      // between the two readings. A plain byte of 100 must appear as ramp[100], and each alpha
      // byte as 255.
      const plain = canvas.getContext("2d")!.getImageData(0, 0, width, height).data;
      return shown.filter((value, at) => value !== (at % 4 === 3 ? 255 : ramp[plain[at]!])).length;
    }
    return "the layer stays black";
  });
  assert.equal(wrong, 0);
  assert.deepEqual(
    await page.evaluate(() => {
      // Both canvases must fill the window, and a point on them must still hit the game's canvas,
      // not the layer.
      const boxes = [...document.querySelectorAll("#viewport > canvas")].map((one) => one.getBoundingClientRect());
      return [
        boxes.map(({ x, y, width, height }) => [x, y, width, height].join()),
        document.elementFromPoint(9, 9)?.id,
      ];
    }),
    [["0,0,1000,650", "0,0,1000,650"], "game"],
  );
});

test("after a lost graphics context the canvas shows the picture again", async () => {
  const page = await open({ query: "?as=player", prepare: otherBrowser });
  await untilMenu(page);
  // Opacity 0 shows that the layer has taken over. Losing the context any earlier would leave no
  // handover to test.
  await page.waitForFunction(() => document.getElementById("game")?.style.opacity === "0");
  await page.evaluate(() => {
    const layer = document.querySelectorAll<HTMLCanvasElement>("#viewport > canvas")[1];
    layer?.getContext("webgl2")?.getExtension("WEBGL_lose_context")?.loseContext();
  });
  await page.waitForFunction(() => document.getElementById("game")?.style.opacity === "");
  assert.equal(await page.locator("#viewport > canvas").count(), 1);
  // The page's own pass leaves no value that the table doesn't have.
  await page.waitForFunction(() => {
    const canvas = document.getElementById("game") as HTMLCanvasElement;
    const { data } = canvas.getContext("2d")!.getImageData(0, 0, canvas.width, canvas.height);
    const outputs = new Set(window.__q9Shell!.displayRamp);
    // The first condition needs a value from 101 to 253, so neither a black picture nor the alpha
    // of 255 can meet it. The second covers alpha too, so the ramp must contain 255.
    return data.some((value) => value > 100 && value < 254) && data.every((value) => outputs.has(value));
  });
});
