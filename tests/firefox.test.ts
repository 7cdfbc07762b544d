/** Firefox has no pickers that return handles, and reads the visitor's files in a way of its own. */
import assert from "node:assert/strict";
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { test } from "node:test";
import { startFirefox } from "../play/browser.ts";
import { makeSampleFiles } from "../sample/make.ts";
import { useBrowser } from "./browser.ts";
import { choose, enter, openDoor, playOnAfterReload, ROW } from "./door-visitor.ts";
import { clickWindow, startNewHero } from "./player.ts";

const browser = useBrowser(startFirefox);
const retail = join(await makeSampleFiles(), "retail");
const archives = readdirSync(retail).filter((name) => name.endsWith(".mpq"));

test("a visitor with Firefox gives his files, plays, and is let in again after a reload", async () => {
  const { page } = await openDoor(browser);
  await page.waitForFunction(() => window.__q9Door);
  // He refuses to "upload" the folder: the chooser ends, and Firefox sends no event.
  await page.evaluate(() => {
    HTMLInputElement.prototype.click = () => Reflect.deleteProperty(HTMLInputElement.prototype, "click");
  });
  await clickWindow(page, 400, ROW.folder);
  await page.waitForFunction(() => !Object.hasOwn(HTMLInputElement.prototype, "click"));
  assert.equal(await choose(page, ...archives.map((name) => join(retail, name))), "All files found.");
  await enter(page);
  await startNewHero(page);

  // Ctrl lets the hero run, and with W, which swaps his weapons, it closes the tab. So do Alt and F4 with the window.
  for (const key of ["Control", "Alt"]) {
    await page.keyboard.down(key);
    const question = page.waitForEvent("dialog");
    await page.evaluate(() => void setTimeout(() => location.reload()));
    await (await question).dismiss();
    await page.keyboard.up(key);
  }
  await playOnAfterReload(page);
});
