import assert from "node:assert/strict";
import { test } from "node:test";
import type { Page } from "playwright-core";
import { bootOf, useBrowser } from "./browser.ts";

const { open } = useBrowser();

const PHONE = { hasTouch: true, isMobile: true };

const layout = (page: Page) =>
  page.evaluate(() => {
    const { x, y, width, height } = (document.getElementById("game") as HTMLElement).getBoundingClientRect();
    const { scrollWidth, scrollHeight } = document.documentElement;
    return { game: [x, y, width, height], scrolls: scrollWidth > innerWidth || scrollHeight > innerHeight };
  });

test("the fixed view is the largest 4:3 box, the player's view the whole window, and neither scrolls", async () => {
  const cases = [
    { query: "", viewport: { width: 960, height: 700 }, game: [13, 0, 933, 700] },
    { query: "", viewport: { width: 800, height: 900 }, game: [0, 150, 800, 600] },
    { query: "?as=player", viewport: { width: 960, height: 700 }, game: [0, 0, 960, 700] },
    { query: "?as=player", viewport: { width: 850, height: 390 }, game: [0, 0, 850, 390], ...PHONE },
  ];
  for (const { query, game, ...context } of cases) {
    const found = await layout(await open({ query, ...context }));
    assert.deepEqual({ ...found, game: found.game.map(Math.round) }, { game, scrolls: false });
  }
});

test("an upright phone is asked to turn, except where there is prose to read", async () => {
  const upright = { viewport: { width: 390, height: 500 }, ...PHONE };
  const notice = (page: Page) => page.getByText("Turn your phone sideways to play").isVisible();

  const playing = await open({ query: "?as=player", ...upright });
  assert.equal(await notice(playing), true);
  const underFinger = await playing.evaluate(() => document.elementFromPoint(100, 100)?.id);
  assert.equal(underFinger, "rotate-notice", "nobody presses what he can't see");
  await playing.setViewportSize({ width: 500, height: 390 });
  assert.equal(await notice(playing), false);

  const unsupported = await open({ query: "?as=player&unsupported=1", ...upright });
  await bootOf(unsupported);
  assert.equal(await notice(unsupported), false);
  const end = unsupported.locator("[data-field=runs-today]");
  await end.scrollIntoViewIfNeeded();
  const box = await end.boundingBox();
  assert.ok(box && box.y + box.height <= 500, "the panel can be read to its end");
});
