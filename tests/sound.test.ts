import assert from "node:assert/strict";
import { test } from "node:test";
import { useBrowser } from "./browser.ts";

const { open } = useBrowser();

test("a click wakes the sound, and the title's song plays at the menu without holding up the page", async () => {
  const page = await open({ query: "?as=player" });
  const music = () => page.evaluate(() => ({ ...window.__q9Shell?.music, phase: window.__q9Shell?.titlePhase }));
  await page.waitForFunction(() => window.__q9?.ready && window.__q9Shell);
  assert.equal((await music()).state, "suspended");

  while ((await music()).phase !== "menu") await page.mouse.click(5, 5);
  await page.waitForFunction(() => window.__q9Shell?.music.activeSoundId === "title");
  const { state, channelGain, error } = await music();
  assert.deepEqual([state, error], ["running", ""]);
  assert.equal(Math.round(Number(channelGain) * 255), 127, "half of full volume, as the sliders stand at first");
  const waitedFor = await page.evaluate(() => StreamFS.stats().recent.map(([, , file]) => file));
  assert.deepEqual(
    waitedFor.filter((file) => file.includes("music")),
    [],
  );
});
