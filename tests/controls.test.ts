/** Every control acts where its picture is. The points come from the drawn frame, never from the page's own layout. */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import type { ProbeSurface } from "../site/shell/probes/probe-surface.ts";
import { useBrowser } from "./browser.ts";
import { clickPicture, clickText } from "./drawn.ts";
import { ask, assertNoFrameErrors, click, startNewHero, waitFor } from "./player.ts";

const { open } = useBrowser();
const WINDOW = { width: 1366, height: 768 };

/**
 * Each entry pairs the key that opens a panel with the flag that tells whether it is open. The key
 * also serves as the assertion message, so a failure names its panel.
 */
const CLOSABLE: readonly (readonly [key: string, isOpen: (shell: ProbeSurface) => boolean])[] = [
  ["c", (shell) => shell.characterVisible],
  ["q", (shell) => shell.questVisible],
  ["i", (shell) => shell.inventoryVisible],
  ["t", (shell) => shell.skillsVisible],
  ["h", (shell) => shell.helpVisible],
  ["m", (shell) => shell.messageVisible],
];

/**
 * Opens and closes one panel at a time, so no panel is left over another's close button. The flag
 * is read after the key and again after the click, since a panel that never opened would otherwise
 * pass as closed.
 */
async function closeEachPanel(page: Page): Promise<void> {
  for (const [key, isOpen] of CLOSABLE) {
    await page.keyboard.press(key);
    assert.equal(await ask(page, isOpen), true, key);
    if (key === "m") await clickText(page, "Close");
    else await clickPicture(page, "buysellbtn", 10);
    assert.equal(await ask(page, isOpen), false, key);
  }
}

/**
 * The options must be on the screen when this is called, because the menu's evidence is read with
 * no fallback.
 */
const optionStates = (page: Page) => ask(page, (shell) => shell.gameMenuEvidence.options!.state);

/** Clicks a picture, and returns the options that this has changed. */
async function changedBy(page: Page, file: string, frame = 0): Promise<Record<string, number>> {
  const before = await optionStates(page);
  await clickPicture(page, file, frame);
  const after = await optionStates(page);
  return Object.fromEntries(Object.entries(after).filter(([key, value]) => value !== before[key]));
}

/**
 * Needs the game menu closed at the start, since Escape is what opens it. It ends on the video
 * options with the menu still open, and the caller's click on the resolution depends on that.
 */
async function setOptions(page: Page): Promise<void> {
  await page.keyboard.press("Escape");
  await clickPicture(page, "options");
  await clickPicture(page, "cfgoptions");
  await clickText(page, "Accept");
  assert.equal(await ask(page, (shell) => shell.configureControlsEvidence.open), false);
  await clickPicture(page, "soundoptions");
  assert.deepEqual(Object.keys(await changedBy(page, "npcspeech")), ["npcspeech"]);
  // The lower one of the two bars, at its end and in its middle.
  for (const part of [1, 0]) assert.deepEqual(Object.keys(await changedBy(page, "optbar", part)), ["music"]);
  await clickPicture(page, "sprevious");
  await clickPicture(page, "videooptions");
  assert.deepEqual(Object.keys(await changedBy(page, "lightquality")), ["lighting"]);
}

/** The canvas's pixels, and its shape in the window. */
const view = (page: Page) =>
  page.evaluate(() => {
    const canvas = document.getElementById("game") as HTMLCanvasElement;
    const { x, y, width, height } = canvas.getBoundingClientRect();
    return { pixels: [canvas.width, canvas.height], box: [x, y, width, height].map(Math.round) };
  });

test("panels and options are hit where they are drawn, in a wide window and at each fixed size", async () => {
  const page = await open({ query: "?as=player", viewport: WINDOW });
  await startNewHero(page);
  // Both small sizes are 4:3, so in a window 768 high the picture is 768 × 4 / 3 = 1024 wide, and
  // (1366 - 1024) / 2 = 171 remains on each side.
  const box = [171, 0, 1024, 768];
  const steps = [
    { resolution: 0, view: { pixels: [640, 480], box } },
    { resolution: 1, view: { pixels: [800, 600], box } },
    { resolution: 2, view: { pixels: [1366, 768], box: [0, 0, 1366, 768] } },
  ];
  // The resolution changes only at the end of a pass, so each pass clicks in the layout that the
  // one before has left: first the starting one, then 640 × 480, then 800 × 600.
  for (const { resolution, view: expected } of steps) {
    await closeEachPanel(page);
    await setOptions(page);
    assert.deepEqual(await changedBy(page, "resolution"), { resolution });
    assert.deepEqual(await view(page), expected);
    // One Escape may only lead back from a submenu, so it is pressed until the menu is gone. An
    // open menu would upset the next pass.
    while (await ask(page, (shell) => shell.gameMenuEvidence.open)) await page.keyboard.press("Escape");
  }
  assert.equal(await page.evaluate(() => localStorage.getItem("ashloom.video.resolution")), null);

  await click(page, "skillSelect", "right");
  await waitFor(page, (shell) => shell.skillSelectOpen);
  await page.keyboard.press("Escape");
  // Escape must close the skill choice and stop there, though with nothing open the same key
  // brings up the game menu.
  assert.deepEqual(await ask(page, (shell) => [shell.skillSelectOpen, shell.gameMenuEvidence.open]), [null, false]);
  await assertNoFrameErrors(page);
});
