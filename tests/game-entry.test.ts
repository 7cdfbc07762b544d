/*
 * Drives the game in a real page through `window.__q9Shell`, stepping it by hand and comparing the
 * state it exposes with exact values. `play` opens a page with a fixed seed and returns once entry
 * has ended, so both tests start from a running game. One test runs with `localrealm=0` and then
 * makes the engine tick throw; the other checks movement in a game fed from packets.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { useBrowser } from "./browser.ts";

const browser = useBrowser();

/**
 * Optional chaining keeps the wait polling while the shell does not exist yet.
 */
const entryEnded = (page: Page) =>
  page.waitForFunction(() => window.__q9Shell?.gameStarted && !window.__q9Shell.sessionEntering);

async function play(switches: string): Promise<Page> {
  const page = await browser.open({ query: `?play=1&seed=7&${switches}` });
  await entryEnded(page);
  return page;
}

test("a game read from the engine ticks by the clock, and reports a failing engine", async () => {
  const page = await play("localrealm=0&class=1&level=2&skills=36:5,");
  const started = await page.evaluate(() => {
    const shell = window.__q9Shell!;
    shell.step();
    // Read after the first step, so the expected 260 covers just `stepClock(600)` and `stepN(10)`
    // together.
    const before = shell.engineTicks;
    shell.stepClock(600);
    shell.stepN(10);
    const { level, playerClass, seed } = shell.snapshot!;
    const camera = shell.cameraCentreEvidence;
    const ticks = shell.engineTicks - before;
    return { level, playerClass, seed, ticks, heroAt: shell.project(camera.x, camera.y), error: shell.sessionError };
  });
  assert.deepEqual(started, { level: 2, playerClass: 1, seed: 7, ticks: 260, heroAt: [400, 292], error: "" });

  await page.evaluate(() => {
    const module = window.Module!;
    // The original must be held before the replacement goes in, or the wrapper would call itself.
    const call = module.ccall;
    module.ccall = (...args) => {
      if (args[0] === "q9_session_tick") throw new Error("the tick broke");
      return call(...args);
    };
  });
  await page.waitForFunction(() => document.getElementById("session-status")!.textContent!.includes("the tick broke"));
  // The failure has to show in the status text without being counted as a frame error.
  assert.equal(await page.evaluate(() => window.__q9Shell!.frameErrors), 0);
  await page.close();
});

test("a joined game takes the last pointer move of a batch, and the camera follows the hero", async () => {
  const page = await play("class=4");
  const walk = await page.evaluate(() => {
    const shell = window.__q9Shell!;
    shell.renderNow();
    const from = shell.cameraCentreEvidence;
    shell.input.pointer(...shell.project(from.x - 4, from.y));
    // Both moves arrive before any step. The first points 4 left and the second right, so a final
    // shift of [4, 0] shows that the later one won.
    shell.input.pointer(...shell.project(from.x + 3.5, from.y - 0.5));
    for (let i = 0; i < 50; i++) shell.step();
    const to = shell.cameraCentreEvidence;
    return { joined: shell.fromPackets, moved: [to.x - from.x, to.y - from.y], error: shell.sessionError };
  });
  assert.deepEqual(walk, { joined: true, moved: [4, 0], error: "" });
});
