import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { HANG_TIMEOUT_MS } from "../site/lib/testing/until.ts";
import { type OpenOptions, useBrowser } from "./browser.ts";
import { ask, assertNoFrameErrors, pointAt, waitFor } from "./player.ts";

const browser = useBrowser();

/** The canvases are shown at their own size: the browser scales the worker's with a rounding of its own. */
const play = (switches: string, options: OpenOptions = {}) =>
  browser.open({ query: `?play=1&seed=7&localrealm=0&${switches}`, viewport: { width: 800, height: 600 }, ...options });

/** Stops the frame loop and the page's clock, so that both threads can draw the same moment. */
async function freeze(page: Page): Promise<void> {
  // For the screenshots: the tests' pages are invisible.
  await page.evaluate("document.adoptedStyleSheets = []");
  await page.evaluate("new Promise((stopped) => { window.requestAnimationFrame = stopped; }).then(() => {})");
  // A second ahead, where the fades of the walls that hide the hero have ended.
  await page.evaluate("{ const now = performance.now() + 1000; performance.now = () => now; }");
  // A cursor that has rested for some seconds changes with every draw, until the mouse moves.
  await page.mouse.move(10, 10);
  await waitFor(page, () => window.__q9RenderHost?.stats().inFlight === 0);
}

/** Compares what the screen shows, so the place of the worker's canvas and the display ramp count too. */
async function assertSamePicture(page: Page): Promise<void> {
  // While a script records the draws, the page draws everything itself.
  await ask(page, (shell) => {
    globalThis.__q9DrawList = [];
    shell.renderNow();
    globalThis.__q9DrawList = null;
  });
  const byPage = await page.screenshot();
  await waitFor(page, () => window.__q9RenderHost?.stats().inFlight === 0);
  const alphaAtHero = await ask(page, (shell) => {
    shell.renderNow();
    return document.querySelector<HTMLCanvasElement>("#game")!.getContext("2d")!.getImageData(400, 280, 1, 1).data[3];
  });
  assert.equal(alphaAtHero, 0, "the page has left the world to the worker");
  // Nothing tells when the browser has shown the worker's frame, and the worker fades walls by a clock of its own.
  const deadline = Date.now() + HANG_TIMEOUT_MS;
  while (!byPage.equals(await page.screenshot())) {
    assert.ok(Date.now() < deadline, "the pictures differ");
    await ask(page, (shell) => shell.renderNow());
  }
}

for (const [place, level] of [
  ["town", 1],
  ["rainy field", 2],
  ["dark crypt", 3],
] as const) {
  test(`the worker's picture of the ${place} equals the page's, pixel for pixel`, async () => {
    const page = await play(`render=w&level=${level}`);
    await waitFor(page, (shell) => window.__q9?.renderMode === "w" && shell.unitDrawEvidence.length > 0);
    await freeze(page);
    await assertSamePicture(page);
    await assertNoFrameErrors(page);
    await page.close();
  });
}

test("the selftest finds the same draws on both threads, in the rain and with a panel open", async () => {
  const page = await play("render=t&level=2");
  await waitFor(page, () => (window.__q9?.renderCounters?.frames ?? 0) >= 10);
  await page.keyboard.press("i");
  const before = await ask(page, () => window.__q9RenderHost!.stats().frames);
  await waitFor(page, (_, frames) => window.__q9RenderHost!.stats().frames >= frames, before + 10);
  const { firstDiff, firstError, incomplete } = await ask(page, () => window.__q9RenderHost!.stats());
  assert.deepEqual({ firstDiff, firstError, incomplete }, { firstDiff: null, firstError: null, incomplete: 0 });
  await page.close();
});

test("the pointer picks from what the worker drew", async () => {
  const page = await play("render=w");
  await waitFor(page, () => window.__q9?.renderMode === "w");
  const person = await waitFor(page, (shell) =>
    shell.unitDrawEvidence.find(({ x, y }) => x > 50 && x < 750 && y > 60 && y < 500),
  );
  await pointAt(page, [person.x, person.y - 20]);
  await waitFor(page, (shell) => shell.hoverEvidence?.placement === "above-npc");
  await page.close();
});

test("the page draws the world itself when the worker's script can't be loaded", async () => {
  const prepare = (page: Page) => page.route("**/render-worker.js", (route) => route.abort());
  const page = await play("render=w", { prepare });
  await waitFor(page, () => window.__q9?.renderMode?.startsWith("0:worker: "));
  assert.equal(await page.locator("#viewport > canvas").count(), 1);
  await waitFor(page, (shell) => shell.unitDrawEvidence.some(({ drawn }) => drawn));
  await assertNoFrameErrors(page);
});
