import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { useBrowser } from "./browser.ts";

const browser = useBrowser();

async function play(switches: string): Promise<Page> {
  const page = await browser.open({ query: `?play=1&seed=7&${switches}`, viewport: { width: 800, height: 600 } });
  await page.waitForFunction(() => window.__q9Shell?.gameStarted && !window.__q9Shell.sessionEntering);
  await page.waitForFunction(() => window.__q9Shell!.unitDrawEvidence.some(({ drawn }) => drawn));
  return page;
}

/** The share of the canvas that is not black. */
const litShare = (page: Page) =>
  page.evaluate(() => {
    window.__q9Shell!.renderNow();
    const canvas = document.querySelector<HTMLCanvasElement>("#game")!;
    const pixels = new Uint32Array(
      canvas.getContext("2d")!.getImageData(0, 0, canvas.width, canvas.height).data.buffer,
    );
    return pixels.filter((pixel) => (pixel & 0xffffff) !== 0).length / pixels.length;
  });

for (const [road, switches] of [
  ["packets", "class=1"],
  ["the engine", "localrealm=0"],
] as const) {
  test(`the town drawn from ${road} has ground, people, objects, a name plate and a cursor`, async () => {
    const page = await play(switches);
    assert.ok((await litShare(page)) > 0.9);
    const box = (await page.locator("#game").boundingBox())!;
    const person = await page.evaluate(() =>
      window.__q9Shell!.unitDrawEvidence.find(({ x, y }) => x > 50 && x < 750 && y > 60 && y < 500),
    );
    assert.ok(person);
    await page.mouse.move(box.x + (person.x * box.width) / 800, box.y + ((person.y - 20) * box.height) / 600);
    await page.waitForFunction(() => window.__q9Shell!.hoverEvidence?.placement === "above-npc");
    const seen = await page.evaluate(() => {
      const shell = window.__q9Shell!;
      return {
        named: shell.hoverEvidence!.glyphs.length > 0,
        cursor: [shell.gameCursorEvidence?.kind, document.getElementById("game")!.style.cursor],
        objects: shell.objectDrawEvidence.length > 0,
        undrawn: shell.unitDrawEvidence.filter(({ drawn }) => !drawn).length,
        problems: [...shell.chromeMissing(), shell.playerRenderError, shell.frameError].filter(Boolean),
      };
    });
    assert.deepEqual(seen, { named: true, cursor: ["talk", "none"], objects: true, undrawn: 0, problems: [] });
    await page.close();
  });
}

test("without terrain the sprites are drawn on black", async () => {
  const page = await play("localrealm=0&terrain=0");
  const lit = await litShare(page);
  assert.ok(lit > 0.005 && lit < 0.5, `${lit} of the canvas is lit`);
  assert.equal(await page.evaluate(() => window.__q9Shell!.frameErrors), 0);
});
