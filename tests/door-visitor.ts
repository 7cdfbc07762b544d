/** Gives the front door files and enters, as a visitor does: with real clicks and the browser's file chooser. */
import assert from "node:assert/strict";
import type { Page } from "playwright-core";
import { bootOf, type useBrowser } from "./browser.ts";
import { AS_PLAYER, assertNoFrameErrors, click, clickWindow, playSavedHero, toMenu, waitFor } from "./player.ts";

/** The rows of the buttons in a window of 800 × 600. */
export const ROW = { ok: 400, again: 408, folder: 435, files: 477, enter: 519, hostedEnter: 435 };

/** Automation can't operate the browser's pickers, so the page gets none, like Firefox, unless `prepare` adds some. */
export async function openDoor(browser: ReturnType<typeof useBrowser>, prepare?: (page: Page) => Promise<unknown>) {
  const requests: string[] = [];
  const page = await browser.open({
    ...AS_PLAYER,
    hasTouch: true,
    async prepare(page) {
      page.on("request", (request) => requests.push(request.url()));
      // Choosers are intercepted only a moment after the first listener is added, which a click could beat.
      page.on("filechooser", () => {});
      await page.route("**/site-config.json", (route) => route.fulfill({ json: { assets: "byo" } }));
      await page.addInitScript("window.showOpenFilePicker = window.showDirectoryPicker = undefined");
      await prepare?.(page);
    },
  });
  return { page, requested: (part: string) => requests.some((url) => url.includes(part)) };
}

/** Waits for the popup's last word on an upload, closes the popup, and returns that text. */
export async function outcomeOf(page: Page, upload: () => Promise<unknown>): Promise<string> {
  await page.waitForFunction(() => window.__q9Door);
  const before = await page.evaluate(() => window.__q9Door!.upload.log.length);
  await upload();
  return outcome(page, before);
}

export async function outcome(page: Page, from = 0): Promise<string> {
  const text = await page.waitForFunction(
    (from) => window.__q9Door?.upload.log.slice(from).find(({ ok }) => ok)?.text,
    from,
  );
  await clickWindow(page, 400, ROW.ok);
  return (await text.jsonValue())!;
}

/** By a finger where there are touches, which the request for fullscreen must not take from the chooser. */
export const choose = (page: Page, ...paths: string[]) =>
  outcomeOf(page, async () => {
    const press = (await page.evaluate("navigator.maxTouchPoints > 0"))
      ? () => page.touchscreen.tap(400, ROW.files)
      : () => clickWindow(page, 400, ROW.files);
    const [chooser] = await Promise.all([page.waitForEvent("filechooser"), press()]);
    await chooser.setFiles(paths);
  });

export async function enter(page: Page, row = ROW.enter): Promise<void> {
  await clickWindow(page, 400, row);
  const { error, retail } = await bootOf(page);
  assert.deepEqual([error, retail], [null, 11]);
  await toMenu(page);
  await waitFor(page, () => !document.getElementById("door"));
}

/** Both the files and the hero "Ulf" must have been kept. */
export async function playOnAfterReload(page: Page): Promise<void> {
  await page.reload();
  assert.equal(await outcome(page), "All files found.");
  await enter(page);
  await click(page, "title", "SINGLE PLAYER");
  await playSavedHero(page, "Ulf");
  await assertNoFrameErrors(page);
}
