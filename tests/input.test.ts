/** The game played with the browser's real mouse and keys. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { useBrowser } from "./browser.ts";
import { clickAt, pointAt } from "./player.ts";

const { open } = useBrowser();
const [FIELD, CRYPT] = [2, 3];
const viewport = { width: 800, height: 600 };

const entryEnded = (page: Page) =>
  page.waitForFunction(() => window.__q9Shell?.fromPackets && !window.__q9Shell.sessionEntering);

/** Returns the canvas point that lies this many subtiles from the hero. */
const besideHero = (page: Page, dx: number, dy: number) =>
  page.evaluate(
    ({ dx, dy }) => {
      const { x, y } = window.__q9Shell!.cameraCentreEvidence;
      return window.__q9Shell!.project(x + dx, y + dy);
    },
    { dx, dy },
  );

test("a player walks with a click, and runs out of town steering with a held button", async () => {
  const page = await open({ query: "?as=player", viewport });
  await page.waitForFunction(() => window.__q9?.ready && window.__q9Shell);
  await page.evaluate(() => {
    window.__q9Shell!.titlePhase = "menu";
    return window.__q9Shell!.startLocalGameForScenario();
  });
  await entryEnded(page);
  const start = await page.evaluate(() => window.__q9Shell!.snapshot!.player.x);
  await clickAt(page, await besideHero(page, 4, 0));
  await page.waitForFunction((start) => window.__q9Shell!.snapshot!.player.x >= start + 4, start);

  await page.keyboard.down("Control");
  await pointAt(page, await besideHero(page, 0, -3));
  await page.mouse.down();
  await pointAt(page, await besideHero(page, 8, -0.5));
  await page.waitForFunction((field) => window.__q9Shell!.snapshot!.level === field, FIELD);
  assert.equal(await page.evaluate(() => window.__q9Shell!.runToggle), true);

  // A thumb slips onto the mouse's side button, which means Back to the browser.
  const mouse = await page.context().newCDPSession(page);
  const [x = 0, y = 0] = await besideHero(page, 8, -0.5);
  await mouse.send("Input.dispatchMouseEvent", { type: "mousePressed", x, y, button: "back", buttons: 9 });
  await mouse.send("Input.dispatchMouseEvent", { type: "mouseReleased", x, y, button: "back", buttons: 1 });
  await page.mouse.down({ button: "right" });
  await page.mouse.up({ button: "right" });
  // Where that release lies beside the canvas, Windows asks there for the browser's menu.
  const opensMenu = () =>
    document.body.dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true }));
  assert.equal(await page.evaluate(opensMenu), false);
  await page.mouse.up();
  await page.keyboard.up("Control");
  const after = await page.evaluate(() => {
    const shell = window.__q9Shell!;
    return { runs: shell.runToggle, buttons: shell.clickDispatchEvidence().last.map(({ button }) => button) };
  });
  assert.deepEqual(after, { runs: false, buttons: [0, 0, 3, 2] });
  await page.close();
});

test("the stairs show their name under the mouse, and a click takes them", async () => {
  const page = await open({ query: `?play=1&seed=7&level=${CRYPT}`, viewport });
  await entryEnded(page);
  await page.waitForFunction(() => window.__q9Shell!.snapshot!.warps.length > 0);
  const stairs = await page.evaluate(() => {
    const { originX, originY, select } = window.__q9Shell!.snapshot!.warps[0]!;
    const [x, y] = window.__q9Shell!.project(originX, originY);
    return [x + select!.x + select!.dx / 2, y + select!.y + select!.dy / 2];
  });
  await pointAt(page, stairs);
  await page.waitForFunction(() => window.__q9Shell!.hoverEvidence?.label?.includes("Ashen Reach"));
  await clickAt(page, stairs);
  await page.waitForFunction((field) => window.__q9Shell!.snapshot?.level === field, FIELD);
  await page.close();
});
